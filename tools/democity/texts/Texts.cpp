#include "texts/Texts.h"
#include "texts/Credits.h"

#include "formats/Problem.h"
#include "formats/TextFile.h"
#include "texts/Words.h"
#include "vehicles/Vehicles.h"

namespace democity {

static Bytes WriteLanguage(const char *Words::*language) {
    TextBlock main;
    for(const std::span<const Words> some : { MenuWords(), StatisticsWords(), TownWords() })
        for(const Words &words : some)
            Require(main.try_emplace(words.key, words.*language).second, "two texts have the key %s", words.key);
    for(const CreditLine &line : MakeCredits())
        main[line.key] = language == &Words::english ? line.english : line.french;
    for(const Vehicle &vehicle : AllVehicles()) // names stay as they are
        main.try_emplace(vehicle.key, vehicle.text);
    return WriteTextFile(main, {});
}

void AddTexts(DataFolder &data) {
    data.AddFile("text/american.gxt", WriteLanguage(&Words::english));
    data.AddFile("text/french.gxt", WriteLanguage(&Words::french));
}

} // namespace democity
