// Town and countryside side by side: industries, farms and mines, quays and forts have pictures of their own, and the
// nations that own them stand beside.
#include "commands/USelection.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/URenderInfos.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/UPoints.h"
#include "presentation/map/UMapStructures.h"
#include "presentation/map/UMapView.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// Places of the panel MAINMAP.
enum Place : int {
    CityLevel = 35,
    CityOwners = 37,
    MiniFlag = 38,
    CountryOwners = 40, ///< also the level of a harbour
    FlagMast = 43,
    ArmiesInside = 45,
    FleetsInside = 46
};

TPoint PlaceOf(int index) {
    TPoint place{Unset, Unset};
    if (const TFrontEndDef* panel = FrontEnds.GetFED("MAINMAP", false)) panel->GetVariousCoo(index, place.X, place.Y);
    return place.X == Unset ? TPoint{} : place;
}

std::string TwoDigits(int number) {
    return Concat(number < 10 ? "0" : "", number);
}

/// The ground below what is missing: 2 for farmland, 3 for dry land, 1 for all else.
int GetGroundVariant(int terrain) {
    if (terrain == 0 || terrain == 31) return 2;
    return (terrain >= 5 && terrain <= 8) || terrain == 16 || terrain == 32 ? 3 : 1;
}

int GetStyleOf(const TStructure& structure) {
    return structure.Faction ? structure.Faction->GetFacStyle() : 1;
}

int TierOf(int count) {
    return count < 4 ? 1 : count < 8 ? 2 : 3;
}

/// Draws one region. What has to wait for other parts is kept in the members.
class TCountryTown {
public:
    TCountryTown(TListThings& list, const TTown& town)
        : List(list), Town(town), Cmn(town.Region), Region(Cmn.UID), CitySlot(GetTownSlot(town, Indicator::Cityscape)),
          Corner(GetTownCorner(CitySlot)), CountryCorner(GetTownCorner(GetTownSlot(town, Indicator::Countryscape))),
          Level(GetTownLevel(town, *town.Main)), Ground(GetGroundVariant(Cmn.GetDef().GetTerrainType())),
          Style(TwoDigits(std::max(Cmn.CityStyle, 0))), City(Cmn.Structures.FindCity()),
          Fort(Cmn.Structures.FindFort()), Depot(Cmn.Structures.FindDepot()), Harbor(Cmn.Structures.FindHarbor()),
          Industries(town.View.Structures.CountSubKind(StrucSubKind::Industry)),
          Sites(town.View.Structures.CountSubKind(StrucSubKind::Civic)),
          IsColonial(GameSim->Regions->IsColonialRegion(Region)) {}

    void Draw() {
        AddRearMarks();
        if (Sites > 0) AddSites();
        if (Industries > 0) AddIndustries();
        AddCountryside();
        AddNoIndustry();
        if (Harbor) AddHarbor();
        if (City) AddCity();
        if (!City) AddLoneFortOrDepot();
        AddMiniFlag();
        AddGroupsInside();
        ShowHint();
        AddNamePlate();
    }

private:
    using Counters = std::vector<std::string>;

    bool HasTown() const { return City || Fort || Depot; }
    bool IsChosen(const TStructure* structure) const { return structure && structure == Screen.Selection.Structure; }
    TGameElt& Add(const TStructure& structure, TPoint place, int level, std::string_view picture,
                  std::string_view type = EltType::Structure) {
        return AddStructureElt(
            List, Town, {.Structure = structure, .Place = place, .Level = level, .Picture = picture, .EltType = type});
    }
    void AddNumber(TGameElt& elt, std::string_view pictures, TPoint place, int level, int uid) {
        constexpr int mostFrames = 20;
        TSlaveThing& number = AddStructureLayer(elt, pictures, place, uid);
        number.AnimTick = std::clamp(level, 1, mostFrames) - 1;
    }

    // --- Foreign owners
    /// The player's own need no mark on his own land.
    void NoteOwner(Counters& counters, const TStructure& structure) const {
        constexpr std::size_t most = 6;
        if (!structure.Faction || counters.size() >= most) return;
        const bool isHome = structure.Faction == Cmn.LegitOwner;
        if (isHome && (structure.Faction == GameSim->PlayerFaction || counters.empty())) return;
        const std::string counter = structure.Faction->GetCounterImage();
        if (!Contains(counters, counter)) counters.push_back(counter);
    }
    void AddOwners(TGameElt& elt, const Counters& counters, TPoint place, int uid) {
        const TFrontEndDef* panel = FrontEnds.GetFED("MAINMAP", false);
        const int step = panel && !panel->Params.empty() ? panel->GetParam(0) : 16;
        for (const std::string& counter : counters) {
            AddStructureLayer(elt, counter, place, uid);
            place.Y += step;
        }
    }

    // --- Behind the town
    void AddRearMarks() {
        if (!IsColonial) return;
        if (Sites == 0 && Depot && City)
            Add(*Depot, Corner, 1, "depot2_only.png");
        else if (Depot && !City)
            Add(*Depot, Corner, 1, "RearCircle1.png");
        else if (City && !Depot)
            Add(*City, Corner, 1, "RearCircle1.png");
    }

    void AddSites() {
        if (!HasTown()) return AddLoneSite();
        TGameElt* elt = nullptr;
        for (const TStructure* site : Cmn.Structures) {
            if (!site->IsSubKind(StrucSubKind::Civic)) continue;
            const std::string picture = FormatLocal(site->GetDef().Sprite, {site->Level, GetStyleOf(*site)});
            if (elt)
                AddStructureLayer(*elt, picture, {}, site->UID);
            else
                elt = &Add(*site, Corner, 2, picture);
        }
    }

    void AddLoneSite() {
        const TStructure& site = *Cmn.Structures.FindTopSubKind4();
        const std::string picture = FormatLocal(site.GetDef().SpriteAlone, {Cmn.CityStyle});
        TGameElt& elt = Add(site, GetCornerOf(picture, CitySlot), Level + 1, picture);
        if (site.Faction)
            elt.AddSprite(-Media->GetImageWidth(picture) / 4, Media->GetImageHeight(picture) / 2,
                          site.Faction->GetCounterImage());
    }

    void AddIndustries() {
        int active = 0;
        for (const TStructure* structure : Cmn.Structures) {
            if (!structure->IsSubKind(StrucSubKind::Industry)) continue;
            Industry = structure;
            active += structure->Active;
            NoteOwner(CityCounters, *structure);
            IsCityChosen = IsCityChosen || IsChosen(structure);
        }
        const int tier = TierOf(Industries), style = GetStyleOf(*Industry);
        IndustryElt =
            &Add(*Industry, Corner, Level, Concat("Industry_0", tier, "0", style, ".png"), EltType::StructEco);
        for (int part = 0; active > 0 && part < TierOf(active); ++part)
            AddStructureLayer(*IndustryElt, Concat("IndustryWorking0", style, "_0", tier, "_",
                                                   std::string(1, char('A' + part)), ".png"));
        if (!City) AddStructureLayer(*IndustryElt, Concat("Cityscape_ground", Ground, ".png"));
    }

    // --- The countryside: up to three kinds of farms in front, and of mines behind them
    using Kinds = std::vector<const TStrucDef*>;

    /// The most frequent ones first.
    Kinds FindKinds(int subKind) {
        std::vector<std::pair<int, const TStrucDef*>> counts;
        for (const TStructure* structure : Cmn.Structures) {
            if (!structure->IsSubKind(subKind)) continue;
            NoteOwner(CountryCounters, *structure);
            CountryStructure = structure;
            IsCountryChosen = IsCountryChosen || IsChosen(structure);
            const TStrucDef* def = &structure->GetDef();
            const auto known = std::ranges::find(counts, def, &std::pair<int, const TStrucDef*>::second);
            if (known == counts.end())
                counts.emplace_back(1, def);
            else
                ++known->first;
        }
        std::ranges::stable_sort(counts, std::greater(), &std::pair<int, const TStrucDef*>::first);
        Kinds kinds;
        for (const auto& [count, def] : counts) kinds.push_back(def);
        return kinds;
    }

    /// Each kind has its place, and bare ground lies where there is none.
    void AddFields(const Kinds& kinds, int level, std::string_view ground) {
        constexpr std::string_view places[] = {"r", "m", "l"};
        CountryElt = nullptr;
        for (std::size_t i = 0; i < std::size(places); ++i) {
            const std::string picture = i < kinds.size() ? FormatLocal(kinds[i]->Sprite, {places[i]})
                                                         : Concat(ground, Ground, "_", places[i], ".png");
            if (CountryElt)
                AddStructureLayer(*CountryElt, picture);
            else
                CountryElt = &Add(*CountryStructure, CountryCorner, level, picture, EltType::CountryScape);
        }
    }

    void AddCountryside() {
        const Kinds farms = FindKinds(StrucSubKind::Farm), mines = FindKinds(StrucSubKind::Mine);
        if (!CountryStructure) return;
        AddFields(farms, Level + 2, "Ground");
        // Without farms the ground in front doesn't hide the main mine.
        if (farms.empty()) AddStructureLayer(*CountryElt, FormatLocal(mines.front()->Sprite, {"r"}));
        AddFields(mines, Level + 1, "Groundb");
        if (IsCountryChosen) CountryElt->AddSprite(-8, -8, "SelCityscape.png");
        AddOwners(*CountryElt, CountryCounters, PlaceOf(CountryOwners), CountryStructure->UID);
    }

    void AddNoIndustry() {
        if (Industries > 0) return;
        if (!IsColonial && City) {
            if (Depot)
                Add(*Depot, Corner, Level, "depot2_only.png", EltType::CountryScape);
            else if (CountryStructure)
                Add(*CountryStructure, Corner, Level, "NoIndustry.png", EltType::CountryScape);
            else
                AddPlainGameElt(List, Level, Corner.X, Corner.Y, "NoIndustry.png");
        }
        if (Sites == 0 && !City && !Fort && Depot) Add(*Depot, Corner, Level - 1, "NoIndustry.png");
    }

    // --- By the water
    void AddQuays(const TStructure& structure, std::initializer_list<std::string> parts) {
        const int facing = Cmn.GetDef().SprFacing;
        for (const std::string& part : parts) {
            const std::string picture = FormatLocal(part, {facing});
            if (HarborElt)
                AddStructureLayer(*HarborElt, picture);
            else
                HarborElt =
                    &Add(structure, GetCornerOf(picture, GetTownSlot(Town, Indicator::Harbor)), Level + 1, picture);
        }
        AddNumber(*HarborElt, "Harbor_lvl.png", PlaceOf(CountryOwners), Harbor->Level, Harbor->UID);
    }

    void AddHarbor() {
        constexpr int developed = 75;
        const bool underSail = GetStyleOf(*Harbor) < 2;
        if (!HasTown() && Sites == 0) {
            const std::string picture = Concat("Base_", Style, "_", GetColonyLook(), ".png");
            HarborElt = &Add(*Harbor, GetCornerOf(picture, CitySlot), Level + 1, picture);
        } else if (Sites == 0 && Cmn.Development >= developed) {
            const int size = Harbor->Level <= 2 ? 3 : Harbor->Level <= 4 ? 2 : 1;
            AddQuays(*Harbor, {Harbor->GetDef().Sprite, Concat("building", size, "_\xA4.png"),
                               underSail ? "harbor_sailships\xA4.png" : "harbor_steamships\xA4.png", "Crane_\xA4.png",
                               "harbor_anim\xA4.png"});
        } else {
            AddQuays(Fort ? *Fort : *Harbor,
                     {"anchorage_base\xA4.png", "anchor\xA4.png", "anchorage_hangar\xA4.png", "coaling_station\xA4.png",
                      underSail ? "anchorage_sailships\xA4.png" : "anchorage_steamships\xA4.png"});
        }
    }

    /// Of the nation where it rules the colony, else the plain one.
    std::string GetColonyLook() const {
        constexpr int fullControl = 100;
        return Town.View.ColonialCP > fullControl ? Concat("0", Town.Owner.GetFacStyle()) : "01";
    }

    // --- The town
    void AddCity() {
        if (City->DefUID == NativeCityDef) return;
        const int size = City->Level <= inoCSE_MaxCityLvlSize1 ? 1 : City->Level <= inoCSE_MaxCityLvlSize2 ? 2 : 3;
        const int fort = Fort ? std::clamp(Fort->Level, 0, 3) : 0, shift = fort > 0 ? -8 : 0;
        TownElt = &Add(*City, Corner, Level + 1, FormatLocal(City->GetDef().Sprite, {Style, size, GetStyleOf(*City)}));
        if (IsCityChosen || IsChosen(City)) TownElt->AddSprite(-8, -8, "SelCityscape.png");
        if (fort > 0) AddStructureLayer(*TownElt, FormatLocal(Fort->GetDef().Sprite, {Style}), {-9, 3});
        AddNumber(*TownElt, "City_lvl.png", PlaceOf(CityLevel) + TPoint{shift, 0}, City->Level, City->UID);
        if (Depot && Industries > 0)
            AddStructureLayer(*TownElt, Depot->Level > 1 ? "depot2.png" : "depot1.png", {-9, 3});
        AddOwners(*TownElt, CityCounters, PlaceOf(CityOwners) + TPoint{shift, 0}, City->UID);
    }

    void AddLoneFortOrDepot() {
        if (Fort && !Harbor) {
            const std::string picture = Concat("Fort_", Style, "_", GetColonyLook(), ".png");
            TownElt = &Add(*Fort, GetCornerOf(picture, CitySlot), Level + 1, picture);
            if (Depot) AddStructureLayer(*TownElt, "Base_Depot.png");
            AddOwners(*TownElt, CityCounters, PlaceOf(CityOwners), Fort->UID);
        } else if (Depot && !Fort) {
            TownElt = &Add(*Depot, Corner, Level, FormatLocal(Depot->GetDef().Sprite, {""}));
            AddNumber(*TownElt, "City_lvl.png", PlaceOf(CityLevel), Depot->Level, Depot->UID);
        }
    }

    // --- Flags and forces
    TGameElt* GetFlaggedElt() const {
        if (City) return TownElt;
        if (IndustryElt) return IndustryElt;
        return Fort && HarborElt ? HarborElt : TownElt;
    }

    int GetFlagShift() const { return Fort && !City ? -20 : 0; }

    void AddMiniFlag() {
        TGameElt* elt = GetFlaggedElt();
        if (!elt || (!City && !Fort && Harbor)) return;
        const TNativeNation& native = Town.Native;
        const std::string flag = native.Faction ? native.Faction->GetMiniFlagImage() : native.Def->MiniFlagImage();
        const auto add = [&](int index, std::string_view picture) {
            const TPoint place = PlaceOf(index);
            elt->AddSprite(place.X + GetFlagShift(), place.Y, picture);
        };
        add(FlagMast, "Miniflag_Mast32.png");
        add(MiniFlag, flag);
    }

    void AddGroupsInside(TGameElt* elt, GroupsIn where, TPoint shift) {
        constexpr int most = 10;
        const int groups = elt ? CountGroupsInside(Town, where).Groups : 0;
        if (groups == 0) return;
        const bool inTown = where == GroupsIn::Town;
        AddStructureLayer(*elt, Concat(inTown ? "CS_Flag_unit" : "CS_Flag_fleet", std::min(groups, most), ".png"),
                          PlaceOf(inTown ? ArmiesInside : FleetsInside) + shift, inTown ? elt->UID : Harbor->UID);
    }

    void AddGroupsInside() {
        if (HasTown()) AddGroupsInside(GetFlaggedElt(), GroupsIn::Town, {});
        if (Harbor) AddGroupsInside(HarborElt, GroupsIn::Harbor, Fort && !City ? TPoint{-5, -10} : TPoint{});
    }

    void ShowHint() {
        const TStructure* const site = Cmn.Structures.FindTopSubKind4();
        for (const TStructure* structure : {Industry, CountryStructure, City, Depot, Harbor, Fort, site})
            if (ShowStructureToolTip(List, Town, structure)) return;
    }

    // --- The name, and the way to diplomacy beside it
    void AddNamePlate() {
        const TStructure* named = City ? City : Fort;
        const TRegion* view = named && named->GetRegion() ? named->GetRegion() : &Town.View;
        const TPlateElt plate =
            ::AddNamePlate(List, Town, Corner, Level, view->GetMainStructureLabel(GetNameFont()).Text);
        const std::string& own = Town.Owner.GetDef().CapitalSymbol;
        if (plate.Elt && Town.IsProminent())
            AddCapitalMark(List, Town, {plate.Place.X + Unzoomed(GetNamePlateWidth(plate.LabelWidth)), plate.Place.Y},
                           plate.Elt->Level, Town.IsCapital() && !own.empty() ? std::string_view(own) : "Star1.png");
    }

    TListThings& List;
    const TTown& Town;
    const TRegionCmn& Cmn;
    int Region;
    TPoint CitySlot, Corner, CountryCorner;
    int Level, Ground;
    std::string Style;
    const TStructure *City, *Fort, *Depot, *Harbor; ///< of whomever
    int Industries, Sites;                          ///< of the owner
    bool IsColonial;

    const TStructure *Industry = nullptr, *CountryStructure = nullptr;
    TGameElt *TownElt = nullptr, *IndustryElt = nullptr, *CountryElt = nullptr, *HarborElt = nullptr;
    Counters CityCounters, CountryCounters;
    bool IsCityChosen = false, IsCountryChosen = false;
};

} // namespace

void ExportStructures_AdvMod(TListThings& list) {
    if (!HasLayer(Indicator::Cityscape)) return;
    ForEachTown(
        "TGameSim.ExportStructures_AdvMod",
        [](TListThings& things, const TTown& town) { TCountryTown(things, town).Draw(); }, list);
}
