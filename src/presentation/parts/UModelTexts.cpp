// The names, ratings and values of elements and models.
#include "presentation/parts/UModelTexts.h"

#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/parts/UUnitTexts.h"

namespace {

std::string Pair(int first, int second) {
    return Concat(first, "/", second);
}

} // namespace

std::string DescribeExperience(const TSubUnit* element) {
    if (!element) return {};
    return Concat(strExperienceDetail, ": @", element->Experience, "/@", element->GetExperienceToNextLevel());
}

std::string GetFirstNickname(const TModel& model) {
    return model.CustomNames.IsEmpty() ? "" : model.CustomNames.TextAt(0);
}

std::string DescribeCommand(const TModel& model, const TSubUnit* element) {
    if (model.LandLeader && model.NavalLeader) return strLandAndNav;
    return (element ? element->IsNavalLeader() : model.NavalLeader) ? strIsNavLdr : strIsLandLdr;
}

Lines GetModelValues(const TModel& m, const TSubUnit* e) {
    constexpr int shortRange = RangeBand::Short, close = RangeBand::Close;
    const auto of = [&](int ofModel, auto ask) { return e ? static_cast<int>(ask(*e)) : ofModel; };
    const bool advanced = mdlAdvCbtDataSet;
    const TRangeBandValues &first = m.GetBand(close), &second = m.GetBand(shortRange);
    const auto damage = [&](int hits, int cohesion) { return rulCohesion ? Pair(hits, cohesion) : Concat(hits); };
    const int assault = of(advanced ? first.Fire : m.Assault, [](auto& s) { return s.Assault(AssaultRole::Attack); });
    const int stand = of(advanced ? first.Defence : m.Assault, [](auto& s) { return s.Assault(AssaultRole::Defence); });
    return {
        Concat(of(advanced ? second.Fire : m.OffFire, [](auto& s) { return s.OffFire(shortRange); })),
        Concat(of(advanced ? second.Defence : m.DefFire, [](auto& s) { return s.DefFire(shortRange); })),
        Concat(of(advanced ? second.Initiative : m.Initiative, [](auto& s) { return s.Initiative(shortRange); })),
        Concat(of(advanced ? second.Range : m.Range, [](auto& s) { return s.Range(RangeBand::Long); })),
        Concat(of(advanced ? second.ROF : m.ROF, [](auto& s) { return s.ROF(shortRange); })),
        Concat(of(m.Protection, [](auto& s) { return s.Protection(); })),
        Concat(of(m.TQ, [](auto& s) { return s.TQ(); })),
        Pair(assault, stand),
        damage(of(advanced ? second.DmgDone : m.DmgDone, [](auto& s) { return s.DmgDone(shortRange); }),
               of(advanced ? second.CohDone : m.CohDone, [](auto& s) { return s.CohDone(shortRange); })),
        damage(of(advanced ? first.DmgDone : m.AsltDmgDone, [](auto& s) { return s.AsltDmgDone(close); }),
               of(advanced ? first.CohDone : m.AsltCohDone, [](auto& s) { return s.AsltCohDone(close); })),
        rulCohesion ? Pair(of(m.Cohesion, [](auto& s) { return s.GetEffectiveCohesion(); }),
                           of(m.Cohesion, [](auto& s) { return s.MaxCohesion(); }))
                    : "",
        Pair(e ? e->SupplyAmmo : m.AmmoUsage, of(m.AmmoStore, [](auto& s) { return s.AmmoStore(); })),
        Concat(of(m.Police, [](auto& s) { return s.Police(); })),
        Pair(of(m.Patrol, [](auto& s) { return s.Patrol(); }), of(m.Evasion, [](auto& s) { return s.Evasion(); })),
        Concat(m.MoveRatio),
        of(m.IsSupport, [](auto& s) { return s.IsSupport(); }) ? strYes : strNo,
        Concat(of(m.DetectLand, [](auto& s) { return s.DetectLand(); })),
        MovementTypeLabel(m.MoveType),
        m.Weight == NotTransportable ? strNotTransportable : Concat(m.Weight),
        Pair(e ? e->SupplyGen : m.SupplyUsage, of(m.SupplyStore, [](auto& s) { return s.SupplyStore(); })),
        Concat(of(m.DetectSea, [](auto& s) { return s.DetectSea(); })),
        Concat(of(m.HideValue, [](auto& s) { return s.HideValue(); })),
    };
}

TCardTitle GetModelTitle(const TModel& model, const TSubUnit* element) {
    std::string name = element && !HidesElementNames() ? element->GetName() : model.Name;
    if (model.IsLeaderOnly()) {
        name = Concat(element ? element->GetRankTitle() : model.Title, " ", name);
        if (const std::string nickname = GetFirstNickname(model); !HidesElementNames() && !nickname.empty())
            name += " " + nickname;
        std::string kind = Concat(DescribeCommand(model, element), "  (", strSeniority, " ");
        const int now = element ? element->GetSeniority() : model.Seniority;
        kind += std::to_string(now);
        if (now != model.Seniority) kind += Concat(" [", model.Seniority, "]"); // what he began with
        const int standing = element ? element->PoliticalValue() : model.POLValue;
        if (standing > 0) kind += Concat(", ", strPolitic, " ", standing);
        return {name, kind + ")"};
    }
    if (const TUnit* unit = element ? element->GetUnit() : nullptr)
        name += Concat(" ", unit->IndexOfSubUnit(*element) + 1, "/", unit->Count());
    const std::string family = ModelFamilyLabel(model.Family);
    return {name, HidesElementNames() ? family : Concat(model.Name, " (", family, ")")};
}
