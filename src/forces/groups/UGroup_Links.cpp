// A group's link with the fleet that carries it, the nations in it, its condition, and what is copied between groups.
#include "ai/UAIAgenda.h"
#include "forces/UForceRules.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UFields.h"
#include "game/UGameSim.h"

namespace {

void AppendTag(std::string& tags, std::string_view tag) {
    if (tag.empty() || ContainsStr(tags, tag)) return;
    tags += tag;
    tags += '|';
}

bool AnyTagOccursIn(std::string_view tags, std::string_view text) {
    for (std::string_view tag : Fields(tags))
        if (ContainsStr(text, tag)) return true;
    return false;
}

/// True when all of the cargo found room.
bool TakeAboard(TGroup& carrier, TGroup& cargo) {
    Display().ClearSelection();
    bool merged = false;
    {
        ScopedValue carrierMerging(carrier.Merging, true), cargoMerging(cargo.Merging, true);
        merged = carrier.AddGroup(cargo, FreeEmpty::Yes);
    }
    carrier.Update(UpdateLevel::Values);
    if (!merged) cargo.Update(UpdateLevel::Values);
    return merged;
}

/// The mean over the units that pass the test; 100 without any.
template <class Test, class Percent>
int MeanPercent(const TGroup& group, Test counts, Percent percent) {
    const int units = CountWhere(group.Units, counts);
    if (units == 0) return 100;
    return SumOver(group.Units, [&](TUnit* unit) { return counts(unit) ? percent(unit) : 0; }) / units;
}

void CopyFields(TGroup& target, const TGroup& source, std::initializer_list<int TGroup::*> fields) {
    for (auto field : fields) target.*field = source.*field;
}

} // namespace

// --- The transport link

void TGroup::MakeLinking(TGroup& other) {
    auto link = [](TGroup& group, const TGroup& partner) {
        if (group.LinkedGroupUID != NoUID && group.LinkedGroupUID != partner.UID)
            LogMsg({"TGroup.MakeLinking", "Group", group.UID, group.GetName(), "was previously linked to UID",
                    group.LinkedGroupUID, "and is asked to link to", partner.UID},
                   Error);
        group.LinkedGroupUID = partner.UID;
    };
    link(*this, other);
    link(other, *this);
}

TGroup* TGroup::GetLinkingGroup() const {
    if (LinkedGroupUID == NoUID) return nullptr;
    const TFaction* faction = GetFaction();
    TGroup* partner = faction ? faction->GetGroupByUID(LinkedGroupUID) : nullptr;
    if (!partner) LinkedGroupUID = NoUID;
    return partner;
}

bool TGroup::ClearBothLinking(MergeLinked merge) {
    if (IsEmpty()) return true;
    const int partnerUID = LinkedGroupUID;
    if (partnerUID == NoUID) {
        LogMsg({"TGroup.ClearBothLinking", "The group", UID, GetName(), "is not linked to any group, nothing to do"},
               Error);
        return false;
    }
    TGroup* partner = GetLinkingGroup();
    if (!partner) {
        LogMsg({"TGroup.ClearBothLinking", "Unable to find the link-group of UID", partnerUID});
        return false;
    }

    const LinkStatus status = merge == MergeLinked::Yes ? GetLinkStatus() : LinkStatus::Idle;
    LinkedGroupUID = partner->LinkedGroupUID = NoUID;
    if (status == LinkStatus::CarrierOfMovableCargo) TakeAboard(*this, *partner);
    return status == LinkStatus::ToBeUnloaded && TakeAboard(*partner, *this);
}

// --- Nations

std::string TGroup::GetCommandNationTags() const {
    std::string tags;
    for (const TUnit* unit : Units) {
        const std::string ofUnit = unit->GetLeaderNationTags();
        for (std::string_view tag : Fields(ofUnit)) AppendTag(tags, tag);
    }
    return tags;
}

std::string TGroup::GetUnitNationTags() const {
    std::string tags;
    for (const TUnit* unit : Units)
        if (unit->GetKind() == GetKind()) AppendTag(tags, unit->GetUnitDef().NationTag);
    return tags;
}

std::string TGroup::GetUncommandedNationTags() const {
    const std::string commanded = GetCommandNationTags(), present = GetUnitNationTags();
    std::string tags;
    for (std::string_view tag : Fields(present))
        if (!ContainsStr(commanded, tag)) AppendTag(tags, tag);
    return tags;
}

bool TGroup::HasCommandNationTag(std::string_view tags) const {
    return AnyTagOccursIn(tags, GetCommandNationTags());
}

bool TGroup::HasUncommandedNationTag(std::string_view text) const {
    return AnyTagOccursIn(GetUncommandedNationTags(), text);
}

// --- Condition

int TGroup::GetHitsPercent(HitsAgainst reference) const {
    return MeanPercent(
        *this, [](TUnit* unit) { return !unit->IsLeaderOnly() && unit->GetSubType() != SubType::Supply; },
        [&](TUnit* unit) { return unit->GetHitsPercent(reference); });
}

int TGroup::GetConditionPercent(ConditionBy rule) const {
    return MeanPercent(
        *this, [](TUnit* unit) { return !unit->IsLeaderOnly(); },
        [&](TUnit* unit) { return unit->GetStrengthPercent(rule); });
}

int TGroup::GetAverageCohesion() const {
    const double sum = SumOver(Units, &TUnit::GetAverageCohesion);
    return IsEmpty() ? 0 : Round(sum / Count());
}

TUnit* TGroup::GetUnitWithMostHits() const {
    TUnit* best = nullptr;
    for (TUnit* unit : Units)
        if (!best || unit->GetTotalHits() > best->GetTotalHits()) best = unit;
    return best;
}

// --- Copies

void TGroup::CopySettingsFrom(const TGroup& other) {
    ScopedValue placing(PositionChangeAllowed, true);
    SetStartSubSpace(other.StartSubSpace);
    CopyFields(
        *this, other,
        {&TGroup::StartGameSpace, &TGroup::EndGameSpace,     &TGroup::EndSubSpace,         &TGroup::MaxUnits,
         &TGroup::FactionUID,     &TGroup::TargetFactionUID, &TGroup::TargetGroupUID,      &TGroup::Disengage,
         &TGroup::CounterParam,   &TGroup::Posture,          &TGroup::PrevSubSpace,        &TGroup::InStructure,
         &TGroup::Entrenchment,   &TGroup::SpecOrderDays,    &TGroup::InterceptFactionUID, &TGroup::InterceptUnitUID,
         &TGroup::InitialPosture, &TGroup::Sentry,           &TGroup::StratRedeployTarget, &TGroup::HideMod,
         &TGroup::CbtToHitCoeff,  &TGroup::CbtRetPercCoeff,  &TGroup::AttritionLosses});
    SetROE(other.GetROE());
    SetName(other.GetName());
    NameSeed = other.NameSeed;
    Path = other.Path;
    SpecOrders = other.SpecOrders;
}

void TGroup::TakeOrdersFrom(const TGroup& other) {
    SetName(other.Name);
    CustomName = other.CustomName;
    NameSeed = other.NameSeed;
    if (HasFixedUnit(0)) return;

    Path = other.Path;
    SpecOrders = other.SpecOrders;
    LinkedGroupUID = other.LinkedGroupUID;
    CopyFields(*this, other,
               {&TGroup::SpecOrderDays, &TGroup::Posture, &TGroup::InterceptFactionUID, &TGroup::InterceptUnitUID,
                &TGroup::InitialPosture, &TGroup::AttritionLosses, &TGroup::DelayedMoveTarget, &TGroup::Entrenchment,
                &TGroup::EndGameSpace, &TGroup::EndSubSpace});
    SetROE(other.GetROE());
    InStructure = GameSim->Regions->HasStructures(other.StartSubSpace) ? other.InStructure : 0;
    PrevSubSpace = other.PrevSubSpace;
    if (const TFaction* faction = GetFaction(); faction && StartSubSpace != other.StartSubSpace)
        faction->Regions->At(other.StartSubSpace).SetGroupHome(*this);

    CopyFields(*this, other,
               {&TGroup::CounterParam, &TGroup::StartX, &TGroup::StartY, &TGroup::EndX, &TGroup::EndY, &TGroup::TabOpen,
                &TGroup::Sentry, &TGroup::StratRedeployTarget});
    CopyAgendasFrom(other);
    for (TUnit* unit : Units) unit->ClearMoveCostCache();
}

// --- Agendas

TAIAgendas& TGroup::GetAgendas() const {
    if (!Agendas) Agendas = std::make_unique<TAIAgendas>();
    return *Agendas;
}

void TGroup::ClearAgendas() {
    if (Agendas) Agendas->Clear();
}

void TGroup::CopyAgendasFrom(const TGroup& other) {
    if (&other == this) return;
    if (other.Agendas)
        GetAgendas().Assign(*other.Agendas, UID);
    else
        ClearAgendas();
}
