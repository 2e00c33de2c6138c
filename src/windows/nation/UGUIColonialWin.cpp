// Filling the page about the colonies, and its markers on the map.
#include "windows/nation/UGUIColonialWin.h"

#include "commands/UClickSounds.h"
#include "commands/nation/URegionOrders.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "gui/UShareBar.h"
#include "rules/URegionDecisionsDef.h"
#include "windows/nation/UClearGround.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"

#include <map>

namespace {

constexpr int ColonialOption = 5028;

/// What a view says about one area: who leads there, what it is worth, or whom to beware of.
struct TMark {
    enum Kinds { Nothing, Leader, Worth, Warning } Kind = Nothing;
    TColor Color = 0;
    int Opacity = 100; ///< percent
    std::string Hint;
    std::string Flag; ///< of the nation that it warns of, beside the mark
};

TMark MarkOwner(const TColonialArea& area) {
    const TFaction* owner = area.GetOwner();
    if (!owner) return {};
    const int status = area.GetStatus();
    constexpr std::pair<int, int> opacities[] = {{ColonyStatus::Unknown, 10},   {ColonyStatus::None, 20},
                                                 {ColonyStatus::Influence, 35}, {ColonyStatus::Protectorate, 60},
                                                 {ColonyStatus::Colony, 85},    {ColonyStatus::Colony + 1, 80}};
    const auto row = std::ranges::find(opacities, status, &std::pair<int, int>::first);
    return {TMark::Leader, owner->GetColor1(), row == std::end(opacities) ? 100 : row->second,
            Concat(area.Name, ", ", ColonialTypeLabel(status), ", ", owner->GetName())};
}

TMark MarkOurs(const TColonialArea& area) {
    const TFaction* player = GameSim->PlayerFaction;
    return area.GetDominantFaction(player) == player ? MarkOwner(area) : TMark{};
}

TMark MarkWorth(const TColonialArea& area, bool isWanted, TColor color, std::string_view key) {
    const int worth = area.GetSOIWeight(*GameSim->PlayerFaction);
    if (worth == 0 || (worth > 0) != isWanted) return {};
    return {TMark::Worth, color, std::clamp(std::abs(worth), 50, 100), Concat(area.Name, ", ", GetLocalString(key))};
}

TMark MarkInterest(const TColonialArea& area) {
    return MarkWorth(area, true, GoodColor, "strGUICol_SOIPlus");
}

TMark MarkBurden(const TColonialArea& area) {
    return MarkWorth(area, false, BadColor, "strGUICol_SOINeg");
}

TMark MarkNation(const TColonialArea& area, const TFaction& nation, std::string_view key) {
    return {TMark::Warning, GetLandColor(nation), 100,
            Concat(area.Name, ", ", GetLocalString(key), " ", nation.GetName()), nation.GetMiniFlagImage()};
}

TMark MarkContender(const TColonialArea& area) {
    constexpr int leastInfluence = 4;
    const TFaction& player = *GameSim->PlayerFaction;
    const int ours = area.GetAverageCP(player, 1);
    const TFaction* contender = nullptr;
    int most = 0;
    for (const TFaction* other : *GameSim->Factions) {
        const int theirs = other == &player || other->IsTribal() ? 0 : area.GetAverageCP(*other, 1);
        if (theirs <= most || 2 * theirs < ours) continue;
        contender = other;
        most = theirs;
    }
    return ours > leastInfluence && contender ? MarkNation(area, *contender, "strGUICol_SOIContender") : TMark{};
}

TMark MarkRevolt(const TColonialArea& area) {
    constexpr int leastRisk = 25;
    const TFaction* rebels = GameSim->Colonies->GetRevoltCandidate(area.CapitalUID);
    const bool isLikely = GameSim->Colonies->GetRevoltRisk(area.CapitalUID) >= leastRisk;
    return rebels && isLikely ? MarkNation(area, *rebels, "strGUICol_SOIRisk") : TMark{};
}

/// Some are so pale that only their frame tells them from the land. A flag is known at a glance.
std::string FrameOf(const TMark& mark, const TColonialArea& area) {
    if (!mark.Flag.empty()) return mark.Flag;
    const TFaction* owner = area.GetOwner();
    return mark.Kind == TMark::Leader  ? owner ? owner->GetMiniFlagImage() : "Col_CAFrame.png"
           : mark.Kind == TMark::Worth ? "Col_CARing.png"
                                       : "blank";
}

/// The decision by which the nation takes the next step towards ruling the area.
const TRgnDecisionDef* FindNextClaim(const TColonialArea& area, const TFaction& nation) {
    const int status = nation.Regions->At(area.CapitalUID).ColonialStatus;
    const TRgnDecisionDef* next = nullptr;
    for (const TRgnDecisionDef* decision : RgnDecisionDefs)
        if (decision->Effect_RiseOwnColStatusTo > std::max(status, ColonyStatus::Influence) &&
            (!next || decision->Effect_RiseOwnColStatusTo < next->Effect_RiseOwnColStatusTo))
            next = decision;
    return next;
}

std::string TellOfDecision(const TRgnDecisionDef& decision, int region) {
    if (GameSim->PlayerFaction->IsDecisionTaken(region, decision.UID))
        return FormatLocal(GetLocalString("strGUICol_UnderWay"), {decision.Name});
    const DecisionCode code = CheckDecision(decision, region);
    if (code != DecisionCode::Valid) return DescribeDecisionCode(decision, region, code);
    const char* panel =
        decision.Kind == DecisionKind::Foreign ? "strDecisionsTitleForeign" : "strDecisionsTitleColonial";
    return FormatLocal(GetLocalString("strGUICol_Ready"), {decision.Name, GetLocalString(panel)});
}

std::string TellNextStep(const TColonialArea& area) {
    const TFaction& player = *GameSim->PlayerFaction;
    const TFaction* owner = area.GetOwner();
    if (owner && owner != &player && area.GetStatus() >= ColonyStatus::Protectorate) {
        const TRgnDecisionDef* contest = RgnDecisionDefs.FindByAttribute(ContestStake);
        return Concat(FormatLocal(GetLocalString("strGUICol_Taken"), {owner->GetName()}),
                      contest ? " " + TellOfDecision(*contest, area.CapitalUID) : "");
    }
    const TRgnDecisionDef* claim = FindNextClaim(area, player);
    if (!claim) return GetLocalString("strGUICol_Highest");
    const int needed = claim->AvgCPColonialArea;
    if (area.GetAverageCP(player, 1) < needed && !player.IsDecisionTaken(area.CapitalUID, claim->UID))
        return FormatLocal(GetLocalString("strGUICol_Next"), {claim->Name, needed});
    return TellOfDecision(*claim, area.CapitalUID);
}

struct TShare {
    const TFaction* Nation;
    int Points;
};

/// Our influence, and below it that of the others.
std::vector<TShare> ListShares(const TColonialArea& area) {
    const TFaction* player = GameSim->PlayerFaction;
    std::vector<TShare> shares;
    for (const TFaction* other : *GameSim->Factions)
        if (const int points = area.GetAverageCP(*other, 1); other != player && !other->IsTribal() && points > 0)
            shares.push_back({other, points});
    std::ranges::stable_sort(shares, std::greater(), &TShare::Points);
    shares.insert(shares.begin(), {player, area.GetAverageCP(*player, 1)});
    return shares;
}

/// One nation leads in a sphere of influence also where another has as much.
bool IsLeadShared(const TColonialArea& area, const TFaction& owner, const std::vector<TShare>& shares) {
    const int own = area.GetAverageCP(owner, 1);
    return area.GetStatus() == ColonyStatus::Influence &&
           std::ranges::any_of(shares, [&](const TShare& s) { return s.Nation != &owner && s.Points >= own; });
}

constexpr TMark (*Views[])(const TColonialArea&) = {MarkOwner,  MarkOurs,      MarkInterest,
                                                    MarkBurden, MarkContender, MarkRevolt};

using TMarks = std::map<const TColonialArea*, TMark>;

TMarks MarkAreas(int view) {
    TMarks marks;
    for (const TColonialArea* area : GameSim->Colonies->ColonialAreas) marks[area] = Views[view - 1](*area);
    return marks;
}

/// Whether a flag lies on that land, with what stands on both sides of it, and so far from the borders.
TClearGround::TTest IsOnLand(const TColonialArea& area, const TZekImage& map, int beside, int margin) {
    return [=, &area, &map](const TRect& flag) {
        const TRect whole{flag.Left - beside, flag.Top, flag.Right + beside, flag.Bottom};
        return DoCornersPass(whole, margin, [&](TPoint corner) {
            const TPoint onMap = PictureToMap(corner, map);
            const int region = RegionDefs.FindRegionAt(onMap.X, onMap.Y);
            return GameSim->Colonies->GetAreaOfRegion(region) == &area && RegionDefs.IsLandRegion(region);
        });
    };
}

/// Near the capital, where they hide no name. A flag stands beside its mark, and any other frame lies round it.
void PlaceMark(const TMark& mark, const TColonialArea& area, const TZekImage& map, TClearGround& ground,
               TZekImage& marker, TZekImage& frame) {
    constexpr std::string_view pictures[] = {"", "Col_CASquare.bmp", "Col_CACircle.png", "Col_CADown.png"};
    marker.SetImage(pictures[mark.Kind]);
    marker.Color = WithAlpha(mark.Color, mark.Opacity * 255 / 100);
    marker.SetHint(mark.Hint);

    constexpr int clearOfOutline = 7, justInside = 2;
    // A sign stands beside the flag of whom it warns of, and others below theirs.
    const int beside = mark.Flag.empty() ? 0 : marker.Width / 2;
    const TRegionDef& capital = *RegionDefs.Get(area.CapitalUID);
    const TPoint town = MapToPicture({capital.XC, capital.YC}, map);
    const std::string sign = FrameOf(mark, area);
    const TSize size = Display().ImageSize(sign).value_or(TSize{marker.Width, marker.Height});
    const TPoint wanted{town.X - size.Width / 2, town.Y - size.Height};
    const TPoint place = ground.Settle(
        sign, wanted, {IsOnLand(area, map, beside, clearOfOutline), IsOnLand(area, map, beside, justInside)});
    marker.Left = map.Left + place.X + (mark.Flag.empty() ? (size.Width - marker.Width) / 2 : -beside);
    marker.Top = map.Top + place.Y;

    frame.SetImage(sign);
    frame.Left = marker.Left + (mark.Flag.empty() ? (marker.Width - frame.Width) / 2 : marker.Width);
    frame.Top = marker.Top + (mark.Flag.empty() ? 0 : (marker.Height - frame.Height) / 2);
    frame.ImageUID = NoUID; // the hint is that of what it frames
}

} // namespace

void TGUIColonialWin::Init() {
    BindScrolling();
    SetText("lbTitle", GetLocalString("strGUICol_Title"));
    SetText("lbRemark", GetLocalString("strGUICol_Remark"));
    BindArrows("btnProdOptionLeft", "btnProdOptionRight", FirstOption);
    int view = 0;
    for (auto* button : FindFamily<TZekGraphicButton>("btn_Col_Stat")) {
        ++view;
        button->SetHint(GetLocalString(Concat("btn_Col_StatHint", view)));
        OnClick(*button, [this, view] {
            View = view;
            Update();
        });
    }
}

void TGUIColonialWin::Fill() {
    FillOptionRow(ColonialOption, {.Buttons = "img_Col_Option"});
    FillRanking();
    FillLand();
    FillNations();
    int view = 0;
    for (auto* button : FindFamily<TZekGraphicButton>("btn_Col_Stat")) button->Checked = ++view == View;
    FillMarkers();
}

/// The averages are those by which decisions and buildings are judged; the order gives the capital more weight.
void TGUIColonialWin::FillRanking() {
    const std::vector<TSOIRank> ranking = GameSim->Colonies->GetSOIRanking(*GameSim->PlayerFaction);
    const int rows = CountOf(FindFamily<TZekLabel>("lb_Col_AlertArea_Row"));
    FillRows(rows, CountOf(ranking), [&](int row, int entry) {
        const std::string place = Concat("_Row", row + 1);
        const TSOIRank* rank = entry < 0 ? nullptr : &ranking[entry];
        const TColonialArea* area = rank ? GameSim->Colonies->FindArea(rank->AreaUID) : nullptr;
        SetText("lb_Col_AlertArea" + place, area ? area->Name : "");
        if (auto* name = Find<TZekLabel>("lb_Col_AlertArea" + place))
            OnClick(*name, [this, uid = area ? area->UID : NoUID] { ChooseLand(uid); });
        SetText("lb_Col_Alert1" + place, area ? Concat(area->GetSOIWeight(*GameSim->PlayerFaction)) : "");
        SetText("lb_Col_Alert2" + place, area ? Concat(area->GetAverageCP(*GameSim->PlayerFaction, 1)) : "");
        ShowRival("btn_Col_Alert3" + place, "lb_Col_Alert4" + place, area, rank ? rank->First : TSOIRank::TRival{});
        ShowRival("btn_Col_Alert5" + place, "lb_Col_Alert6" + place, area, rank ? rank->Second : TSOIRank::TRival{});
    });
}

void TGUIColonialWin::ShowRival(const std::string& flag, const std::string& points, const TColonialArea* area,
                                const TSOIRank::TRival& rival) {
    const TFaction* nation = area ? GameSim->Factions->GetFactionByUID(rival.FactionUID) : nullptr;
    SetText(points, nation ? Concat(area->GetAverageCP(*nation, 1)) : area ? WriteCell(0) : "");
    auto* button = Find<TZekGraphicButton>(flag);
    if (!button) return;
    Clear(*button);
    if (auto* label = Find<TZekLabel>(points)) { // "nobody" stands in the middle below the head, as a flag with points
        constexpr int behindFlag = 35, middle = 26;
        label->Left = button->Left + (nation ? behindFlag : middle - label->Width / 2);
        label->Alignment = nation ? TAlignment::Left : TAlignment::Center;
    }
    if (!nation) return;
    button->SetAllImages(nation->GetMiniFlagImage());
    button->SetHint(nation->GetName());
}

void TGUIColonialWin::ChooseLand(int areaUID) {
    if (areaUID == NoUID) return;
    Chosen = areaUID;
    PlayTick();
    FillLand();
}

void TGUIColonialWin::BindLands(const TZekImage& map) {
    const auto& lands = GameSim->Colonies->ColonialAreas;
    while (CountOf(Shapes) < GameSim->Colonies->Count()) {
        Shapes.push_back(&Widgets.Add<TZekImage>(*Root, Concat("imgShape", Shapes.size())));
        Shapes.back()->LevelOffset = ShapeLevel;
        Shapes.back()->Color = MakeRGBA(255, 255, 255, 0);
    }
    for (int index = 0; index < CountOf(Shapes); ++index) {
        const TColonialArea* land = lands.TryGet(index);
        Shapes[index]->Hide();
        if (!land) continue;
        LayAreaOnMap(*Shapes[index], map, *land->Area, "");
        OnClick(*Shapes[index], [this, uid = land->UID] { ChooseLand(uid); });
    }
}

const TColonialArea* TGUIColonialWin::FindShownLand() const {
    const TColonialModule& colonies = *GameSim->Colonies;
    const TColonialArea* land = colonies.FindArea(Chosen);
    const std::vector<TSOIRank> ranking = colonies.GetSOIRanking(*GameSim->PlayerFaction);
    if (!land && !ranking.empty()) land = colonies.FindArea(ranking.front().AreaUID);
    return land ? land : colonies.ColonialAreas.TryGet(0);
}

/// Who has influence in the chosen land, and what we can make of it.
void TGUIColonialWin::FillLand() {
    const TColonialArea* land = FindShownLand();
    // Below the names and the flags.
    if (const auto* map = Find<TZekImage>("imgMap")) Ring.Show(*map, land ? land->Area : nullptr, ShapeLevel + 1);
    const TFaction* owner = land ? land->GetOwner() : nullptr;
    SetText("lbLand", land ? land->Name : "");
    const std::vector<TShare> shares = land ? ListShares(*land) : std::vector<TShare>();
    SetText("lbLandStatus", !land ? ""
                            : !owner
                                ? ColonialTypeLabel(land->GetStatus())
                                : FormatLocal(GetLocalString(IsLeadShared(*land, *owner, shares) ? "strGUICol_Contested"
                                                                                                 : "strGUICol_Status"),
                                              {owner->GetShortName(), ColonialTypeLabel(land->GetStatus())}));
    SetText("lbLandNext", land ? TellNextStep(*land) : "");

    int line = 0;
    for (auto* bar : FindFamily<TZekImage>("imgShareBar")) {
        const TShare* share = line < CountOf(shares) ? &shares[line] : nullptr;
        const std::string place = std::to_string(++line);
        SetImage("imgShare" + place, share ? share->Nation->GetMiniFlagImage() : "blank");
        SetText("lbShareName" + place, share ? share->Nation->GetShortName() : "");
        SetText("lbShare" + place, share ? WriteFigure(share->Points) : "");
        constexpr int width = 120, height = 12, allPoints = 100;
        bar->Marks.clear();
        if (share) bar->Marks = PaintShares({width, height}, allPoints, {{share->Points, share->Nation->GetColor1()}});
    }
}

/// Whose colours are on the map.
void TGUIColonialWin::FillNations() const {
    std::vector<const TFaction*> nations;
    for (const TFaction* nation : *GameSim->Factions)
        if (!nation->IsRebelOrNeutral() && nation->OwnsAnyRegion()) nations.push_back(nation);
    const auto labels = FindFamily<TZekLabel>("lbNation");
    const auto* lastView = Find<TZekGraphicButton>("btn_Col_Stat6");
    constexpr int behindFlag = 6, gap = 20;
    int right = lastView ? lastView->Left + lastView->Width : 0;
    for (int place = CountOf(labels) - 1; place >= 0; --place) { // from the right, as wide as their names
        const TFaction* nation = place < CountOf(nations) ? nations[place] : nullptr;
        TZekLabel& label = *labels[place];
        label.SetCaption(nation ? nation->GetShortName() : "");
        auto* flag = Find<TZekImage>(Concat("imgNation", place + 1));
        if (!flag) continue;
        flag->SetImage(nation ? nation->GetMiniFlagImage() : "blank");
        if (!nation) continue;
        label.Left = right - TextWidthByFont(label.GetCaption(), label.FontID);
        flag->Left = label.Left - behindFlag - flag->Width;
        right = flag->Left - gap;
    }
}

/// They stand on the capitals, above the names of the lands.
void TGUIColonialWin::FillMarkers() {
    const auto* map = Find<TZekImage>("imgMap");
    if (!map) return;
    const TMarks marks = MarkAreas(View);
    HeldLand.Show(*map);
    BindLands(*map);
    const auto add = [&](std::string_view family, int level) {
        auto& image = Widgets.Add<TZekImage>(*Root, Concat(family, Markers.size()));
        image.LevelOffset = level;
        return &image;
    };
    LetMouseThrough(*Root, {".imgNames"});
    while (CountOf(Markers) < GameSim->Colonies->Count())
        Markers.push_back({add("imgMarker", ShapeLevel + 1), add("imgFrame", ShapeLevel + 2)});
    const auto* names = Find<TZekImage>("imgNames");
    TClearGround ground(names ? names->GetImage() : "", {map->Width, map->Height});
    int shown = 0;
    for (int index = 0; index < CountOf(Markers); ++index) {
        auto& [marker, frame] = Markers[index];
        const TColonialArea* area = GameSim->Colonies->ColonialAreas.TryGet(index);
        const TMark mark = area ? marks.at(area) : TMark{};
        marker->Show(mark.Kind != TMark::Nothing);
        frame->Show(marker->Visible);
        if (mark.Kind == TMark::Nothing) continue;
        ++shown;
        PlaceMark(mark, *area, *map, ground, *marker, *frame);
        OnClick(*marker, [this, uid = area->UID] { ChooseLand(uid); });
    }
    const bool hasSign =
        std::ranges::any_of(marks, [](const auto& mark) { return mark.second.Kind == TMark::Warning; });
    SetText("lbView", Concat(GetLocalString(Concat(hasSign ? "strGUICol_Sign" : "btn_Col_StatHint", View)),
                             shown == 0 ? ": " + GetLocalString("strGUICol_NoneNow") : ""));
}
