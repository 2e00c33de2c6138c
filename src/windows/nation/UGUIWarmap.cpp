// Placing the stamps of the war map, and its glow.
#include "windows/nation/UGUIWarmap.h"

#include "commands/UScreen.h"
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameSim.h"
#include "presentation/map/UMapCounters.h"
#include "presentation/map/UMapView.h"
#include "settings/UInterfaceSettings.h"
#include "windows/nation/UClearGround.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr int StampLevel = ShapeLevel + 1;
constexpr int MostGlowing = 64;

std::vector<TGroup*> FindShownForces() {
    std::vector<TGroup*> forces;
    for (const TFaction* faction : *GameSim->Factions)
        for (TGroup* group : faction->Groups)
            if (IsGroupShown(*group) && !IsGroupHiddenByMapFilter(*group)) forces.push_back(group);
    return forces;
}

int FindHighestStrength(const std::vector<TGroup*>& forces, bool onLand) {
    int highest = 0;
    for (const TGroup* group : forces)
        if (group->IsLand() == onLand) highest = std::max(highest, group->GetStrength());
    return highest;
}

/// The region and its neighbours by land. Seas are so large that they would cover half the map.
std::vector<int> FindSurroundings(int region) {
    if (!RegionDefs.IsLandRegion(region)) return {};
    std::vector<int> regions = RegionDefs.GetAdjLandRegionsList(region);
    regions.push_back(region);
    return regions;
}

/// Three sizes, by the strongest force of the kind; aircraft have none.
std::string FindStampPicture(const TGroup& group, int strongest) {
    constexpr double large = .66, small = .33;
    if (!group.IsLand() && !group.IsNaval()) return {};
    const double share = double(group.GetStrength()) / std::max(strongest, 1);
    return Concat(group.IsLand() ? "WarmapLnd" : "WarmapNav", share >= large ? 3 : share < small ? 1 : 2, ".png");
}

} // namespace

TGUIWarmap::TGUIWarmap() : TLedgerPage("GUIWarmap"), Map(Find<TZekImage>("imgWarmap")) {
    if (!Map) throw TFault("GUIWarmap.imgWarmap is missing.");
    for (int index = 0; inoWarmapTools && index < MostGlowing; ++index) {
        auto& image = Widgets.Add<TZekImage>(*Root, Concat("ImgTools", index));
        image.LevelOffset = ShapeLevel;
        image.ImageUID = NoUID;
        image.Hide();
        Glow.push_back(&image);
    }
}

void TGUIWarmap::Init() {
    SetText("lbTitle", GetLocalString("strGUIWM_MainTitle"));
    SetText("lbRemark", GetLocalString("strGUIWM_Remark"));
    LetMouseThrough(*Root, {".imgNames"});
    FilterBefore = std::exchange(Screen.Map.Filter, OwnFilter);
    int filter = 0;
    for (auto* button : FindFamily<TZekGraphicButton>("btnFilter")) {
        button->SetHint(GetLocalString(Concat("strGUIWM_Filter", filter, "Hint")));
        OnChoice(*button,
                 [this, filter] { OwnFilter = Screen.Map.Filter = Screen.Map.Filter == filter ? -1 : filter; });
        ++filter;
    }
}

void TGUIWarmap::Reset() {
    if (Initialised) Screen.Map.Filter = FilterBefore;
    TLedgerPage::Reset();
    for (TZekImage* stamp : Stamps) Clear(*stamp);
}

void TGUIWarmap::Fill() {
    const std::string* const texts[] = {&strMapFilter0Hint, &strMapFilter1Hint, &strMapFilter2Hint, &strMapFilter3Hint};
    SetText("lbFilterSelected", IsIndexOf(OwnFilter, texts) ? *texts[OwnFilter] : GetLocalString("strGUIWM_NoFilter"));
    int filter = 0;
    for (auto* button : FindFamily<TZekGraphicButton>("btnFilter")) button->Checked = filter++ == OwnFilter;

    Land.Show(*Map);
    std::vector<TGroup*> forces = FindShownForces();
    const int strongestArmy = FindHighestStrength(forces, true), strongestFleet = FindHighestStrength(forces, false);
    while (Stamps.size() < forces.size())
        Stamps.push_back(&Widgets.Add<TZekImage>(*Root, Concat("Img", Stamps.size() + 1)));
    for (TZekImage* stamp : Stamps) Clear(*stamp);
    ShowNations(forces);
    // The strongest come first to the place where they are.
    std::ranges::stable_sort(forces, std::greater(), &TGroup::GetStrength);
    const auto* names = Find<TZekImage>("imgNames");
    TClearGround ground(names ? names->GetImage() : "", {Map->Width, Map->Height});
    for (std::size_t index = 0; index < forces.size(); ++index) {
        TGroup& group = *forces[index];
        ShowStamp(*Stamps[index], group, FindStampPicture(group, group.IsLand() ? strongestArmy : strongestFleet),
                  ground);
    }
}

/// Whose forces and lands are on the map, each with its colour.
void TGUIWarmap::ShowNations(const std::vector<TGroup*>& forces) const {
    std::vector<const TFaction*> nations;
    for (const TGroup* group : forces)
        if (!Contains(nations, group->GetFaction())) nations.push_back(group->GetFaction());
    for (const TFaction* nation : *GameSim->Factions)
        if (!nation->IsRebelOrNeutral() && nation->OwnsAnyRegion() && !Contains(nations, nation))
            nations.push_back(nation);
    int place = 0;
    for (auto* label : FindFamily<TZekLabel>("lbNation")) {
        const TFaction* nation = place < CountOf(nations) ? nations[place] : nullptr;
        label->SetCaption(nation ? nation->GetShortName() : "");
        auto* sign = Find<TZekImage>(Concat("imgNation", ++place));
        if (!sign) continue;
        sign->Show(nation);
        if (!nation) continue;
        sign->SetImage("WarmapLnd2.png");
        sign->Color = nation->GetColor3();
    }
}

void TGUIWarmap::ShowStamp(TZekImage& stamp, TGroup& group, const std::string& picture, TClearGround& ground) {
    if (picture.empty()) return;
    const auto regionAt = [this](TPoint place) {
        const TPoint onMap = PictureToMap(place, *Map);
        return RegionDefs.FindRegionAt(onMap.X, onMap.Y);
    };
    const auto isLandAt = [&](TPoint place) {
        const int region = regionAt(place);
        return region != NoUID && RegionDefs.IsLandRegion(region);
    };
    const auto middleOf = [](const TRect& place) {
        return TPoint{(place.Left + place.Right) / 2, (place.Top + place.Bottom) / 2};
    };
    const auto isThere = [&](const TRect& place) { return regionAt(middleOf(place)) == group.StartSubSpace; };
    const auto isAtSea = [&](const TRect& place) { return !isLandAt(middleOf(place)); };
    const auto isAshore = [&](const TRect& place) { return isThere(place) && DoCornersPass(place, 0, isLandAt); };
    const TPoint wanted = MapToPicture(GetGroupPlaces(group).Start, *Map);
    // A fleet in harbour lies off the coast, as do armies on a crowded island, rather than on one another.
    const bool isInHarbor = group.IsNaval() && RegionDefs.IsLandRegion(group.StartSubSpace);
    const TPoint place = isInHarbor        ? ground.Settle(picture, wanted, {isAtSea, isThere})
                         : group.IsNaval() ? ground.Settle(picture, wanted, {isThere, isAtSea})
                                           : ground.Settle(picture, wanted, {isAshore, isThere, isAtSea});
    stamp.LevelOffset = StampLevel;
    stamp.SetImage(picture);
    stamp.Left = Map->Left + place.X;
    stamp.Top = Map->Top + place.Y;
    stamp.Tag = group.UID;
    stamp.Color = group.GetFaction()->GetColor3();
    stamp.PlainHint = true;
    // Written when it is asked for: there may be hundreds.
    stamp.OnEnter = MakeEvent([&stamp] {
        const TGroup* group = GameSim->Factions->GetGroupByUID(stamp.Tag);
        if (!group) return;
        Lines lines = GetGroupHoverText(*group);
        lines.push_back(strLedgerUnitListFocus);
        stamp.SetHint(Join(lines, "\xA7"));
    });
    OnClick(stamp, [this, region = group.StartSubSpace, uid = group.UID] { GoTo(region, uid); });
}

int TGUIWarmap::FindRegionUnderMouse() const {
    const TPoint mouse = Map->GetMouse();
    const int x = mouse.X - Map->AbsoluteX, y = mouse.Y - Map->AbsoluteY;
    if (x < 0 || y < 0 || x >= Map->Width || y >= Map->Height) return NoUID;
    const TPoint onMap = PictureToMap({x, y}, *Map);
    return RegionDefs.FindRegionAt(onMap.X, onMap.Y);
}

void TGUIWarmap::OnFrame() {
    if (!Initialised || Glow.empty()) return;
    const int hovered = FindRegionUnderMouse();
    std::vector<int> regions;
    if (hovered != NoUID) regions = FindSurroundings(hovered);
    for (std::size_t index = 0; index < Glow.size(); ++index)
        ShowGlow(index, index < regions.size() ? regions[index] : NoUID);
}

void TGUIWarmap::ShowGlow(std::size_t index, int region) {
    constexpr int period = 25;
    // It lightens the colours of the nations, and never hides them.
    constexpr TColor light = MakeRGBA(255, 255, 255, 0);
    constexpr int strongest = 110;
    TZekImage& image = *Glow[index];
    image.Show(region != NoUID);
    if (region == NoUID) return;
    LayOnMap(image, *Map, region,
             light | MakeRGBA(0, 0, 0, TrianglePercent(RenderInfos.FrameCounter, period) * strongest / 100));
}
