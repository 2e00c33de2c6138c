// Strengths in numbers, and the long hint of a unit.
#include "presentation/parts/UUnitTexts.h"

#include "commands/forces/UForceTexts.h"
#include "factions/military/UTraining.h"
#include "foundation/UDates.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "settings/UInterfaceSettings.h"

#include <cmath>

namespace {

// --- Strengths

const TStrengthKind StrengthKinds[] = {
    {strMen, "Soldier_Silhouette.png", &TSubUnit::GetMenCount, &TSubUnit::GetMaxMenCount, &TModel::GetMen,
     &TUnit::GetMenCount, &TGroup::GetMenCount},
    {strHorses, "Horse_Silhouette.png", &TSubUnit::GetHorsesCount, &TSubUnit::GetMaxHorsesCount, &TModel::GetHorses,
     &TUnit::GetHorsesCount, &TGroup::GetHorsesCount},
    {strGuns, "Gun_Silhouette.png", &TSubUnit::GetGunsCount, &TSubUnit::GetMaxGunsCount, &TModel::GetGuns,
     &TUnit::GetGunsCount, &TGroup::GetGunsCount},
    {strVehicles, "Truck_Silhouette.png", &TSubUnit::GetVehiclesCount, &TSubUnit::GetMaxVehiclesCount,
     &TModel::GetVehicles, &TUnit::GetVehiclesCount, &TGroup::GetVehiclesCount},
    {strArmors, "Armor_Silhouette.png", &TSubUnit::GetArmouredCount, &TSubUnit::GetMaxArmouredCount,
     &TModel::GetArmoured, &TUnit::GetArmouredCount, &TGroup::GetArmouredCount},
    {strPlanes, "Airplane_Silhouette.png", &TSubUnit::GetPlanesCount, &TSubUnit::GetMaxPlanesCount, &TModel::GetPlanes,
     &TUnit::GetPlanesCount, &TGroup::GetPlanesCount},
    {strShips, "Ship_Silhouette.png", &TSubUnit::GetShipCount, &TSubUnit::GetMaxShipCount, &TModel::GetShips,
     &TUnit::GetShipCount, &TGroup::GetShipCount},
};

constexpr Strength InFixedOrder[] = {Strength::Men,    Strength::Horses, Strength::Guns, Strength::Vehicles,
                                     Strength::Armour, Strength::Planes, Strength::Ships};

/// Men are always told, the rest where there is some. `describe` gives nothing for a kind that is missing.
template <class Order, class Describe>
std::string ListStrengths(const Order& order, std::string_view separator, Describe&& describe) {
    std::string text;
    for (const Strength kind : order) {
        const std::string part = describe(GetStrengthKind(kind), kind == Strength::Men);
        if (!part.empty()) text += (text.empty() ? "" : std::string(separator)) + part;
    }
    return text;
}

std::string LabelOf(const TStrengthKind& kind, ShowLabels labels) {
    return labels == ShowLabels::Yes ? " " + kind.Label : "";
}

/// Without its label the count still ends with a blank, but has no comma: a plate is too narrow for it.
std::string CountWithLabel(int count, const TStrengthKind& kind, ShowLabels labels, bool always) {
    if (count <= 0 && !always) return "";
    return labels == ShowLabels::Yes ? WriteFigure(count) + LabelOf(kind, labels) : Concat(count, " ");
}

std::string_view SeparatorFor(ShowLabels labels) {
    return labels == ShowLabels::Yes ? ", " : "/ ";
}

// --- A unit's hint

std::string NameLine(const TUnit& unit) {
    const std::string name = unit.GetDisplayName();
    const TSubUnit& first = *unit.GetSubUnit(0);
    if (unit.IsLeaderOnly()) return first.GetRankTitle() + " " + name;
    return unit.IsCombatUnit() && name != first.GetName() ? Concat(name, " (", first.GetName(), ")") : name;
}

std::string CompositionLine(const TUnit& unit) {
    if (unit.Count() > 1) {
        // That of troops under a general names him, as the line above does.
        const TModel* first = unit.GetUnitDef().GetFirstModel();
        const std::string kind = first && first->IsLeader() ? UnitTypeLabel(unit.GetSubType()) : unit.GetUnitDef().Name;
        return Concat(MarkNumber(unit.Count()), " ", strElements, " (", kind, ")");
    }
    if (unit.IsGHQUnit()) return strFamGHQ;
    if (unit.HasElementOfType12()) return strFamHQDiv;
    return unit.HasLeader() ? "" : unit.GetUnitDef().Name;
}

void AddLeader(const TUnit& unit, Lines& lines) {
    const TSubUnit* leader = unit.GetLeader();
    if (!leader) {
        lines.push_back(Concat(strOverallStrength, ": ", MarkNumber(unit.GetCachedPower())));
        return;
    }
    lines.push_back(Concat(strCmdRatings, ": ", MarkNumber(leader->StrategicRating()), " - ",
                           MarkNumber(leader->OffensiveRating()), " - ", MarkNumber(leader->DefensiveRating())));
    lines.push_back(Concat(strSeniority, " ", MarkNumber(leader->GetSeniority())));
    lines.push_back(unit.GetActivationValue() == 0 ? strLeaderNotActivable : strLeaderActivable);
    if (leader->IsPromotable()) lines.push_back(strPromotable); // which is why his name pulses
}

void AddCombined(const TUnit& unit, Lines& lines) {
    if (unit.GetCombinedCount() == 0) return;
    lines.push_back(" ");
    lines.push_back(FormatLocal(strCombinedUnitsList, {unit.GetDisplayName()}));
    for (const TCombinedEntry& entry : unit.GetCombinedEntries()) lines.push_back(" " + entry.Name);
    lines.push_back(" ");
}

/// No depot feeds ships at sea, but those in a trade sea need none.
std::string DescribeSupplyState(const TUnit& unit) {
    if (!unit.IsSupplied()) return strUnSupplied;
    const TGroup* group = unit.GetParentGroup();
    const int place = group ? group->StartSubSpace : NoUID;
    const bool isOnItsOwn = RegionDefs.IsWaterRegion(place) && !RegionDefs.Get(place)->IsMarket;
    return isOnItsOwn ? GetLocalString("strOwnStores") : strSupplied;
}

void AddTroops(const TUnit& unit, Lines& lines) {
    lines.push_back(Concat(strGenSupply, " ", MarkNumber(unit.GetTotalCurrentSupplies(SupplyType::General)), ", ",
                           strAmmoSupply, " ", MarkNumber(unit.GetTotalCurrentSupplies(SupplyType::Ammo)), " (",
                           DescribeSupplyState(unit), ")"));
    if (rulCohesion) {
        const std::string cohesion =
            Concat(MarkNumber(unit.GetAverageCohesion()), "/", MarkNumber(unit.GetAverageMaxCohesion()));
        const double recovery = unit.GetAverageDailyRecovery();
        lines.push_back(
            FormatLocal(recovery < 0 ? GetLocalString("strAverageCohesionAndLoss") : strAverageCohesionAndGain,
                        {cohesion, "@" + FormatFixed(std::abs(recovery), 2)}));
        if (const TTrainingDays days = ForecastTraining(unit); days.Latest > 0)
            lines.push_back(FormatLocal(strCohesionTimeUnderBuilt, {"@" + WriteSpan(days.Soonest, days.Latest)}));
        if (const std::string delay = GetTrainingDelay(unit); !delay.empty()) lines.push_back(delay);
    }
    if (rulActivationLevel != 0) lines.push_back(Concat(strCommandCost, ": ", MarkNumber(unit.GetSize())));
}

void AddTransport(const TUnit& unit, Lines& lines) {
    if (const int capacity = unit.GetTransportCapacity(); capacity > 0)
        lines.push_back(Concat(strTransportCap, ": ", MarkNumber(capacity)));
    if (const int weight = unit.GetTotalWeight(); weight > 0) // ships have none
        lines.push_back(Concat(strWeight, " ", MarkNumber(weight)));
}

// --- An element's hint

std::string NameElement(const TSubUnit& element, const TUnit& unit) {
    const std::string& model = element.GetModel().Name;
    if (element.IsLeader()) return HidesElementNames() ? model : element.GetName();
    std::string text = HidesElementNames() ? model : Concat(element.GetName(), " [", model, "]");
    if (const std::string part = unit.FindCombinedNameOfElement(element.UID); !part.empty()) text += ", " + part;
    return Concat(text, ", ", unit.GetDisplayName());
}

} // namespace

const TStrengthKind& GetStrengthKind(Strength kind) {
    return StrengthKinds[static_cast<int>(kind)];
}

std::vector<Strength> GetStrengthOrder() {
    constexpr int lastYearOfHorses = 1899;
    std::vector<Strength> order(std::begin(InFixedOrder), std::end(InFixedOrder));
    if (StrToIntDef(TurnYearText(GameSim->CurrentTurn), 0) > lastYearOfHorses) std::swap(order[1], order[2]);
    return order;
}

std::string GetTOEFormatedString(const TSubUnit& element, ShowFull full, ShowLabels labels) {
    return ListStrengths(InFixedOrder, ", ", [&](const TStrengthKind& kind, bool always) {
        const int now = (element.*kind.Now)();
        if (now <= 0 && !always) return std::string();
        return Concat(WriteFigure(now), full == ShowFull::Yes ? "/" + WriteFigure((element.*kind.Full)()) : "",
                      LabelOf(kind, labels));
    });
}

std::string GetTOEFormatedString(const TModel& model, ShowLabels labels) {
    return ListStrengths(InFixedOrder, ", ", [&](const TStrengthKind& kind, bool always) {
        const int count = (model.*kind.OfModel)();
        return count > 0 || always ? WriteFigure(count) + LabelOf(kind, labels) : "";
    });
}

std::string GetTOEFormatedString(const TUnit& unit, ShowLabels labels) {
    if (!inoUseNewWindowsCW)
        return ListStrengths(InFixedOrder, SeparatorFor(labels), [&](const TStrengthKind& kind, bool always) {
            return CountWithLabel((unit.*kind.OfUnit)(), kind, labels, always);
        });
    return ListStrengths(GetStrengthOrder(), " ", [&](const TStrengthKind& kind, bool always) {
        const int count = (unit.*kind.OfUnit)();
        if (count <= 0 && !always) return std::string();
        return Concat(count, labels == ShowLabels::Yes ? Concat("@image=", kind.Picture, "@ ") : "");
    });
}

std::string GetTOEFormatedString(const TGroup& group, ShowLabels labels) {
    return ListStrengths(GetStrengthOrder(), SeparatorFor(labels), [&](const TStrengthKind& kind, bool always) {
        return CountWithLabel((group.*kind.OfGroup)(), kind, labels, always);
    });
}

std::string CountElements(int count) {
    return Concat(count, " ", count == 1 ? strElement : strElements);
}

std::string TellPower(int power, const TSubUnit* commander) {
    const std::string text = Concat(strPowerAbr, " ", WriteFigure(power));
    return commander && power > 0 ? FormatLocal(GetLocalString("strPowerLed"), {text}) : text;
}

std::string TellMonthAfter(const TTrainingDays& days) {
    const auto monthAfter = [](int count) { return TurnNameText(GameSim->CurrentTurn + count / DaysPerTurn); };
    const std::string soonest = monthAfter(days.Soonest), latest = monthAfter(days.Latest);
    return soonest == latest ? latest : FormatLocal(GetLocalString("strSpan"), {soonest, latest});
}

std::string TellEndOfTraining(const TGroup& group) {
    TTrainingDays days;
    for (const TUnit* unit : group.Units) {
        const TTrainingDays own = ForecastTraining(*unit);
        days = {std::max(days.Soonest, own.Soonest), std::max(days.Latest, own.Latest)};
    }
    return days.Latest > 0 ? TellMonthAfter(days) : "";
}

std::string GetUnitInfoText(const TUnit& unit) {
    if (unit.Count() == 0) return "";
    Lines lines{NameLine(unit), " "};
    const auto addUnlessEmpty = [&](const std::string& line) {
        if (!line.empty()) lines.push_back(line);
    };
    addUnlessEmpty(CompositionLine(unit));
    if (const int origin = unit.GetUnitDef().Area; Areas.IsArea(origin))
        lines.push_back(strOriginArea + " " + Areas.Get(origin)->Name);
    AddLeader(unit, lines);
    AddCombined(unit, lines);
    addUnlessEmpty(TellWhyFixed(unit));
    if (!unit.IsLeaderOnly()) AddTroops(unit, lines);
    AddTransport(unit, lines);
    return Join(lines, "\xA7");
}

std::string GetElementInfoText(const TSubUnit& element) {
    return Join({NameElement(element, *element.GetUnit()), GetTOEFormatedString(element, ShowFull::Yes),
                 Concat(strHits, " @", element.Hits, "/@", element.MaxHits()),
                 Concat(strCohesion, " @", element.GetEffectiveCohesion(), "/@", element.MaxCohesion()), " ",
                 strClickForDetails},
                "\xA7");
}

std::string GetModelInfoText(const TModel& model) {
    Lines lines{model.Name, GetTOEFormatedString(model)};
    if (inoModelDetailsStyle > 0) lines.push_back(strClickForDetails); // the classic panel only tells of elements
    return Join(lines, "\xA7");
}

bool HidesElementNames() {
    return LanguageLacksAccents();
}
