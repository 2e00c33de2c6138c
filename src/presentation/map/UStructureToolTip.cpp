// The hint of a town or a harbour: whose it is, what stands there, what it holds, and who shelters in it.
#include "commands/UMapForces.h"
#include "commands/forces/UGroupDrop.h"
#include "commands/forces/USpecialOrders.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UMarkup.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/UExport.h"
#include "presentation/map/UMapHint.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/UTipText.h"
#include "settings/UInterfaceSettings.h"

namespace {

const std::string EmptyLine = " ";

class TTownHint {
public:
    TTownHint(const TTown& town, const TStructure& structure)
        : Town(town), Structure(structure), Color1(town.Owner.GetColor1()), Color2(town.Owner.GetColor2()) {}

    Lines Write() {
        if (Structure.IsHarbor())
            WriteHarbor();
        else
            WriteTown();
        return std::move(Text);
    }

    TMapHint WriteFacts() const {
        TMapHint hint;
        const bool isHarbor = Structure.IsHarbor();
        const TStructure& named = !isHarbor && Town.City ? *Town.City : Structure;
        hint.SetHead(Town.Owner.GetMiniFlagImage(), named.Name, Town.Region.Name);
        if (isHarbor) {
            AddForcesTo(hint, "anchor", GroupsIn::Harbor);
            if (Town.View.HasBlockadedHarbor()) hint.Warn("lock", strBlockaded);
            return hint;
        }
        AddTownFacts(hint, Town.Region);
        AddForcesTo(hint, "walker", GroupsIn::Town);
        if (Town.View.Contested) hint.Warn("lock", strBesiegedNoUnit);
        return hint;
    }

    /// What else stands there, or where ships can go.
    Lines WriteDetails() {
        if (Structure.IsHarbor()) {
            Lines waters;
            for (int water : RegionDefs.GetAdjWaterRegionsList(Town.Region.UID))
                waters.push_back(RegionDefs.Get(water)->Name);
            return {Concat(strHarborExitPoints, " ", Join(waters, ", "))};
        }
        for (const TStructure* structure : Town.Region.Structures)
            if (structure != Town.City && structure != Town.Fort && structure != Town.Depot) AddStructure(*structure);
        return std::move(Text);
    }

    /// What letting go of the dragged force would do here, or of some of its units.
    TDropForecast Forecast() const {
        if (!GetCommandedGroup()) return {};
        TGroup& force = *GetCommandedGroup();
        const int held = Screen.Drag.EltUID; // or the card of something else
        if (held != force.UID && !force.GetUnitByUID(held)) return {};
        const TForeseenDrop foreseen = ForeseeDrop(force, {.Region = Town.Region.UID, .Building = &Structure});
        const TGroupDrop& drop = foreseen.Drop;
        if (!drop.Refusal.empty() || !drop.Remark.empty()) return {.Refusal = drop.Refusal};
        return {.Offer = drop.Enters ? strReleaseToEnterCS : drop.JoinsFleet() ? strReleaseToLoadIntoFleet : ""};
    }

private:
    void AddForcesTo(TMapHint& hint, std::string_view sign, GroupsIn where) const {
        constexpr int most = 6;
        Lines forces;
        for (const TGroup* group : Town.Region.Groups)
            if (IsSeenInside(*group, where))
                forces.push_back(IsNamed(*group) ? std::string(Trim(Describe(*group)))
                                                 : FormatLocal(GetLocalString("strFactElements"),
                                                               {Emphasize(group->GetSubUnitCount())}));
        if (const int more = CountOf(forces) - most; more > 0) {
            forces.resize(most);
            forces.push_back(FormatLocal(GetLocalString("strAndMore"), {Emphasize(more)}));
        }
        for (const std::string& force : forces) hint.AddForce(sign, force);
    }

    bool IsSeenInside(const TGroup& group, GroupsIn where) const {
        return group.IsNaval() == (where == GroupsIn::Harbor) && IsGroupInside(group) && IsGroupShown(group);
    }

    /// Of others our scouts know no more than that they are there.
    bool IsNamed(const TGroup& group) const { return GetIntelLevel(group) >= StackVisibility::Presence; }

    void Add(std::string line) { Text.push_back(std::move(line)); }
    bool IsOwn(const TStructure& structure) const { return structure.Faction == GameSim->PlayerFaction; }

    void AddDropHint() {
        const std::string offer = Forecast().Offer;
        if (offer.empty()) return;
        Add(Pulse() > 127 ? offer : EmptyLine); // it blinks
        Add(EmptyLine);
    }

    /// What it is, when it has a name of its own; its size; and while it is being built, how long that still takes.
    std::string Describe(const TStructure& structure) const {
        const TStrucDef& def = structure.GetDef();
        const std::string name = InColor(structure.Name, Color1);
        if (!structure.IsBuilt()) return Concat(name, ": ", AsNumber(RemainingDaysLabel(structure.BuildDaysLeft)));
        const bool hasSize = def.IsCity || def.IsHarbor || def.IsDepot || def.IsFort;
        const std::string kind = structure.Name == def.Name ? std::string() : InColor(def.Name, Color2),
                          level = def.MaxLevel == 1 ? std::string()
                                                    : Concat(GetLocalString(hasSize ? "strSizeStruc" : "strLevelStruc"),
                                                             " ", AsNumber(structure.Level));
        if (kind.empty() && level.empty()) return name;
        return Concat(name, " (", kind, kind.empty() || level.empty() ? "" : ", ", level, ")");
    }

    // --- A harbour
    void WriteHarbor() {
        AddDropHint();
        Add(Concat(Town.Region.Name, ", ", Town.Native.GetName(),
                   Town.View.HasBlockadedHarbor() ? Concat(": ", strBlockaded) : ""));
        Add(Describe(Structure));
        AddGroups(GroupsIn::Harbor, strHarbored);
        Add(EmptyLine);
        Add(strHarborExitPoints);
        for (int water : RegionDefs.GetAdjWaterRegionsList(Town.Region.UID)) {
            const TRegionDef& def = *RegionDefs.Get(water);
            const TTerrainDef* terrain = def.GetTerrainDef();
            Add(Concat("  ", def.Name, terrain ? Concat(", ", terrain->Name) : ""));
        }
    }

    // --- A town
    void WriteTown() {
        AddDropHint();
        AddTitle();
        AddSupply();
        Add(EmptyLine);
        for (const TStructure* structure : Town.Region.Structures) AddStructure(*structure);
        const bool isInTown = Structure.IsExclusive() || Structure.IsDepot();
        if (isInTown) AddGroups(GroupsIn::Town, {});
    }

    void AddTitle() {
        const std::string &native = Town.Native.GetName(), &owner = Town.Owner.GetName();
        std::string title = Concat(InColor(Town.Region.Name, Color1), ", ");
        if (rulEconomyMode != RuleMode::Advanced) title += strControlBy + " ";
        title += InColor(native, Color1);
        if (native != owner) title += Concat(" (", InColor(owner, Color1), ")");
        if (Town.View.Contested) title += Concat(" (", strBesiegedNoUnit, ")");
        Add(title);
    }

    void AddSupply() {
        const TRegionCmn& region = Town.Region;
        if (rulSupply == SupplyMode::Simple)
            Add(Concat(strcuSupplyLevel, ": ", AsNumber(Town.View.GetAvailableSupply())));
        else if (rulSupply > SupplyMode::Simple && IsOwn(Structure))
            Add(FormatLocal(strSupplyStocks, {AsNumber(region.SupplyStock), AsNumber(region.AmmoStock)}));
    }

    void AddStructure(const TStructure& structure) {
        std::string line = Describe(structure);
        if (structure.Faction && structure.Faction != &Town.Owner)
            line += Concat(", ", InColor(structure.Faction->GetName(), structure.Faction->GetColor1()));
        Add(line);
        if (structure.IsCity() && IsOwn(structure)) AddWorth();
    }

    void AddWorth() {
        const int region = Town.Region.UID;
        if (GameStates.IsInState(stMilitary) && Town.Region.VP > 0) {
            if (GameSim->Regions->GetOwnedVP(Town.Owner, region) == 0)
                Add(strVictoryPtsNotOwned);
            else
                Add(rulPrestige ? Concat(strPrestigeVal, ": ", AsNumber(Town.Region.VP)) : strVictoryPts);
        }
        for (const TFaction* faction : *GameSim->Factions)
            if (faction->IsObjectiveRegion(region))
                Add(FormatLocal(GameSim->Regions->IsObjectiveHeld(*faction, region) ? strObjective
                                                                                    : strObjectiveNotReceived,
                                {InColor(faction->GetName(), faction->GetColor1())}));
    }

    // --- Who is inside, as far as the player knows
    std::string Describe(const TGroup& group) const {
        const int intel = GetIntelLevel(group), strength = group.GetStrength();
        std::string line = Concat("  ", InColor(group.GetName(), Color1), " (", AsNumber(group.Count()), " ",
                                  group.Count() == 1 ? strUnit : strUnits, ")");
        if (intel >= StackVisibility::Strength && strength > 1)
            line += Concat(", ", strPowerAbr, " ", AsNumber(strength));
        return line;
    }

    void AddGroups(GroupsIn where, const std::string& heading) {
        bool isFirst = true;
        for (const TGroup* group : Town.Region.Groups) {
            if (!IsSeenInside(*group, where) || !IsNamed(*group)) continue;
            if (std::exchange(isFirst, false)) {
                Add(EmptyLine);
                if (!heading.empty()) Add(heading);
            }
            Add(Describe(*group));
        }
    }

    const TTown& Town;
    const TStructure& Structure;
    TColor Color1, Color2;
    Lines Text;
};

} // namespace

std::string InColor(std::string_view text, TColor color) {
    // The window is dark, and so are many nations' colours.
    constexpr int readable = 150;
    auto [red, green, blue, alpha] = SplitRGBA(color);
    const int brightness = (3 * red + 6 * green + blue) / 10;
    if (brightness < readable) {
        const auto lighten = [&](int channel) {
            return channel + (255 - channel) * (readable - brightness) / (255 - brightness);
        };
        color = MakeRGBA(lighten(red), lighten(green), lighten(blue), alpha);
    }
    return inoUseNewWindowsCW ? ColorWrap(text, color, colToolTip) : std::string(text);
}

std::string AsNumber(int number) {
    return AsNumber(WriteFigure(number));
}

std::string AsNumber(std::string_view text) {
    return inoUseNewWindowsCW ? ColorWrap(text, colToolTipNb, colToolTip) : Concat("@", text);
}

std::string DescribeBlockedTrade(const TFaction& faction) {
    return FormatLocal(GetLocalString("strTradeBlockaded"),
                       {faction.GetName(), AsNumber(faction.Trade.BlockadePercent)});
}

bool ShowStructureToolTip(TListThings& list, const TTown& town, const TStructure* structure) {
    if (!structure || RenderInfos.HoveredUID != structure->UID) return false;
    if (!IsToolTipDue()) return true;
    TTownHint hint(town, *structure);
    if (!inoUseNewWindowsCW)
        ShowDelayedToolTip(list, hint.Write(), true);
    else if (Screen.Drag.EltUID != NoUID)
        ShowDropHint(list, town.Region, hint.Forecast());
    else
        hint.WriteFacts().Show(list, [&hint] { return hint.WriteDetails(); });
    return true;
}
