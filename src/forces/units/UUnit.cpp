// The birth of a unit, the raising of its elements, and its bond with its group.
#include "forces/UForceRules.h"
#include "foundation/lists/UUIDs.h"
#include "game/UGameSim.h"

namespace {

const char* FindFlaw(int uid, const TUnitStruc& record) {
    if (uid < 0) return "Initialization failure on unit creation, UID data";
    if (record.FactionUID == NoUID) return "Initialization failure on unit creation, Faction data";
    if (!UnitDefs.TryGet(record.UnitType)) return "Initialization failure on unit creation, UnitType data";
    if (record.StartSubSpace == NoUID) return "Initialization failure on unit creation, StartSubSpace data";
    return nullptr;
}

void Report(const TUnit& unit, const char* operation, std::string_view text, LogLevel level = Critical) {
    LogMsg({operation, "Unit (UID,Name)", unit.UID, unit.GetDisplayName(), text}, level);
}

TGroup* FindParent(const TUnit& unit, const TFactions& factions, const char* operation, std::string_view noFaction) {
    const TFaction* faction = factions.GetFactionByUID(unit.FactionUID);
    TGroup* group = faction ? faction->GetGroupByUID(unit.ParentGroupUID) : nullptr;
    if (!group)
        LogMsg(
            {operation, "Unit (UID, Name):", unit.UID, unit.GetDisplayName(), faction ? "Group not found" : noFaction},
            Critical);
    return group;
}

/// A land leader of little strategic talent starts out inactive.
bool StartsActivated(const TSubUnit* leader) {
    return !leader || leader->IsNavalLeader() || leader->StrategicRating() >= 4;
}

} // namespace

std::unique_ptr<TUnit> TUnit::Create(const TUnitStruc& record) {
    const int uid = MakeGameUID(record.UID);
    if (const char* flaw = FindFlaw(uid, record)) {
        LogMsg({"TUnit.Create", flaw}, Critical);
        return nullptr;
    }

    auto unit = std::make_unique<TUnit>();
    unit->UID = uid;
    unit->UnitType = record.UnitType;
    unit->StartSubSpace = record.StartSubSpace;
    unit->Activated = record.Activated;
    unit->FactionUID = record.FactionUID;
    unit->DaysSpent = record.DaysSpent;
    unit->Supplied = record.Supplied;
    unit->ActedThisTurn = record.ActedThisTurn;
    unit->HideOverride = record.HideOverride;
    unit->ShelterRegion = record.ShelterRegion;
    unit->Name = record.Name;
    if (record.Name == GenName) {
        const TFaction* faction = unit->GetFaction();
        unit->Name = faction ? faction->GetNewUnitName(unit->GetUnitDef()) : unit->GetUnitDef().Name;
    }
    unit->CreationName = unit->Name;
    unit->SetParentGroupUID(record.ParentGroupUID);
    return unit;
}

void TUnit::CopySettingsFrom(const TUnit& other) {
    for (auto field :
         {&TUnit::StartSubSpace, &TUnit::CombiKind, &TUnit::DaysSpent, &TUnit::Supplied, &TUnit::ActedThisTurn,
          &TUnit::NextSubSpace, &TUnit::PrevNextSubSpace, &TUnit::PrevDaysSpent, &TUnit::HideOverride, &TUnit::Fixed,
          &TUnit::ShelterRegion, &TUnit::RedeployRegion, &TUnit::NewRecruit, &TUnit::PromotionRequest})
        this->*field = other.*field;
    for (auto field : {&TUnit::CreationName, &TUnit::ForceName, &TUnit::SpareText1, &TUnit::GHQText, &TUnit::HQLink})
        this->*field = other.*field;
    Activated = other.GetActivationValue();
    Name = other.GetDisplayName();
    ShortName = other.GetShortName();
    LeaderTitle = other.GetLeaderTitle();
    CombinedInfo = other.CombinedInfo;
    ResetAllCaches();
}

void TUnit::ResetAllCaches() {
    Caches = {};
}

// --- Elements

TSubUnit* TUnit::GetByUID(int elementUID, OnMiss miss) const {
    TSubUnit* found = FirstWhere(Elements, [&](TSubUnit* element) { return element->UID == elementUID; });
    if (!found && miss == OnMiss::Log)
        LogMsg({"TUnit.GetByUID", UID, GetDisplayName(), "The SubUnit of UID", elementUID, "was not found"}, Critical);
    return found;
}

int TUnit::GetCapacity() const {
    return GetUnitDef().Reserved;
}

bool TUnit::IsFull() const {
    const int capacity = GetCapacity();
    return capacity != -1 && Count() >= capacity;
}

TSubUnit* TUnit::Adopt(std::unique_ptr<TSubUnit> element) {
    element->BindUnit(*this);
    ResetAllCaches();
    return Elements.Add(std::move(element));
}

bool TUnit::AddSubUnit(TSubUnit& element) {
    TUnit* source = element.GetUnit();
    if (source == this) return true;
    if (!source || IsFull()) return false;
    // An element that stays in its group may go on commanding it.
    const bool sameGroup = source->pParentGroup == pParentGroup;
    source->ResetAllCaches();
    return AddSubUnit(sameGroup ? source->Elements.Extract(&element) : source->ExtractSubUnit(element));
}

TSubUnit* TUnit::AddSubUnit(std::unique_ptr<TSubUnit> element) {
    if (!element || IsFull()) return nullptr;
    // It keeps its name when its model is upgraded.
    if (element->Name.empty()) element->Name = element->GetModel().Name;
    if (pParentGroup) pParentGroup->NoticeElement(*element);
    return Adopt(std::move(element));
}

std::unique_ptr<TSubUnit> TUnit::ExtractSubUnit(TSubUnit& element) {
    std::unique_ptr<TSubUnit> extracted = Elements.Extract(&element);
    if (!extracted) return nullptr;
    if (pParentGroup) pParentGroup->ForgetElement(element);
    element.UnbindUnit();
    ResetAllCaches();
    return extracted;
}

void TUnit::RemoveSubUnit(TSubUnit& element) {
    Retire(ExtractSubUnit(element));
}

TSubUnit* TUnit::CreateSubUnits(int modelUID, int count, int hitsPercent, int cohesionPercent, std::string_view name) {
    const TModel* model = Models.TryGet(modelUID);
    if (!model) {
        LogMsg({"TGroup.CreateSubUnits", "SubUnit Def is unknown, SubUnit creation ignored"}, Warning);
        return nullptr;
    }
    const TSubUnitStruc record{.ModelUID = modelUID,
                               .HitsPerc = hitsPercent,
                               .CohesionPerc = cohesionPercent,
                               .Name = std::string(name),
                               .FactionUID = FactionUID,
                               .UnitUID = UID,
                               .AirMissions = model->AirMissionNb};
    TSubUnit* last = nullptr;
    for (int made = 0; made < count && !IsFull(); ++made) {
        TSubUnit* element = AddSubUnit(TSubUnit::Create(this, record));
        if (!element) break;
        last = element;
    }
    return last;
}

bool TUnit::Reinforce(int count, int hitsPercent, int experienceLevels, int cohesionPercent) {
    const TUnitDef& def = GetUnitDef();
    const TFaction* faction = GetFaction();
    int left = count == -1 ? def.GetModelCount() : count;
    for (const TElementQuota& quota : def.Models) {
        if (left < 1) break;
        const TModel* model = Models.TryGet(quota.Key);
        const int modelUID = model && faction ? faction->GetUpgradedModel(*model).UID : quota.Key;
        if (!CreateSubUnits(modelUID, std::min(left, quota.Count), hitsPercent, cohesionPercent)) return false;
        left -= quota.Count;
    }
    GrantExperienceLevels(experienceLevels, ElementsOf::TroopsAndLeaders);
    if (StartsActivated(GetLeader())) Activated = 1;
    if (Count() == 1 && !HasLeader()) Elements[0]->Name = GetDisplayName();
    return true;
}

void TUnit::GrantExperienceLevels(int levels, ElementsOf selection) {
    for (TSubUnit* element : Elements) {
        if (!element->IsAmong(selection)) continue;
        for (int level = 0; level < levels; ++level) {
            const int points = element->GetExperienceToNextLevel();
            if (points == TSubUnit::NoNextLevel || points == element->Experience) break;
            element->SetExperience(points);
        }
    }
}

void TUnit::ChangeHitsPercent(int percent, ElementsOf selection) {
    for (TSubUnit* element : Elements)
        if (element->IsAmong(selection)) element->AddHitsPercent(percent);
}

void TUnit::ChangeCohesionPercent(int percent, ElementsOf selection) {
    for (TSubUnit* element : Elements)
        if (element->IsAmong(selection)) element->AddCohesionPercent(percent);
}

// --- Its group

bool TUnit::Bind(TGroup& group) {
    if (group.IsFull()) {
        Report(*this, "TUnit.Bind", "Group is full, should have been checked by group first");
        return false;
    }
    if (pParentGroup) {
        Report(*this, "TUnit.Bind", "is still attached to a group, use Unbind first", Error);
        return false;
    }
    ParentGroupUID = group.UID;
    pParentGroup = &group;
    return true;
}

bool TUnit::Unbind() {
    if (!pParentGroup) {
        if (ParentGroupUID >= 0) Report(*this, "TUnit.Unbind", "has a group but his already in limbo");
        return false;
    }
    SetParentGroupUID(NoUID);
    return true;
}

void TUnit::SetParentGroupUID(int groupUID) {
    ParentGroupUID = groupUID;
    if (groupUID < 0) {
        pParentGroup = nullptr;
    } else if (!pParentGroup || pParentGroup->UID != groupUID) {
        const bool inMainTable = GameSim->CurrentFactions == GameSim->Factions.get();
        pParentGroup = FindParent(*this, *GameSim->CurrentFactions, "TUnit.SetParentGroupUID",
                                  inMainTable ? "faction not found, GameWorld: GameSim"
                                              : "faction not found, GameWorld: Requests");
    }
}

void TUnit::SetParentGroup(const TFactions& factions) {
    pParentGroup = FindParent(*this, factions, "TUnit.SetParentGroup", "faction not found");
}

int TUnit::cfGetCurrSubSpace() const {
    if (pParentGroup) return pParentGroup->EndSubSpace;
    Report(*this, "TUnit.cfGetCurrSubSpace", "has no parent group");
    return NoUID;
}

bool TUnit::HasMoved() const {
    if (pParentGroup) return pParentGroup->EndSubSpace != StartSubSpace;
    Report(*this, "TUnit.HasMoved", "has no parent group");
    return false;
}

// --- What it belongs to

const TUnitDef& TUnit::GetUnitDef() const {
    if (const TUnitDef* def = UnitDefs.TryGet(UnitType)) return *def;
    return Need(UnitDefs.TryGet(0), "unit definition 0");
}

TFaction* TUnit::GetFaction() const {
    return GameSim ? GameSim->Factions->GetFactionByUID(FactionUID) : nullptr;
}

TRegion* TUnit::GetRegion() const {
    const TFaction* faction = GetFaction();
    return faction ? faction->Regions->Fetch(StartSubSpace) : nullptr;
}

int TUnit::GetKind() const {
    return Elements.IsEmpty() ? ForceKind::Land : Elements[0]->GetKind();
}

int TUnit::GetActivationValue() const {
    return rulActivationLevel == HiddenActivation && !TurnIsBeingHosted() ? 1 : Activated;
}
