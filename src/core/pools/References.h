#pragma once

class CEntity;

// One variable that points at an entity.
struct CReference {
    CReference *next;
    CEntity **pentity;
};

const int NUM_REFERENCES = 800;

// The nodes by which an entity knows who points at it, so that it can clear those pointers when it goes. Each entity
// keeps its own list of them; the free ones hang here.
class CReferences {
public:
    static CReference aRefs[NUM_REFERENCES];
    static CReference *pEmptyList;

    static void Init();
    static void RemoveReferencesToPlayer(); // after death or arrest: only the player record still points at the ped
    static void PruneAllReferencesInWorld();
};
