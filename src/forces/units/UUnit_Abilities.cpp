// The abilities that serve a whole unit, its activation, its upgrades, and drawing one of its elements.
#include "forces/UForceRules.h"
#include "foundation/lists/URandomBag.h"
#include "rules/UFactionDef.h"

namespace {

/// `weight` gives 0 for an element that stays out of the bag.
template <class Weight>
TSubUnit* DrawElement(const TUnit& unit, Weight weight) {
    TRandomPntBag<TSubUnit> bag;
    for (TSubUnit* element : unit.Elements) bag.Add(element, weight(*element));
    return bag.Draw();
}

std::string AllNationTags() {
    std::string tags;
    for (const TFactionDef* def : FactionDefs) tags += def->FactionTag;
    return tags;
}

/// Some leaders lose their grip where the land is not theirs.
bool LosesHeart(const TUnit& unit, const TSubUnit& leader) {
    const TAbiSubU* trait = leader.GetBestAbility(Appliance::Self, AbilityKind::Command);
    if (!trait || trait->Def->Params[CommandParam::LosesHeart] != 1) return false;
    const TRegion* region = unit.GetRegion();
    return region && Dice(100) > region->GetOwnerControl();
}

} // namespace

/// Kept apart, since it is seldom needed to answer HasAbilityKind, which is asked millions of times in a turn.
[[gnu::noinline]] TAbilityList TUnit::GetApplicableAbilities(int kind, const TSubUnit* element) const {
    TAbilityList best;
    for (const TSubUnit* holder : Elements)
        for (const TAbiSubU* ability : holder->GetAbilities(Appliance::Unit, kind))
            if (AbilityApplies(*ability, TerrainOfRegion(StartSubSpace), element)) best.KeepBestOfFamily(*ability);
    return best;
}

bool TUnit::HasAbilityKind(int kind) const {
    return Caches.AbilityKinds.Has(kind, [&] { return !GetApplicableAbilities(kind).IsEmpty(); });
}

int TUnit::GetMoveAbilityBonus(int terrain) const {
    TAbilityList best;
    for (const TSubUnit* element : Elements)
        if (const TAbiSubU* ability = element->GetMoveAbility(Appliance::Unit, terrain))
            best.KeepBestOfFamily(*ability);
    return SumOver(best, [](const TAbiSubU* ability) { return MoveBonusOf(*ability); });
}

std::string TUnit::GetLeaderNationTags() const {
    std::string tags;
    for (const TSubUnit* leader : Elements) {
        if (!leader->IsLeader()) continue;
        tags += leader->GetNationTag() + "|";
        if (!leader->CanCommandKind(GetKind()) || !pParentGroup ||
            !pParentGroup->HasEntriesAt(AbilityKind::CommandNations))
            continue;
        for (int appliance : {Appliance::Group, Appliance::Leader})
            for (const TAbiSubU* ability : leader->GetAbilities(appliance, AbilityKind::CommandNations)) {
                const std::string& nations = ability->Def->GetStrParam0();
                if (SameText(nations, "ALL_NATIONS")) return AllNationTags();
                tags += nations + "|";
            }
    }
    return tags;
}

void TUnit::RollActivation(SkipActivated skip) {
    const TSubUnit* leader = GetLeader();
    const bool wasActivated = GetActivationValue() != 0;
    if (!leader || (skip == SkipActivated::Yes && wasActivated)) return;

    int rating = LosesHeart(*this, *leader) ? 0 : leader->StrategicRating();
    if (const TFaction* faction = GetFaction(); faction && faction->IsComputerPlayer()) rating += AIActiveLevel;
    if (wasActivated) ++rating;

    const int die = Dice(6);
    const bool doubleSix = die == 6 && Dice(6) == 6;
    Activated = !doubleSix && rating >= die;
}

void TUnit::UpgradeElements(UpgradeBy chain, int modelUID) {
    for (TSubUnit* element : Elements) {
        const TModel& model = element->GetModel();
        int upgrade = modelUID;
        if (upgrade == NoUID) upgrade = chain == UpgradeBy::Technology ? model.TechUpg : model.TrainUpg;
        if (upgrade != NoUID) element->ChangeModelType(upgrade, RenameElement::No);
    }
    ResetAllCaches();
}

bool TUnit::CanBeUpgraded() const {
    const TFaction* faction = GetFaction();
    return faction && AnyWhere(Elements, [&](TSubUnit* element) {
               return &faction->GetUpgradedModel(element->GetModel()) != &element->GetModel();
           });
}

TSubUnit* TUnit::GetRandomElement(SkipLeaders skip) const {
    return DrawElement(*this, [&](const TSubUnit& element) { return skip == SkipLeaders::No || !element.IsLeader(); });
}

TSubUnit* TUnit::GetRandomElementOfSubTypes(const TCodeSet& subTypes, SkipLeaders skip) const {
    return DrawElement(*this, [&](const TSubUnit& element) {
        return subTypes.Has(element.GetSubType()) && (skip == SkipLeaders::No || !element.IsLeader());
    });
}

TSubUnit* TUnit::GetRandomElementWithAttribute(std::string_view tag, WeighByHits byHits,
                                               WeighByMatches byMatches) const {
    return DrawElement(*this, [&](const TSubUnit& element) {
        if (!element.HasAttribute(tag)) return 0;
        return WeightByAttribute(element.Hits, element.CountAttributeMatches(tag), byHits, byMatches);
    });
}
