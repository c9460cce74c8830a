#include "texts/Texts.h"

#include "formats/Problem.h"
#include "formats/TextFile.h"
#include "texts/Words.h"
#include "vehicles/Vehicles.h"

namespace democity {

static Bytes WriteLanguage(const char *Words::*language) {
    TextBlock main;
    for(const Words &words : AllWords())
        Require(main.try_emplace(words.key, words.*language).second, "two texts have the key %s", words.key);
    for(const Vehicle &vehicle : AllVehicles()) // names stay as they are
        main.try_emplace(vehicle.key, vehicle.text);
    return WriteTextFile(main, {});
}

void AddTexts(DataFolder &data) {
    data.AddFile("text/american.gxt", WriteLanguage(&Words::english));
    data.AddFile("text/french.gxt", WriteLanguage(&Words::french));
}

} // namespace democity
