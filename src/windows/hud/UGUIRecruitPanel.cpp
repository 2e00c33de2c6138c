// Listing the units that can be raised, and ordering them.
#include "windows/hud/UGUIRecruitPanel.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/game/UGameFolders.h"
#include "commands/nation/URegionOrders.h"
#include "drawing/UPalette.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UMarkup.h"
#include "presentation/parts/UForcePictures.h"
#include "presentation/parts/UUnitPlates.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// What the form keeps: 1 when the second menu lists nations instead of theaters, and when the first one has planes
/// instead of garrisons.
enum Storage { ByNationStored = 10, WithPlanesStored = 12 };
constexpr int MostRallyPoints = 6;

int FirstRecruitRegion(const TUnitDef& def, int gathersIn) {
    const TDoubleList regions = GameSim->PlayerFaction->CalcListRecruitRegions(def.UID, gathersIn, LandTransport::Yes);
    return regions.IsEmpty() ? NoUID : regions.KeyAt(0);
}

/// Planes have nowhere to go before there is an airfield, and islanders no way to another island.
std::string TellWhyNowhere(const TUnitDef& def, int gathersIn) {
    const TFaction& player = *GameSim->PlayerFaction;
    const auto isAnywhere = [&](int answer) {
        return AnyWhere(*player.Regions,
                        [&](const TRegion* view) { return player.CanRecruitUnitIn(view->UID, def.UID) == answer; });
    };
    if (isAnywhere(RecruitRefusal::None))
        return FormatLocal(GetLocalString("strGUI_RP_NoWayThere"), {RegionDefs.Get(gathersIn)->Name});
    return GetLocalString(isAnywhere(RecruitRefusal::MissingStructure) ? "strUnitSpecificStrc"
                                                                       : "strGUI_RP_NowhereToRaise");
}

void CentreOnRegion(int region) {
    const TRegionDef& def = *RegionDefs.Get(region);
    Display().CentreMap(def.XC, def.YC);
}

/// Where it can be raised, or else where its people live.
void CentreOnHome(const TUnitDef& def) {
    const int uid = def.Area != NoUID ? def.Area : def.AltArea;
    const TArea* area = uid == NoUID ? nullptr : Areas.GetByUID(uid);
    if (!area || area->GetCount() == 0) return;
    const auto fits = [&](int region) {
        return GameSim->PlayerFaction->CanRecruitUnitIn(region, def.UID) == RecruitRefusal::None;
    };
    const auto found = std::ranges::find_if(*area, fits);
    CentreOnRegion(found == area->end() ? area->front() : *found);
}

std::string TellLimit(const TUnitDef& def) {
    const TFaction& player = *GameSim->PlayerFaction;
    const int own = player.GetUnitDefCounts(def.UID);
    const int above = own - player.GetForcePoolAvailable(def.UID, IgnorePeace::Yes); // gifts, or a less warlike ruler
    return FormatLocal(GetLocalString(above > 0 ? "strGUI_RP_AboveLimit" : "strGUI_RP_NoneLeft"),
                       {def.Name, own, above});
}

} // namespace

TGUIRecruitPanel::TGUIRecruitPanel()
    : TCardPanel("GUIRecruitPanel", "Unit",
                 {"btnNato", "lbUnit_FP", "imgUnitback_FP", "lbUnit_Combat", "imgUnitback_Combat"}) {
    ByNation = Root->GetStorageInt(ByNationStored) == 1;
}

/// Its filters are kept from turn to turn, the place where troops gather until the turn ends.
void TGUIRecruitPanel::ForgetOldChoices() {
    const int turn = GameSim->CurrentTurn;
    const std::string game = GetGameInPlay();
    const bool isSameGame = std::exchange(Game, game) == game;
    if (std::exchange(Turn, turn) != turn || !isSameGame) GathersIn = NoUID;
    if (isSameGame) return;
    Kind = 0;
    Origin.clear();
    LastClicked = NoUID;
}

void TGUIRecruitPanel::Init() {
    ForgetOldChoices();
    TCardPanel::Init();
    HasNoneLeft = false;
    BindFilters();
    SetHint("btnOrderUnit", "$strGUI_RP_GatherUnits");
    OnClick("btnOrderUnit", [this] { OrderSelected(); });
    // Only then: the search takes time, and any order can fill the place that was found before.
    if (auto* button = Find("btnOrderUnit")) button->OnEnter = MakeEvent([this] { UpdateOrderHint(); });
    for (int index = 0; auto* button = Find<TZekGraphicButton>(Concat("btnRally", index + 1), Missing::Ignore); ++index)
        OnClick(*button, [this, index] { ChooseRallyPoint(index); });
}

void TGUIRecruitPanel::Fill() {
    const TFaction* player = GameSim->PlayerFaction;
    if (!player) return;
    std::vector<TRecruit> recruits = ListRecruits(*player);
    FillFilterMenus(recruits);
    // The button must not raise its neighbour once the last of a kind has been ordered.
    const TUnitDef*& selected = Screen.Selection.Recruit;
    if (selected) HasNoneLeft = std::ranges::find(recruits, selected, &TRecruit::Def) == recruits.end();
    AddKindsAtTheirLimit(recruits, *player);
    std::erase_if(recruits, [&](const TRecruit& recruit) { return !Passes(*recruit.Def); });
    SetTitle("lbPanelTitle", GetLocalString(Kind == 0 ? "strGUI_RP_Title" : GetTroopFilter(Kind).Hint),
             int(std::ranges::count_if(recruits, [](const TRecruit& recruit) { return recruit.Left > 0; })));
    AllowArrows(CountOf(recruits)); // also of those at their limit

    const auto found = std::ranges::find(recruits, selected, &TRecruit::Def);
    const int entry = KeepInView(found == recruits.end() ? 0 : int(found - recruits.begin()), CountOf(recruits));
    selected = entry < 0 || HasNoneLeft || recruits[entry].Left == 0 ? nullptr : recruits[entry].Def;
    FillRows(VisibleCards, CountOf(recruits), [&](int place, int entry) {
        ClearCard(place);
        if (entry >= 0) FillCard(place, recruits[entry]);
    });
    FillRallyPoints();
    NameFilters();
    ShowRallyPlaces();
    Display().RefreshWindow("TGUIInspector");
}

void TGUIRecruitPanel::FillCard(int place, const TRecruit& recruit) {
    const TUnitDef& def = *recruit.Def;
    const TFaction& player = *GameSim->PlayerFaction;
    const TCosts cost = player.GetUnitDefCost(def.UID);
    const bool isAffordable = player.HasResourcesFor(cost);
    ShowCard(place,
             {.Picture = GetPlatePicture(def),
              .Plate = std::string(GetOfferPlate(isAffordable)),
              .Name = def.ShortName,
              .Note = recruit.Left > 0 ? Concat(cost.Money, " ", strMoneys) : GetLocalString("strGUI_RP_AtLimit"),
              .Back = GetPlateColor(def, player),
              .IsSelected = &def == Screen.Selection.Recruit,
              .IsSpent = recruit.Left == 0},
             [this, uid = def.UID] { ClickUnit(uid); });
    SetLateHint(place, [&def] { return DescribeRecruit(def, *GameSim->PlayerFaction); });
    if (recruit.Left > 0) BindToThing(place, def.UID, EltType::UnitDef);
    if (!inoRallyPoints && recruit.Left > 0)
        OnHover(place, [this, uid = def.UID] {
            Screen.Selection.Recruit = UnitDefs.Get(uid);
            Update();
        });
    if (TZekGraphicButton* sign = Button("btnNato", place)) {
        sign->SetAllImages(GetNATOImage(def));
        OnClick(*sign, [this, uid = def.UID] { ClickUnit(uid); });
    }
    const auto show = [&](std::string_view kind, std::string_view picture, std::string_view name,
                          const std::string& value) {
        SetText(Concat("lbUnit_", kind, place), value);
        auto* back = Find<TZekImage>(Concat("imgUnitback_", kind, place), Missing::Ignore);
        if (!back) return;
        back->SetImage(picture);
        back->SetHint(Concat(GetLocalString(name), " @", value));
        // A picture answers when it is pressed, and no card may move the map as the player begins to drag it.
        if (recruit.Left == 0) OnClick(*back, [this, uid = def.UID] { ClickUnit(uid); });
    };
    show("FP", "unit_back_fp.png", "strRecAvailable",
         recruit.Left == UnlimitedForcePool ? "--" : std::to_string(recruit.Left));
    show("Combat", "unit_back_combat.png", "strMilProdPower", std::to_string(def.GetPowerValue()));
}

void TGUIRecruitPanel::ClickUnit(int unitDefUID) {
    const TUnitDef& def = *UnitDefs.Get(unitDefUID);
    PlaySoftTick();
    Screen.Selection.Recruit = &def;
    if (std::exchange(LastClicked, def.UID) == def.UID) CentreOnHome(def);
    Update();
    if (HasNoneLeft) SetStatusMessage(TellLimit(def));
}

// --- Filters

const TTroopFilter& TGUIRecruitPanel::GetTroopFilter(int kind) const {
    constexpr int garrisons = 4;
    return kind == garrisons && Root->GetStorageInt(WithPlanesStored) == 1 ? PlaneFilter : TroopFilters[kind];
}

void TGUIRecruitPanel::BindFilters() {
    BindMenu("btnFilterMenu", "btnFilter");
    BindMenu("btnSecFilterMenu", "btnSecFilter");
    ForEach<TZekGraphicButton>("btnFilter", [&](TZekGraphicButton& button, int kind) {
        if (!IsIndexOf(kind, TroopFilters)) return;
        SetLooks(button, GetTroopFilter(kind).Picture);
        button.SetHint(GetTroopFilter(kind).Hint);
        OnClick(button, [this, kind] {
            PlaySoftTick();
            ShowMenu("btnFilter", false);
            Kind = kind;
            Update();
        });
    });
}

void TGUIRecruitPanel::FillFilterMenus(const std::vector<TRecruit>& recruits) {
    std::vector<std::string> origins = {""};
    for (const TRecruit& recruit : recruits)
        for (const std::string& origin : GetOrigins(*recruit.Def))
            if (!Contains(origins, origin)) origins.push_back(origin);
    const auto pictureOf = [&](const std::string& origin) {
        return origin.empty() ? "btnnatflt_all" : ByNation ? "Filter_" + origin : origin;
    };
    ForEach<TZekGraphicButton>("btnSecFilter", [&](TZekGraphicButton& button, int index) {
        const bool isOpen = Button("btnSecFilter", 0)->Visible;
        button.Show(isOpen && IsIndexOf(index, origins));
        if (!IsIndexOf(index, origins)) return;
        SetLooks(button, pictureOf(origins[index]));
        button.SetHint(DescribeOrigin(origins[index]));
        OnClick(button, [this, origin = origins[index]] {
            PlaySoftTick();
            ShowMenu("btnSecFilter", false);
            Origin = origin;
            Update();
        });
    });
    SetMenuLooks("btnSecFilterMenu", "btnSecFilter", pictureOf(Origin), !Origin.empty(), DescribeOrigin(Origin));
    SetMenuLooks("btnFilterMenu", "btnFilter", GetTroopFilter(Kind).Picture, Kind != 0, GetTroopFilter(Kind).Hint);
}

/// A word beside each menu for what it shows. Without room for all, and for where the unit gathers, "Show:" gives way,
/// or else those words.
void TGUIRecruitPanel::NameFilters() const {
    constexpr int gap = 6, besideName = 12;
    const auto name = [&](std::string_view label, const std::string& text) {
        auto* word = Find<TZekLabel>(label, Missing::Ignore);
        if (!word) return;
        word->SetCaption(text);
        word->Width = word->DesignWidth = TextWidthByFont(text, word->FontID) + 1;
    };
    name("lbKind", GetLocalString(GetTroopFilter(Kind).Hint));
    name("lbOrigin", DescribeOrigin(Origin));
    name("lbGathers", GetLocalString("strGUI_RP_Gathers"));
    for (const auto& [button, word] : {std::pair{"btnFilterMenu", "lbKind"}, {"btnSecFilterMenu", "lbOrigin"}})
        if (auto* menu = Find<TZekGraphicButton>(button, Missing::Ignore))
            menu->Word = Find<TZekLabel>(word, Missing::Ignore);
    const auto* first = Find("lbShow", Missing::Ignore);
    if (!first) return;
    int longestName = 0;
    if (const auto* chosen = Find<TZekLabel>("lbRally", Missing::Ignore))
        for (const int region : RallyRegions)
            longestName = std::max(longestName, TextWidthByFont(RegionDefs.Get(region)->Name, chosen->FontID));
    const auto lineUp = [&](std::initializer_list<std::string_view> parts) {
        for (std::string_view word : {"lbShow", "lbKind", "lbOrigin"})
            if (auto* label = Find(word, Missing::Ignore)) label->Show(Contains(parts, word));
        int left = first->Left;
        for (std::string_view part : parts)
            if (auto* widget = Find(part, Missing::Ignore)) {
                if (part == "lbGathers") left += gap;
                widget->Left = left;
                left += widget->Width + gap;
            }
        return left + longestName + besideName + GetRallyStep() * CountOf(RallyRegions) <= GetEndOfRallies();
    };
    if (lineUp({"lbShow", "btnFilterMenu", "lbKind", "btnSecFilterMenu", "lbOrigin", "lbGathers"})) return;
    if (lineUp({"btnFilterMenu", "lbKind", "btnSecFilterMenu", "lbOrigin", "lbGathers"})) return;
    lineUp({"lbShow", "btnFilterMenu", "btnSecFilterMenu", "lbGathers"});
}

std::vector<std::string> TGUIRecruitPanel::GetOrigins(const TUnitDef& def) const {
    if (ByNation) return {def.NationTag};
    std::vector<std::string> theaters;
    for (const int uid : {def.Area, def.AltArea}) {
        const TArea* area = uid == NoUID ? nullptr : Areas.GetByUID(uid);
        const TArea* theater = area && area->GetCount() > 0 ? Areas.GetGrandAreaOfRegion(area->front()) : nullptr;
        if (theater) theaters.push_back(std::to_string(theater->UID));
    }
    return theaters;
}

std::string TGUIRecruitPanel::DescribeOrigin(const std::string& origin) const {
    if (origin.empty()) return GetLocalString(ByNation ? "strGUI_RP_ShowAllNations" : "strGUI_RP_ShowAllTheaters");
    if (!ByNation) return Areas.GetByUID(StrToIntDef(origin, 0))->Name;
    const TFactionDef* nation = FactionDefs.GetByTag(origin);
    return nation ? nation->Name : origin;
}

/// A unit that belongs to no theater can serve in all.
bool TGUIRecruitPanel::Passes(const TUnitDef& def) const {
    if (!GetTroopFilter(Kind).Passes(def)) return false;
    const std::vector<std::string> origins = GetOrigins(def);
    return Origin.empty() || origins.empty() || Contains(origins, Origin);
}

// --- Where new units gather

void TGUIRecruitPanel::FillRallyPoints() {
    RallyRegions = inoRallyPoints ? GameSim->PlayerFaction->ListDeploymentRegions(MostRallyPoints) : std::vector<int>();
    if (!Contains(RallyRegions, GathersIn)) GathersIn = RallyRegions.empty() ? NoUID : RallyRegions.front();
    for (int index = 0; auto* button = Find<TZekGraphicButton>(Concat("btnRally", index + 1), Missing::Ignore);
         ++index) {
        button->Show(IsIndexOf(index, RallyRegions));
        button->Checked = IsChosenRally(index);
        button->SetCaption(std::to_string(index + 1));
        button->Word = nullptr;
        button->SetCaptionColor(button->Checked ? InkColor : PanelTextColor);
        if (button->Visible)
            button->SetHint(
                FormatLocal(GetLocalString("strGUI_RP_RallyPointDef"), {RegionDefs.Get(RallyRegions[index])->Name}));
    }
    for (std::string_view part : {"btnOrderUnit", "lbGathers"}) SetVisible(part, !RallyRegions.empty());
}

bool TGUIRecruitPanel::IsChosenRally(int index) const {
    return IsIndexOf(index, RallyRegions) && RallyRegions[index] == GathersIn;
}

int TGUIRecruitPanel::GetRallyStep() const {
    constexpr int gap = 4;
    const TZekGraphicButton* first = Button("btnRally", 1);
    return first ? first->Width + gap : 0;
}

/// The button that raises the unit stands at the right end.
int TGUIRecruitPanel::GetEndOfRallies() const {
    constexpr int edge = 16, gap = 10;
    Root->FitPicture();
    const TZekDxComponent* button = Find("btnOrderUnit", Missing::Ignore);
    return Root->Width - edge - (button ? button->Width + gap : 0);
}

/// Each number with the name of its place behind it. Where there is no room for that, only the chosen one has it.
void TGUIRecruitPanel::ShowRallyPlaces() const {
    constexpr int gap = 4, nameGap = 8;
    auto* chosen = Find<TZekLabel>("lbRally", Missing::Ignore);
    const TZekDxComponent* heading = Find("lbGathers", Missing::Ignore);
    if (!chosen || !heading) return;
    chosen->Hide();
    if (GathersIn == NoUID) return chosen->SetCaption("");
    const auto nameOf = [&](int place) -> const std::string& { return RegionDefs.Get(RallyRegions[place])->Name; };
    const auto widthOf = [&](int place) { return TextWidthByFont(nameOf(place), chosen->FontID) + gap; };
    int left = heading->Left + heading->Width + gap;
    const int room = GetEndOfRallies() - left - GetRallyStep() * CountOf(RallyRegions);
    int names = 0;
    for (int place = 0; place < CountOf(RallyRegions); ++place) names += widthOf(place) + nameGap;
    const bool hasRoom = names <= room;

    chosen->SetCaption(FitTextToWidth(RegionDefs.Get(GathersIn)->Name, chosen->FontID, std::max(room - nameGap, 0)));
    for (int place = 0; TZekGraphicButton* number = Button("btnRally", place + 1); ++place) {
        number->Left = left;
        left += GetRallyStep();
        auto* name = Find<TZekLabel>(Concat("lbRally", place + 1), Missing::Ignore);
        if (name) name->Show(hasRoom && IsIndexOf(place, RallyRegions));
        if (!hasRoom && IsChosenRally(place)) {
            name = chosen;
            name->Show();
        } else if (name && name->Visible) {
            name->SetCaption(nameOf(place));
        } else {
            continue;
        }
        number->Word = name;
        name->FontColor = IsChosenRally(place) ? GiltColor : PanelTextColor;
        name->Left = left;
        name->Width = name->DesignWidth = TextWidthByFont(name->GetCaption(), name->FontID) + gap;
        left += name->Width + nameGap;
    }
}

std::vector<int> TGUIRecruitPanel::ListUnnamedPlaces() const {
    const TZekDxComponent* chosenAlone = Find("lbRally", Missing::Ignore);
    return chosenAlone && chosenAlone->Visible ? RallyRegions : std::vector<int>();
}

void TGUIRecruitPanel::ChooseRallyPoint(int index) {
    if (!IsIndexOf(index, RallyRegions)) return;
    const TBusyCursor cursor(curSupply);
    GathersIn = RallyRegions[index];
    SetStatusMessage(FormatLocal(GetLocalString("strGUI_RP_RallyPointChange"), {RegionDefs.Get(GathersIn)->Name}));
    CentreOnRegion(GathersIn);
    Update();
}

/// Tells where the chosen unit will be raised.
void TGUIRecruitPanel::UpdateOrderHint() const {
    const TUnitDef* def = Screen.Selection.Recruit;
    if (!def || GathersIn == NoUID) return SetHint("btnOrderUnit", "$strGUI_RP_GatherUnits");
    const int region = FirstRecruitRegion(*def, GathersIn);
    if (region == NoUID) return SetHint("btnOrderUnit", TellWhyNowhere(*def, GathersIn));
    const std::string place = RegionDefs.Get(region)->Name;
    SetHint("btnOrderUnit", region == GathersIn
                                ? FormatLocal(GetLocalString("strGUI_RP_NotifyUnitChangeSame"), {def->Name, place})
                                : FormatLocal(GetLocalString("strGUI_RP_NotifyUnitChange"),
                                              {def->Name, place, RegionDefs.Get(GathersIn)->Name}));
}

void TGUIRecruitPanel::OrderSelected() {
    const TUnitDef* def = Screen.Selection.Recruit;
    if (GathersIn == NoUID) return;
    if (!def) return SetStatusMessage(GetLocalString("strGUI_RP_ChooseUnit"));
    const TBusyCursor cursor(curSupply);
    const int region = FirstRecruitRegion(*def, GathersIn);
    if (region == NoUID) return SetStatusMessage(TellWhyNowhere(*def, GathersIn));
    OrderUnit(def->UID, region, GathersIn);
    UpdateOrderHint(); // the next one may have to be raised elsewhere
    CentreOnRegion(region);
}
