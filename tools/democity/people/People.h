#pragma once
#include "formats/DataFolder.h"
#include "people/Body.h"

namespace democity {

// Somebody of the town, as the game numbers and names them.
struct Person {
    int id;
    const char *name;
    const char *type;      // who they are to others: CIVMALE, COP ...
    const char *stats;     // their character: a line of PEDSTATS.DAT
    const char *animGroup; // how they walk
    uint32_t carClasses;   // cars they may sit in, one bit for each class
    Look look;
    const char *animFile = "null";
};

const std::vector<Person> &AllPeople();

// Models, pictures, definitions, and the tables about people.
void AddPeople(DataFolder &data);

} // namespace democity
