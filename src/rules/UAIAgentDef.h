// The kinds of agents through which the computer opponent pursues objectives.
#pragma once

#include "foundation/lists/UUIDObject.h"
#include "rules/UAttributes.h"
#include "rules/UDefList.h"

/// The fields are named after the keys of the file.
class TAIAgentDef : public TUIDObject {
public:
    static constexpr int OnlyKind = 0;

    int HandledKind = -1; ///< OnlyKind when agents of this definition can run; definition 0 never does
    TAttributes Attributes;
    int ObjectiveRule = -1; ///< 1, 2 or 3
    bool DormantOnAllDone = false, RemObjOnAchieve = true, RemAllControlObj = false;
    int SkipHealth = 35, SkipCohesion = 35, Priority = 300, LowHits = 0, HighHits = 99999;
    bool AcceptTakeOver = true, AllowTOAllTags = false, AllowRaiding = false;
    int Aggressivity = 100, RecklessDuration = 0, AssaultThreshold = 200, FIFODepth = 3;

    void Read(const TDefFile& file);
    void PostRead();
};

class TAIAgentDefs : public TDefList<TAIAgentDef> {
public:
    TAIAgentDefs();
    void Load();
    void LoadFromFile(std::string_view folder) { LoadFiles(folder); }
};

extern TAIAgentDefs AIAgentDefs;
