// The marks of a region: closed harbours, pillage, torn up rails, building sites, sieges, hazards and decisions in
// force.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULabels.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/URegionOverlay.h"
#include "presentation/map/UTipText.h"
#include "rules/UFactionDef.h"
#include "rules/UMapAleaDef.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"
#include "world/weather/UMapAlea.h"

namespace {

constexpr int BaseLevel = 3;
constexpr int LowestZoom = 40; ///< from farther away nothing stands there

bool HasSign(const TMapAleaDef& hazard) {
    return !hazard.Region_Icon.empty() && hazard.Region_Icon != "nothingbitmap";
}

/// Now and then, while the mouse rests on a region, one hears what threatens it.
void PlayHazard(const TMapAleaDef& hazard) {
    constexpr int sides = 10000, rareOneIn = 10;
    static int lastFrame = 0;
    const int frame = RenderInfos.FrameCounter;
    const bool isDue = lastFrame == 0 || lastFrame > frame || lastFrame + aleaMinDelayBetweenSounds < frame;
    if (hazard.Sound_Over == -1 || Screen.Mouse.HoverFrames <= aleaMinDelayMouseOver || !isDue) return;
    const bool isRare = ShowDice(sides) <= hazard.SoundProba_Over / rareOneIn;
    if (!isRare && ShowDice(sides) > hazard.SoundProba_Over) return;
    Display().PlaySoundIndex(isRare ? hazard.SoundRare_Over : hazard.Sound_Over);
    lastFrame = frame;
}

/// What war has done to a region.
struct TWarMark {
    RegionMark Mark;
    int Kind;
    std::string Picture, Hint;
    std::string_view NameKey; ///< of the text in the map's key
};

void AddBlockade(std::vector<TWarMark>& marks, const TRegionCmn& region) {
    const TRegion* view = region.Owner ? region.Owner->Regions->Find(region.UID) : nullptr;
    if (!view || !view->HasBlockadedHarbor()) return;
    const bool isCutOff = view->HarborWithoutWater;
    marks.push_back({RegionMark::Blockade, Indicator::Blockade, isCutOff ? "map_navalfrozen.png" : "map_navalblock.png",
                     GetLocalString(isCutOff ? "strBlockadeFrozenHint" : "strBlockadeHarborHint"),
                     isCutOff ? "strMapKeyCutOff" : "strMapKeyBlockade"});
}

void AddSiege(std::vector<TWarMark>& marks, const TRegionCmn& region) {
    const TStructure* town = GameSim->Regions->GetMainStructure(region.UID);
    const SiegeState state = town ? GameSim->Regions->GetSiegeState(region.UID) : SiegeState::None;
    if (state == SiegeState::None) return;
    constexpr int mostBreaches = 3;
    const std::string_view key = state == SiegeState::Besieged         ? "strBesiegedHint"
                                 : state == SiegeState::PartlyBreached ? "strBreachingHint"
                                                                       : "strBreachedHint";
    marks.push_back({RegionMark::Siege, Indicator::Siege,
                     Concat("map_siege", std::min(town->Breaches, mostBreaches), ".png"),
                     FormatLocal(GetLocalString(key), {town->Name}), "strMapKeySiege"});
}

std::vector<TWarMark> ListWarMarks(const TRegionCmn& region) {
    std::vector<TWarMark> marks;
    AddBlockade(marks, region);
    if (region.IsPillaged() && !inoPillageFlag)
        marks.push_back({RegionMark::Pillage, Indicator::Pillage, "map_pillage.png", GetLocalString("strPillagedHint"),
                         "strPillaged"});
    if (region.HasBrokenRailway())
        marks.push_back({RegionMark::BrokenRail, Indicator::Rail, "map_destrail.png",
                         GetLocalString("strRailDestroyHint"), "strMapKeyBrokenRail"});
    AddSiege(marks, region);
    return marks;
}

class TRegionMarks {
public:
    TRegionMarks(TListThings& list, const TRegionCmn& region) : List(list), Region(region) {}

    void Add() {
        const int overlay = Screen.Map.Overlay;
        if (overlay != MapOverlay::People && !(overlay == MapOverlay::Supply && inoShowSimpleAssetsPieChart)) {
            for (const TWarMark& mark : ListWarMarks(Region)) AddMark(mark.Mark, mark.Kind, mark.Picture, mark.Hint);
        }
        AddBuildingSites();
        if (HasMiniFlag()) AddMiniFlag();
        AddAirfield();
    }

    void AddDecisions() {
        constexpr int most = 24, step = 32;
        const int count = std::min(GameSim->GetDecisionCount(Region.UID), most);
        if (count == 0) return;
        const TPoint place = StepAside(ListPlacesOfCounters(Region.UID), Region.UID, TakePlace(Indicator::Decision),
                                       {step * count, step});
        for (int index = 0; index < count; ++index) {
            const TPendingDecision taken = GameSim->GetDecision(Region.UID, index);
            const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(taken.DecisionUID);
            if (!def || !taken.Faction) continue;
            const int uid = GetSlotUID(PanelSlot::DecisionMark, index);
            TGameElt& mark = AddPicked(uid, {place.X + step * index, place.Y}, def->GetImageMap());
            mark.AddSprite(inoMAP_RGD_FlagX, inoMAP_RGD_FlagY, taken.Faction->GetCounterImage());
            if (IsMarkHovered(mark)) ShowDelayedToolTip(List, Describe(*def, *taken.Faction), true);
        }
    }

    /// Where they may strike in the coming turn. All share one hint.
    void AddHazards() {
        const int uid = GetSlotUID(PanelSlot::RegionMark, int(RegionMark::Hazard));
        Lines hints;
        bool isAsked = false;
        for (const TMapAlea* hazard : *GameSim->MapAleas) {
            const TMapAleaDef* def = hazard->GetDef();
            if (!hazard->Threatens(Region.UID) || !HasSign(*def)) continue;
            if (Screen.Mouse.HoveredRegion == Region.UID) PlayHazard(*def);
            const TPoint place = TakePlace(Indicator::MapAlea);
            const std::string key = UpperCase(Trim(def->Region_Tooltip));
            if (!HasText(key)) {
                AddPlainGameElt(List, BaseLevel, place.X, place.Y, def->Region_Icon);
                continue;
            }
            isAsked |= IsMarkHovered(AddPicked(uid, place, def->Region_Icon));
            hints.push_back(GetLocalString(def->Region_Tooltip));
        }
        if (!isAsked) return;
        if (hints.size() > 1) hints.insert(hints.begin(), GetLocalString("MapAlea_TooltipTitle"));
        ShowDelayedToolTip(List, hints, true);
    }

private:
    /// Marks of one slot stand side by side.
    TPoint TakePlace(int kind) {
        constexpr int width = 36;
        TPoint place = GameSim->GetCoo(GameSim->PlayerFaction, Region.UID, kind);
        const auto isTaken = [&](TPoint other) { return other == place; };
        while (std::ranges::any_of(Taken, isTaken)) place.X += width;
        Taken.push_back(place);
        return place;
    }

    TGameElt& AddPicked(int uid, TPoint place, std::string_view picture) {
        return AddGameElt(List, {.UID = uid,
                                 .FrontEndUID = FrontEndUID("MAINMAP"),
                                 .Subspace = Region.UID,
                                 .Level = AboveTowns,
                                 .X = place.X,
                                 .Y = place.Y,
                                 .Picture = picture,
                                 .Pickable = true});
    }

    void AddMark(RegionMark mark, int kind, std::string_view picture, const std::string& hint) {
        const int uid = GetSlotUID(PanelSlot::RegionMark, int(mark));
        if (IsMarkHovered(AddPicked(uid, TakePlace(kind), picture))) ShowDelayedToolTip(List, {hint}, true);
    }

    void AddAirfield() {
        const int mark = Region.AirfieldMark, uid = GetSlotUID(PanelSlot::RegionMark, int(RegionMark::Airfield));
        if (mark < 0 || Screen.Map.Overlay > MapOverlay::Control) return;
        const TPoint place = TakePlace(Indicator::Airfield);
        const int half = Media ? Media->GetImageWidth("Airfield_ON.png") / 2 : 0;
        const std::string_view picture = mark > 0 ? "Airfield_ON.png" : "Airfield_OFF.png";
        if (!IsMarkHovered(AddPicked(uid, {place.X - half, place.Y}, picture))) return;
        const std::string aircraft = mark > 0 ? CountAircraft() : GetLocalString("strAirfieldEmpty");
        ShowDelayedToolTip(List, {Concat(Region.Name, ": ", aircraft)}, true);
    }

    /// Scouts, fighters, and all that carry bombs or troops.
    std::string CountAircraft() const {
        const auto count = [&](int first, int last) {
            TCodeSet families;
            for (int family = first; family <= last; ++family) families.Add(family);
            return AsNumber(
                GameSim->Regions->SumGroupStat(families, Region.UID, Relation::Self, GameSim->PlayerFaction));
        };
        return FormatLocal(GetLocalString("strAirfieldManyInfo"), {count(Family::AirRecon, Family::AirRecon),
                                                                   count(Family::AirFighter, Family::AirNightFighter),
                                                                   count(Family::AirDiveBomber, Family::AirTransport)});
    }

    /// What stands there shows the flag itself.
    bool HasMiniFlag() const {
        return Region.Owner && RegionDefs.IsLandRegion(Region.UID) && Region.BlockState != Block::ForGood &&
               !Region.GetDef().IsOffMap() && Screen.Map.Overlay != MapOverlay::Control && Region.HasNoMajorStructure();
    }

    void AddMiniFlag() {
        constexpr int lowestZoomForName = 80, besideFlag = 34;
        const TFactionDef& nation = *GetNativeNation(*Region.Owner, Region.UID).Def;
        const bool isPillaged = inoPillageFlag && Region.IsPillaged();
        const int uid = GetSlotUID(PanelSlot::RegionMark, int(RegionMark::MiniFlag));
        TGameElt& flag = AddPicked(uid, TakePlace(Indicator::MiniFlag),
                                   Concat(isPillaged ? "Pillage_" : "", nation.MiniFlagImage()));
        constexpr TPoint mast{-3, 0}, post{-9, 10};
        flag.AddSprite(mast.X, mast.Y, "Miniflag_Mast32.png");
        flag.AddSprite(post.X, post.Y, "FlagPost.png");
        if (RenderInfos.Zoom >= lowestZoomForName && !IsPainted(Region.GetDef()))
            flag.AddText(Region.Name, Font::Small, besideFlag, 2, colBlack);
        if (const Lines hints = DescribeFlag(isPillaged); IsMarkHovered(flag) && !hints.empty())
            ShowDelayedToolTip(List, hints, true);
    }

    Lines DescribeFlag(bool isPillaged) const {
        if (Screen.Map.Overlay != MapOverlay::Supply || !rulSupplyDecay || rulColonialMode <= RuleMode::Simple)
            return isPillaged ? Lines{GetLocalString("strPillagedHint")} : Lines();
        const TRegionCmns& regions = *GameSim->Regions;
        const int decay = regions.GetSupplyDecay(Region.UID, SupplyType::General, *Region.Owner);
        Lines lines{
            FormatLocal(GetLocalString("strcolSSL"),
                        {AsNumber(regions.GetSupplyStockLimit(Region.UID, SupplyType::General, *Region.Owner))})};
        if (decay > 0) lines.push_back(FormatLocal(GetLocalString("strcolSSLDecayPerc"), {AsNumber(decay)}));
        return lines;
    }

    void AddBuildingSites() {
        const TRegionCmns& regions = *GameSim->Regions;
        const auto isBeingBuilt = [&](int subKind) { return regions.HasSubKindWork(Region.UID, subKind); };
        const auto addSite = [&](bool isThere, int kind, std::string_view picture) {
            if (!isThere) return;
            const TPoint place = TakePlace(kind);
            AddPlainGameElt(List, AboveTowns, place.X, place.Y, picture);
        };
        addSite(isBeingBuilt(StrucSubKind::Industry) || regions.HasCityScapeWork(Region.UID), Indicator::Cityscape,
                "IndusConstr.png");
        addSite(isBeingBuilt(StrucSubKind::Mine), Indicator::Countryscape, "MineConstr.png");
        addSite(isBeingBuilt(StrucSubKind::Farm), Indicator::Countryscape, "AgriConstr.png");
        addSite(regions.HasHarborWork(Region.UID), Indicator::Harbor, "IndusConstr.png");
        const auto isUnfinishedRailway = [](const TStructure& structure) {
            return structure.IsSubKind(StrucSubKind::Railway) && !structure.IsBuilt();
        };
        if (const TStructure* rails = Region.Structures.FindFirst(isUnfinishedRailway))
            AddMark(RegionMark::RailSite, Indicator::Rail, "RailConstr.png",
                    Concat(rails->Name, ": ", AsNumber(RemainingDaysLabel(rails->BuildDaysLeft))));
    }

    Lines Describe(const TRgnDecisionDef& def, const TFaction& faction) const {
        constexpr int indefinite = 999;
        const int taken = faction.GetTakenDecisionTurn(Region.UID, def.UID), age = GameSim->CurrentTurn - taken;
        Lines lines = {Concat(InColor(faction.GetName(), faction.GetColor1()), ": ", def.Name)};
        if (def.Duration == indefinite)
            lines.push_back(FormatLocal(GetLocalString("rgd_Desc_TurnAddedIndefinite"), {AsNumber(age)}));
        else
            lines.push_back(FormatLocal(GetLocalString("rgd_Desc_TurnAddedDurationNewTT"),
                                        {AsNumber(age), AsNumber(def.Duration - age)}));
        if (&faction == GameSim->PlayerFaction && (age == 0 || def.CanAbortPostRequest))
            lines.push_back(GetLocalString(age == 0 ? "rgd_Msg_DecisionCanRemove" : "rgd_Msg_DecisionCanEnd"));
        lines.insert(lines.end(), {" ", def.Text, " ", def.GetDescription()});
        return lines;
    }

    TListThings& List;
    const TRegionCmn& Region;
    std::vector<TPoint> Taken;
};

} // namespace

bool IsMarkHovered(const TGameElt& mark) {
    const int x = RenderInfos.MapMouseX - mark.X, y = RenderInfos.MapMouseY - mark.Y;
    return RenderInfos.HoveredUID == mark.UID && x >= 0 && x < mark.GetWidth() && y >= 0 && y < mark.GetHeight();
}

std::vector<TSignInKey> ListSignsInView() {
    std::vector<TSignInKey> signs;
    if (RenderInfos.Zoom < LowestZoom) return signs;
    const auto add = [&](int region, int kind, const std::string& picture, const std::string& name) {
        if (picture.empty() || std::ranges::find(signs, name, &TSignInKey::Name) != signs.end()) return;
        if (IsOpenToView(GameSim->GetCoo(GameSim->PlayerFaction, region, kind))) signs.push_back({picture, name});
    };
    for (const int region : GameSim->ExportedRegions) {
        if (!IsRegionExplored(region)) continue;
        if (const TRegionCmn* marked = GameSim->Regions->Fetch(region))
            for (const TWarMark& mark : ListWarMarks(*marked))
                add(region, mark.Kind, mark.Picture, GetLocalString(mark.NameKey));
        for (int index = 0; index < GameSim->GetDecisionCount(region); ++index)
            if (const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(GameSim->GetDecision(region, index).DecisionUID))
                add(region, Indicator::Decision, def->GetImageMap(), def->Name);
        for (const TMapAlea* hazard : *GameSim->MapAleas)
            if (hazard->Threatens(region) && HasSign(*hazard->GetDef()))
                add(region, Indicator::MapAlea, hazard->GetDef()->Region_Icon, hazard->GetDef()->Name);
    }
    return signs;
}

void ExportRegionIndicators(TListThings& list) {
    if (!GameStates.IsInSubState() || RenderInfos.Zoom < LowestZoom || !GameSim->PlayerFaction) return;
    for (int uid : GameSim->ExportedRegions) {
        const TRegionCmn* region = GameSim->Regions->Fetch(uid);
        if (!region || !IsRegionExplored(uid) || IsBeingEdited(uid)) continue;
        TRegionMarks marks(list, *region);
        marks.Add();
        marks.AddDecisions();
        if (!GameStates.IsInState(stReplay)) marks.AddHazards();
    }
}
