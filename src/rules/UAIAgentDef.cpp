// Reading and checking the kinds of agents.
#include "rules/UAIAgentDef.h"

#include "foundation/files/UPaths.h"

namespace {

constexpr TDefListInfo ListInfo{
    .Loader = "TAIAgentDefs.LoadFromFile",
    .Extension = "aia",
    .Loaded = "AIAgentDefs loaded, from ",
    .Files = " aia files.",
    .GapIn = "Definitions",
    .Getter = "TAIAgentDefs.Get",
    .OutOfRange = "AIAgentDef Index out of range (Index/MaxIndex):",
};

constexpr int FirstObjectiveRule = 1, LastObjectiveRule = 3;

} // namespace

TAIAgentDefs AIAgentDefs;

void TAIAgentDef::Read(const TDefFile& file) {
    Name = file.Text("Name");
    Kind = file.Int("Kind", -1);
    ObjectiveRule = file.Int("ObjectiveRule", ObjectiveRule);
    DormantOnAllDone = file.Flag("DormantOnAllDone", DormantOnAllDone);
    RemObjOnAchieve = file.Flag("RemObjOnAchieve", RemObjOnAchieve);
    RemAllControlObj = file.Flag("RemAllControlObj", RemAllControlObj);
    SkipHealth = file.Int("SkipHealth", SkipHealth);
    SkipCohesion = file.Int("SkipCohesion", SkipCohesion);
    Priority = file.Int("Priority", Priority);
    LowHits = file.Int("LowHits", LowHits);
    HighHits = file.Int("HighHits", HighHits);
    AcceptTakeOver = file.Flag("AcceptTakeOver", AcceptTakeOver);
    AllowTOAllTags = file.Flag("AllowTOAllTags", AllowTOAllTags);
    AllowRaiding = file.Flag("AllowRaiding", AllowRaiding);
    FIFODepth = file.Int("FIFODepth", FIFODepth);
    Aggressivity = file.Int("Aggressivity", Aggressivity);
    RecklessDuration = file.Int("RecklessDuration", RecklessDuration);
    AssaultThreshold = file.Int("AssaultThreshold", AssaultThreshold);
    Attributes = TAttributes(file.TextOrNull("Attributes"));
    PostRead();
}

void TAIAgentDef::PostRead() {
    // Definition 0 only stands in for misspelt aliases.
    if (UID == 0) return;
    if (Kind == OnlyKind)
        HandledKind = OnlyKind;
    else
        LogMsg({"TAIAgentDef.PostRead", UID, Name, " Kind not handled"}, Error);
    if (ObjectiveRule < FirstObjectiveRule || ObjectiveRule > LastObjectiveRule)
        LogMsg({"TAIAgentDef.PostRead", UID, Name, "Objective Rule not handled"}, Error);
}

TAIAgentDefs::TAIAgentDefs() : TDefList(ListInfo) {}

void TAIAgentDefs::Load() {
    LoadFromFile(AIAgentsFolder);
}
