// What a region yields, on the map, and the panel of what is built in it.
#include "commands/UMapForces.h"
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UClearPlace.h"
#include "gui/UFrontEnd.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPlateList.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/URegionOverlay.h"
#include "presentation/parts/UStructureTexts.h"
#include "settings/URuleModes.h"

#include <numbers>
#include <set>

namespace {

const std::string EmptyLine = " ";

std::string Text(std::string_view key) {
    return GetLocalString(key);
}

// --- The marks on the map

constexpr int MostMarks = 1024;

/// One stands in the middle, and six around it. The first three are a row.
TPoint GetMarkShift(int mark) {
    constexpr int radii = 11, order[] = {0, 3, 1, 2, 4, 5}, around = CountOf(order);
    const TFrontEndDef* panel = mark > 0 ? FrontEnds.GetFED("ECONWIN", false) : nullptr;
    if (!panel) return {};
    TPoint radius;
    panel->GetVariousCoo(radii, radius.X, radius.Y);
    const double angle = 2 * std::numbers::pi * order[mark - 1] / around;
    return {int(std::lround(std::cos(angle) * radius.X)), -int(std::lround(std::sin(angle) * radius.Y))};
}

constexpr int MostInRegion = 7;

constexpr TPoint MarkSize{46, 26};

/// How badly marks would stand there: in other regions above all, then below counters, then on the town.
int CountMisplaced(int region, TPoint first, int marks, const std::vector<TRect>& counters) {
    constexpr int abroad = 3, hidden = 2, townRadius = 60;
    const TPoint town = GameSim->GetCoo(GameSim->PlayerFaction, region, Indicator::Cityscape);
    int misplaced = 0;
    for (int mark = 0; mark < marks; ++mark) {
        const TPoint shift = GetMarkShift(mark);
        const TPoint at{first.X + shift.X, first.Y + shift.Y}, middle{at.X + MarkSize.X / 2, at.Y + MarkSize.Y / 2};
        if (RegionDefs.FindRegionAt(middle.X, middle.Y) != region) misplaced += abroad;
        if (!IsClearOf(counters, {at.X, at.Y, at.X + MarkSize.X, at.Y + MarkSize.Y})) misplaced += hidden;
        if (std::abs(middle.X - town.X) < townRadius && std::abs(middle.Y - town.Y) < townRadius) ++misplaced;
    }
    return misplaced;
}

/// The corner of the first of so many, when all stand round the region's place for them, or beside it where more of
/// them keep clear of the town and the border.
TPoint GetFirstMark(int region, int marks) {
    marks = std::min(marks, MostInRegion);
    TPoint least, most;
    for (int mark = 0; mark < marks; ++mark) {
        const TPoint shift = GetMarkShift(mark);
        least = {std::min(least.X, shift.X), std::min(least.Y, shift.Y)};
        most = {std::max(most.X, shift.X), std::max(most.Y, shift.Y)};
    }
    const TPoint slot = GameSim->GetCoo(GameSim->PlayerFaction, region, Indicator::Resource);
    const int width = most.X - least.X + MarkSize.X, height = most.Y - least.Y + MarkSize.Y;
    constexpr int row = 60;
    const std::vector<TRect> counters = ListPlacesOfCounters(region);
    std::vector<TPoint> places;
    for (const int top : {slot.Y - height / 2, slot.Y - height / 2 + row, slot.Y - height / 2 - row})
        for (const int left : {slot.X - width / 2, slot.X - MarkSize.X / 2, slot.X + MarkSize.X / 2 - width}) {
            const TPoint corner = StepAside(counters, region, {left, top}, {width, height});
            places.push_back({corner.X - least.X, corner.Y - least.Y});
        }
    return *std::ranges::min_element(places, {},
                                     [&](TPoint first) { return CountMisplaced(region, first, marks, counters); });
}

/// What is on the map: all marks, and the goods whose marks the player sees.
struct TMarksOfGoods {
    std::vector<TGameElt*> Marks;
    std::set<int> Seen;
};

void AddResources(TListThings& list, int region, TMarksOfGoods& goods) {
    constexpr int aboveMap = 1;
    const auto& found = GameSim->Regions->GetItem(region).ResourcesFound;
    const auto isShown = [&](const auto& entry) {
        return Merchandises.TryGet(entry.Key) && GameSim->Regions->GetResourcesFound(region, entry.Key) > 0;
    };
    const TPoint first = GetFirstMark(region, int(std::ranges::count_if(found, isShown)));
    const int level = FrontEnds.GetFED("MAINMAP")->Z + aboveMap;
    int mark = 0;
    for (const auto& [merchandise, listed] : found) {
        const TMerchandise* good = Merchandises.TryGet(merchandise);
        const int sites = GameSim->Regions->GetResourcesFound(region, merchandise);
        if (!good || sites <= 0) continue;
        if (mark == MostInRegion || CountOf(goods.Marks) == MostMarks) return;
        const TPoint shift = GetMarkShift(mark++);
        const int uid = GetSlotUID(PanelSlot::Resource, CountOf(goods.Marks));
        constexpr int signX = 5, signY = 3;
        if (IsOpenToView({first.X + shift.X, first.Y + shift.Y})) goods.Seen.insert(merchandise);
        TGameElt& added = AddGameElt(list, {.UID = uid,
                                            .FrontEndUID = FrontEndUID("MAINMAP"),
                                            .Subspace = region,
                                            .Level = level,
                                            .X = first.X + shift.X,
                                            .Y = first.Y + shift.Y,
                                            .Picture = Concat("cadran_0", sites, ".png"),
                                            .EltType = EltType::Resource,
                                            .Pickable = true});
        added.AddSprite(signX, signY, good->ImageSmall);
        goods.Marks.push_back(&added);
        if (Screen.Mouse.DoubleClickedUID == uid) {
            Screen.Mouse.DoubleClickedUID = NoUID;
            GameStates.Show(stLandTradeBox, true);
        }
        if (RenderInfos.HoveredUID == uid)
            ShowDelayedToolTip(list, {Concat(Text(good->DisplayName), ": @", sites)}, true);
    }
}

using TMarks = std::span<TGameElt* const>;

/// What they take up on the screen.
TRect GetPlaceInView(TMarks marks) {
    TRect all{INT_MAX, INT_MAX, INT_MIN, INT_MIN};
    for (const TGameElt* mark : marks) {
        const TPoint from = RenderInfos.GetPlaceInView({mark->X, mark->Y}),
                     to = RenderInfos.GetPlaceInView({mark->X + mark->GetWidth(), mark->Y + mark->GetHeight()});
        all = {std::min(all.Left, from.X), std::min(all.Top, from.Y), std::max(all.Right, to.X),
               std::max(all.Bottom, to.Y)};
    }
    return all;
}

/// The marks of a region go below the key, or to its side, but not below counters. Without room in their region none is
/// left half in sight.
void MoveOffKey(TMarks marks, const TRect& key) {
    const TRect all = GetPlaceInView(marks);
    if (!DoMeet(all, key)) return;
    constexpr int air = 6;
    const TPoint ways[] = {{0, Unzoomed(key.Bottom + air - all.Top)},
                           {-Unzoomed(all.Right + air - key.Left), 0},
                           {Unzoomed(key.Right + air - all.Left), 0},
                           {0, -Unzoomed(all.Bottom + air - key.Top)}};
    const std::vector<TRect> counters = ListPlacesOfCounters(marks.front()->Subspace);
    const auto* way = std::ranges::find_if(ways, [&](TPoint shift) {
        return std::ranges::all_of(marks, [&](const TGameElt* mark) {
            const TPoint from{mark->X + shift.X, mark->Y + shift.Y},
                to{from.X + mark->GetWidth(), from.Y + mark->GetHeight()}, at{(from.X + to.X) / 2, (from.Y + to.Y) / 2};
            return RegionDefs.FindRegionAt(at.X, at.Y) == mark->Subspace && IsOpenToView(at) &&
                   IsClearOf(counters, {from.X, from.Y, to.X, to.Y});
        });
    });
    for (TGameElt* mark : marks) {
        if (way == std::end(ways)) {
            mark->Hide();
            continue;
        }
        mark->X += way->X;
        mark->Y += way->Y;
    }
}

/// Those of a region follow each other.
void KeepClearOfKey(TMarks marks, const TRect& key) {
    while (!marks.empty()) {
        const int region = marks.front()->Subspace;
        const auto next = std::ranges::find_if(marks, [&](const TGameElt* mark) { return mark->Subspace != region; });
        const auto count = static_cast<std::size_t>(next - marks.begin());
        MoveOffKey(marks.first(count), key);
        marks = marks.subspan(count);
    }
}

// --- The panel

class TRegionPanel {
public:
    TRegionPanel(TListThings& list, TPlateList& plates, TRegionCmn& region)
        : List(list), Plates(plates), Region(region), Shown(Screen.Rows.Structures) {}

    void Show() {
        Shown.clear();
        for (const TStructure* structure : Region.Structures)
            if (IsInShownPart(*structure)) Shown.push_back(structure->UID);
        Plates.SetSign("EcoMode_Anim.png");
        Plates.SetTitle(Concat(Text("strStructureinRgnTitle"), " ", Region.Name));
        AddPartButtons();
        AddOwner();
        Plates.ShowRows(CountOf(Shown), [&](int row) { AddStructure(row, *Region.Structures.FindByUID(Shown[row])); });
        if (const TStructure* selected = Screen.Selection.Structure) ShowStaff(*selected);
    }

private:
    /// Only where there is both.
    void AddPartButtons() {
        constexpr int firstPlace = 25; // the last two of the filters of buildings: names of regions can be long
        const int town = Region.Structures.CountIf([](const TStructure& each) { return each.IsInCityScape(); }),
                  country = Region.Structures.CountInCountrySide();
        if (town == 0 || country == 0) return;
        const struct {
            std::string_view Picture;
            bool IsCountry;
            const char* Hint;
            int Count;
        } parts[] = {{"btnflt_works", false, "strStructureInCityTitle", town},
                     {"btnflt_agri", true, "strStructureInTownTitle", country}};
        for (int part = 0; part < CountOf(parts); ++part) {
            const TPoint place = Plates.GetPlace(firstPlace + part);
            const int uid = GetSlotUID(PanelSlot::BuildFilter, part);
            const bool isShown = Screen.Pages.Countryside == parts[part].IsCountry;
            Plates.GetPanel().AddImage(Concat(parts[part].Picture, isShown ? "_on.png" : "_off.png"), place.X, place.Y,
                                       {.HasEvent = true, .UID = uid});
            if (RenderInfos.HoveredUID == uid)
                ShowDelayedToolTip(List, {FormatLocal(Text(parts[part].Hint), {parts[part].Count})}, true);
        }
    }

    void AddOwner() const {
        constexpr int flag = 17;
        const TStructure* selected = Screen.Selection.Structure;
        const TPoint place = Plates.GetPlace(flag);
        if (selected && selected->Faction && place != TPoint{})
            Plates.GetPanel().AddSprite(place.X, place.Y, selected->Faction->GetInspectorImage());
    }

    static bool IsOwn(const TStructure& structure) { return structure.Faction == GameSim->PlayerFaction; }

    void AddStructure(int row, TStructure& structure) {
        const bool isHovered = TPlateList::IsHovered(row) && Screen.Drag.EltUID == NoUID;
        if (isHovered) Screen.Selection.Structure = &structure;
        TGameElt& plate = Plates.AddPlate(row, {.EltType = EltType::Structure,
                                                .Picture = structure.GetDef().PanelImage,
                                                .Name = structure.Name,
                                                .NamePlate = GetNamePlate(structure),
                                                .Back = structure.Faction ? structure.Faction->GetColor1() : colWhite,
                                                .IsSelected = &structure == Screen.Selection.Structure});
        AddFlag(plate, structure);
        AddLevel(plate, structure);
        AddSwitch(plate, row, structure);
        AddUpgrades(plate, row, structure);
        if (isHovered) ShowDelayedToolTip(List, Describe(structure), true);
    }

    /// It fills while the structure is being built.
    std::string GetNamePlate(const TStructure& structure) const {
        enum { Finished = 1, Begun = 5 };
        if (structure.IsBuilt()) return Plates.GetText(Finished);
        const int tenths = GetPercentBuilt(structure) / 10;
        return FormatLocal(Plates.GetText(Begun), {Concat(tenths < 10 ? "0" : "", tenths)});
    }

    void AddFlag(TGameElt& plate, const TStructure& structure) const {
        constexpr int flag = 14;
        const TPoint place = Plates.GetPlace(flag);
        if (structure.Faction) plate.AddSprite(place.X, place.Y, structure.Faction->GetCounterImage());
    }

    void AddLevel(TGameElt& plate, const TStructure& structure) const {
        if (structure.GetDef().MaxLevel > 1) Plates.AddFigure(plate, std::to_string(structure.Level));
    }

    void AddButton(TGameElt& plate, int uid, TPoint place, std::string_view picture, const std::string& hint) const {
        plate.AddImage(picture, place.X, place.Y, {.HasEvent = true, .UID = uid});
        if (RenderInfos.HoveredUID == uid) ShowDelayedToolTip(List, {hint}, true);
    }

    void AddSwitch(TGameElt& plate, int row, const TStructure& structure) const {
        constexpr int switchPlace = 16;
        if (!IsOwn(structure)) return;
        const bool isGivenUp = !structure.IsBuilt() || structure.IsToBeRazed();
        if (isGivenUp ? !MayTearDown(structure) : structure.GetDef().IsSpecial()) return;
        const std::string_view picture = isGivenUp              ? "Struct_cancel.png"
                                         : structure.IsActive() ? "Struct_active.png"
                                                                : "Struct_unactive.png";
        const char* hint = structure.IsToBeRazed()    ? "strStrucKeep"
                           : structure.IsNotStarted() ? "strStrucClickCancel"
                           : !structure.IsBuilt()     ? "strStrucGiveUpWork"
                           : structure.IsActive()     ? "strStrucSwitchOff"
                                                      : "strStrucSwitchOn";
        AddButton(plate, GetSlotUID(PanelSlot::StructureSwitch, row), Plates.GetPlace(switchPlace), picture,
                  Text(hint));
    }

    void AddUpgrades(TGameElt& plate, int row, TStructure& structure) const {
        constexpr int firstPlace = 15, step = 19;
        if (!IsOwn(structure) || !structure.IsBuilt() || !GameSim->PlayerFaction->CanUpgradeStrucDef(structure.DefUID))
            return;
        TPoint place = Plates.GetPlace(firstPlace);
        const struct {
            PanelSlot Slot;
            int Path, DefUID;
        } upgrades[] = {{PanelSlot::StructureUpgrade, UpgradePath::First, structure.GetUpgradeDefUID()},
                        {PanelSlot::StructureAltUpgrade, UpgradePath::Second, structure.GetAltUpgradeDefUID()}};
        for (const auto& [slot, path, uid] : upgrades) {
            if (!StrucDefs.TryGet(uid)) continue;
            AddButton(plate, GetSlotUID(slot, row), place,
                      structure.UpgradeOrder == path ? "upgrade2.png" : "upgrade1.png",
                      DescribeUpgrade(*GameSim->PlayerFaction, structure, path));
            place.X += step;
        }
    }

    // --- The hint
    Lines Describe(const TStructure& structure) const {
        const TStrucDef& def = structure.GetDef();
        Lines lines = {structure.Name == def.Name ? def.Name : Concat(structure.Name, " (", def.Name, ")")};
        if (!structure.IsBuilt()) lines.push_back(RemainingDaysLabel(structure.BuildDaysLeft));
        lines.back() += ListGoods(strInputRes, structure.BuildInputList());
        lines.back() += ListGoods(strOutputRes, structure.BuildOutputList());
        if (structure.HasOutputs()) AddEfficiency(lines, structure);
        if (MayTearDown(structure)) {
            lines.push_back(EmptyLine);
            lines.push_back(Text("strStrucCanDeleteFromUI"));
        }
        return lines;
    }

    void AddEfficiency(Lines& lines, const TStructure& structure) const {
        const std::pair<const char*, int> factors[] = {
            {"strStrucWorkerEfficiency", structure.GetStaffingEfficiency()},
            {"strStrucTransportationEfficiency", structure.GetOwnerTransportCoeff()},
            {"strStrucPopulationEfficiency", structure.GetPopBehaviourProdCoeff()},
            {"strStrucFacModifiersEfficiency", structure.GetRulerFactor()},
            {"strStrucResAvailEfficiency", structure.GetResourceNeedFactor()},
            {"strStrucOverallEfficiency", structure.GetOutputEfficiency()},
        };
        lines.push_back(EmptyLine);
        for (const auto& [key, percent] : factors) lines.push_back(Concat(Text(key), " @", percent, "%"));
        lines.push_back(DescribeCollection());
    }

    std::string DescribeCollection() const {
        const TRegion* view = Region.Owner ? Region.Owner->Regions->Find(Region.UID) : nullptr;
        if (!view) return Text("strStrucProdNotCollect");
        if (view->IsCapitalOrKey(OnlyUncontested::No)) return Text("strStrucProdCollectHere");
        const TRegion* hub = view->FindBestNeighbourHub(OnlyUncontested::No);
        return hub ? Concat(Text("strStrucProdCollectNearby"), " ", hub->GetDef().Name)
                   : Text("strStrucProdNotCollect");
    }

    // --- Who works there
    void ShowStaff(const TStructure& structure) {
        using namespace SocialClass;
        const TStaffing here = structure.CalcStaffing(), all = Region.GetStructureOutputs();
        const TClassValues needs = structure.GetPopNeeds();
        const auto byClass = [](const TStaffing& staff) {
            return std::array{staff.ServilesAsPeasants + staff.ServilesAsWorkers,
                              staff.Peasants + staff.PeasantsAsWorkers, staff.Workers + staff.WorkersAsPeasants,
                              staff.Middle};
        };
        std::array<TPlateList::TStaffLine, Count> lines;
        int used = 0;
        for (int each = Serviles; each <= Middle; ++each) {
            const int working = byClass(here)[each];
            used += working;
            const bool hasNeed = each != Serviles && needs[each] > 0;
            lines[each] = {.Used = hasNeed ? Concat(working, "/", needs[each]) : WriteCell(working),
                           .Free = std::to_string(std::max(0, Region.Pop[each] - byClass(all)[each])),
                           .IsShort = hasNeed && working < needs[each]};
        }
        for (const int each : {Upper, Aristos})
            lines[each] = {.Used = WriteCell(0), .Free = std::to_string(Region.Pop[each])};
        Plates.ShowStaff(lines, used, structure.GetPopNeedsTotal());
    }

    TListThings& List;
    TPlateList& Plates;
    TRegionCmn& Region;
    std::vector<int>& Shown;
};

void ShowRegionPanel(TListThings& list) {
    TSelection& selection = Screen.Selection;
    if (!selection.Structure || !selection.Region || GameStates.IsBuildingSubMode()) return;
    TPlateList plates(list, "ECONWIN", "TGameSim.ExportData");
    TRegionCmn& region = selection.Region->GetCmn();
    // The selected one may have been torn down.
    if (!Contains(region.Structures, selection.Structure))
        selection.Structure = region.Structures.FindFirst([](const TStructure& each) { return IsInShownPart(each); });
    if (plates.IsShown() && selection.Structure) TRegionPanel(list, plates, region).Show();
}

} // namespace

void ExportEconomy(TListThings& list) {
    if (!GameStates.IsInState(stEconomy) || IsHosting() || !GameSim->PlayerFaction) return;
    constexpr int lowestZoom = 50; // from farther away nobody can read them
    TMarksOfGoods goods;
    for (const int region : GameSim->ExportedRegions)
        if (RenderInfos.Zoom >= lowestZoom && GameSim->PlayerFaction->IsRegionKnown(region))
            AddResources(list, region, goods);
    if (!goods.Seen.empty() && Screen.Map.Overlay == MapOverlay::None && !FindPlan().Theme) {
        std::vector<TSignInKey> signs;
        for (const int good : goods.Seen)
            signs.push_back({Merchandises.Get(good)->ImageSmall, Text(Merchandises.Get(good)->DisplayName)});
        signs.push_back({"", Text("strMapKeySites")});
        KeepClearOfKey(goods.Marks, DrawKeyOfSigns(list, Text("strMapKeyGoods"), signs));
    }
    ShowRegionPanel(list);
}
