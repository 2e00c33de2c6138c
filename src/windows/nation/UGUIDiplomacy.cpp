// The two nations that face each other, and the filtered list of all nations.
#include "windows/nation/UGUIDiplomacy.h"

#include "commands/UClickSounds.h"
#include "commands/UScreen.h"
#include "commands/game/UGameFolders.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UEnvoys.h"
#include "factions/diplomacy/UTribes.h"
#include "factions/politics/URuler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "rules/UFactionDef.h"
#include "rules/UMerchandise.h"
#include "rules/URulerDef.h"
#include "settings/UInterfaceSettings.h"
#include "windows/nation/UNationWidgets.h"
#include "world/views/URegion.h"

namespace {

bool IsOfKind(const TFaction& nation, int kind) {
    return nation.GetKind() == kind;
}

bool LivesIn(const TFaction& nation, int part) {
    return nation.GetDef().AreaUIFilter == part;
}

/// Of each group one can be chosen.
struct TNationFilter {
    std::string_view Button;
    int Group;
    bool (*Passes)(const TFaction& nation, const TFaction& viewer);
};

constexpr TNationFilter NationFilters[] = {
    {"btnFilterMajorO", 0, [](auto& nation, auto&) { return IsOfKind(nation, FactionKind::Major); }},
    {"btnFilterMinorO", 0, [](auto& nation, auto&) { return IsOfKind(nation, FactionKind::Minor); }},
    {"btnFilterUnorga", 0,
     [](auto& nation, auto&) { return IsOfKind(nation, FactionKind::Unstable) || !nation.OwnsAnyRegion(); }},
    {"btnFilterTribal", 0, [](auto& nation, auto&) { return nation.IsTribal(); }},
    {"btnFilterGoodRel", 1,
     [](auto& nation, auto& viewer) { return viewer.GetRelationship(nation) >= Relationship::Allied; }},
    {"btnFilterNeutRel", 1, [](auto& nation, auto& viewer) { return viewer.IsNeutralTo(nation); }},
    {"btnFilterBadRel", 1,
     [](auto& nation, auto& viewer) { return viewer.GetRelationship(nation) <= Relationship::Hostile; }},
    {"btnFilterAmericas", 2, [](auto& nation, auto&) { return LivesIn(nation, UIFilterAmerica); }},
    {"btnFilterEurope", 2, [](auto& nation, auto&) { return LivesIn(nation, UIFilterEurope); }},
    {"btnFilterAfrica", 2, [](auto& nation, auto&) { return LivesIn(nation, UIFilterAfrica); }},
    {"btnFilterAsia", 2, [](auto& nation, auto&) { return LivesIn(nation, UIFilterAsia); }},
    {"btnFilterIndiaOceania", 2, [](auto& nation, auto&) { return LivesIn(nation, UIFilterIndiaOceania); }},
    {"btnFilterOurTreaties", 3, [](auto& nation, auto& viewer) { return nation.CountNonWarObjectsWith(viewer) > 0; }},
    {"btnFilterAllWars", 4, [](auto& nation, auto&) { return !nation.IsTribal() && nation.IsAtWar(); }},
};

/// The stronger the feeling, the deeper its colour.
std::string GetOpinionPicture(int opinion) {
    constexpr int steps[] = {80, 60, 40, 30, 20, 10};
    for (const int step : steps)
        if (std::abs(opinion) >= step) return Concat(opinion < 0 ? "Opinion_R" : "Opinion_", step, ".png");
    return "blank";
}

/// Until its land is a protectorate, our troops can end it.
std::string DescribePeaceWithTribe(const TFaction& tribe) {
    const TRegion* capital = tribe.GetCapitalRegion();
    if (!capital || IsSubdued(tribe)) return GetLocalString("strGUIDIP_AtPeace");
    return FormatLocal(GetLocalString("strGUIDIP_AtPeaceWithTribe"), {capital->GetName()});
}

/// Without a cause no war can be declared, but tribes can be fought without. That of one side serves the other too.
std::string DescribePeace(const TFaction& nation) {
    const TFaction& player = *GameSim->PlayerFaction;
    if (player.IsDeclaringWarOn(&nation))
        return FormatLocal(GetLocalString("strGUIDIP_WarIsDeclared"), {DiplomacyDefs.GetByAttribute("*DOW*")->Name});
    if (nation.IsTribal()) return DescribePeaceWithTribe(nation);
    const TDiploObjects treaties = GameSim->DiploObjects->FetchDiploObjectsBiDirWithAttrib(player, nation, "*PeaceIE*");
    if (!treaties.empty())
        return FormatLocal(GetLocalString("strGUIDIP_BoundByPeace"),
                           {TurnDateLabel(treaties.front()->EndTurn, WithComma::No)});
    const bool isOurs = GameSim->DiploObjects->Holds(player.UID, nation.UID, DiploTrait::CB);
    return GetLocalString(!player.HasCBAgainst(nation)      ? "strGUIDIP_NoCause"
                          : player.IsMilitaryAllyOf(nation) ? "strGUIDIP_AlliedWithCause"
                          : isOurs                          ? "strGUIDIP_HasCause"
                                                            : "strGUIDIP_TheirCause");
}

/// Tribes declare no wars, and sign no peace: they fight whom they dislike.
std::string DescribeWar(const TFaction& nation) {
    const TFaction& player = *GameSim->PlayerFaction;
    if (!player.IsAtWarWith(nation)) return DescribePeace(nation);
    if (!player.GetWarObject(nation)) return GetLocalString("strGUIDIP_Disliked");
    const bool canOfferPeace =
        std::ranges::any_of(player.GetAvailableDiploObjects(nation, DiploKind::Proposal),
                            [](const TDiplomacyDef* option) { return option->Has(DiploTrait::Peace); });
    return GetLocalString(canOfferPeace ? "strGUIDIP_AtWar" : "strGUIDIP_AtWarAndTalking");
}

/// The index of one that waits for the player's answer, or -1.
int FindRequestFrom(int factionUID, int optionUID) {
    const TDiploObjectList& incoming = *GameSim->PlayerFaction->Diplomacy.Incoming;
    const auto found = std::ranges::find_if(incoming, [=](const TDiploObject* request) {
        return request->IsFrom(factionUID, optionUID) && request->State == DiploState::AwaitingAnswer;
    });
    return found == incoming.end() ? -1 : int(found - incoming.begin());
}

} // namespace

TGUIDiplomacy::TGUIDiplomacy() : TLedgerPage("GUIDiplomacy") {
    Filters.fill(-1);
}

void TGUIDiplomacy::Reset() {
    TLedgerPage::Reset();
    ViewerUID = NoUID;
    Option = nullptr;
}

/// It opens on the nation that was dealt with last, and in a new turn on what awaits an answer or is in effect.
void TGUIDiplomacy::StartTurn() {
    const std::string game = GetGameInPlay();
    if (std::exchange(Game, game) != game) TargetUID = NoUID;
    if (std::exchange(Turn, GameSim->CurrentTurn) == GameSim->CurrentTurn) return;
    const bool isAsked = std::ranges::any_of(*GameSim->PlayerFaction->Diplomacy.Incoming, [](const auto* request) {
        return request->State == DiploState::AwaitingAnswer;
    });
    TreatyKind = isAsked ? Treaties::ToReply : Treaties::InEffect;
}

/// The wheel of the window is that of the list of nations, but over the treaties it moves these.
void TGUIDiplomacy::OnFrame() {
    int& wheel = RenderInfos.WheelDelta;
    if (wheel == 0) return;
    const std::vector<TZekGraphicButton*> rows = FindFamily<TZekGraphicButton>("btnTreaty");
    if (std::ranges::any_of(rows, [](const auto* row) { return row->Visible && row->MouseOver; }))
        ScrollTreaties(std::exchange(wheel, 0) > 0 ? -1 : 1);
}

void TGUIDiplomacy::Init() {
    StartTurn();
    BindScrolling();
    BindFilters();
    LetMouseThrough(*Root, {".imgTreaty", ".imgListFlag"});
    SetText("lbTitle", GetLocalString("strGUIDip_Title"));
    ViewerUID = GameSim->PlayerFaction->UID;
    TreatyOffset = 0;
    TreatyRows = CountFamily("btnTreaty");
    for (const std::string_view flag : {"btnViewerFlag", "btnTargetFlag"}) OnClick(flag, [this] { SwapSides(); });
    constexpr std::pair<std::string_view, Treaties> tabs[] = {{"btViewTreatyInEffect", Treaties::InEffect},
                                                              {"btTreatyAvailable", Treaties::Available},
                                                              {"btTreatyToReply", Treaties::ToReply},
                                                              {"btTreatySent", Treaties::Sent}};
    for (const auto& [tab, kind] : tabs) OnClick(tab, [this, kind = kind] { ShowTreaties(kind); });
    OnClick("btnListDINext", [this] { ScrollTreaties(TreatyRows - 1); });
    OnClick("btnListDIPrev", [this] { ScrollTreaties(1 - TreatyRows); });
    OnClick("btReplyAcceptTreaty", [this] { Answer(DiploState::Yes); });
    OnClick("btReplyRejectTreaty", [this] { Answer(DiploState::No); });
    BindEditor();
    HideEditor();
}

void TGUIDiplomacy::Fill() {
    int& wanted = Screen.Selection.DiplomacyTarget;
    if (wanted != NoUID) {
        Face(std::exchange(wanted, NoUID));
        PrepareAnswer(FindRequestFrom(TargetUID, std::exchange(Screen.Selection.DiplomacyOption, NoUID)));
        if (AnsweredIndex >= 0) TreatyKind = Treaties::ToReply;
    }
    const std::vector<TFaction*> nations = ListNations();
    if (!GetTarget() && !nations.empty()) {
        const auto enemy =
            std::ranges::find_if(nations, [&](const TFaction* nation) { return nation->IsAtWarWith(*GetViewer()); });
        TargetUID = (enemy == nations.end() ? nations.front() : *enemy)->UID;
    }
    if (TargetUID == ViewerUID) TargetUID = NoUID;

    const int free = CountFreeDiplomats(*GameSim->PlayerFaction);
    SetText("lbDiplomats",
            FormatLocal(GetLocalString("strGUIDIP_Diplomats"), {free, GameSim->PlayerFaction->GetDiplomatsGain(free)}));
    FillSide("View", "btnViewerFlag", "lbViewFactionName", GetViewer());
    FillSide("Other", "btnTargetFlag", "lbTargetFactionName", GetTarget());
    SetText("lbListHead", GetLocalString(List == Listed::Nations ? "strGUIDIP_HeadNation" : "strGUIDIP_HeadTerm"));
    SetText("lbListHeadValue", List == Listed::Nations ? "" : GetLocalString("strGUIDIP_HeadPrice"));
    // What belongs to the list of nations means nothing beside regions and prices.
    SetVisible("lbPickNote", List != Listed::Nations);
    for (const std::string_view name : {"imgSignWar", "lbSignWar", "imgSignAlliance", "lbSignAlliance", "imgSignTrade",
                                        "lbSignTrade", "lbSignColors"})
        SetVisible(name, List == Listed::Nations);
    ShowFilters();
    List == Listed::Nations ? FillNations() : FillTermList();
    FillTreaties();
    FillEditor();
    SetText("lbNation", "");
    if (const TFaction* target = GetTarget(); target && IsAtRest()) {
        SetText("lbProposal", target->GetName());
        // The war score stands beside it.
        SetText(HasWarWithTarget() ? "lbTerms" : "lbNation",
                Concat(IsOwnView() ? DescribeWar(*target) + "\xA7\xA7" : "", target->GetDef().Text));
        FillNote("");
    }
}

/// Its treaties are others, so their list begins at the top.
void TGUIDiplomacy::Face(int nationUID) {
    TargetUID = nationUID;
    TreatyOffset = 0;
    HideEditor();
}

TFaction* TGUIDiplomacy::GetViewer() const {
    TFaction* viewer = ViewerUID == NoUID ? nullptr : GameSim->Factions->GetFactionByUID(ViewerUID);
    return viewer ? viewer : GameSim->PlayerFaction;
}

TFaction* TGUIDiplomacy::GetTarget() const {
    return TargetUID == NoUID ? nullptr : GameSim->Factions->GetFactionByUID(TargetUID);
}

bool TGUIDiplomacy::IsOwnView() const {
    return GetViewer() == GameSim->PlayerFaction;
}

void TGUIDiplomacy::FillSide(std::string_view side, std::string_view flag, std::string_view name, TFaction* nation) {
    SetText(name, nation ? nation->GetName() : "");
    SetVisible(flag, nation);
    if (auto* button = Find<TZekGraphicButton>(flag); button && nation) {
        button->SetAllImages(nation->GetBattleRightFlag());
        button->SetHint(GetLocalString("strGUIDIP_FlagHint"));
    }
    for (int place = 0; place < RulerPosition::Count; ++place) {
        const std::string who = Concat(side, place == RulerPosition::HeadOfState ? "Ruler" : "PM");
        const TRulerItem* ruler = nation ? nation->Rulers->GetByPosition(place) : nullptr;
        const TRulerDef* def = ruler ? ruler->GetDefinition() : nullptr;
        SetImage(Concat("img", who, "Portrait"), def ? def->ImageSmall : "blank");
        SetText(Concat("lb", who, "Title"), def ? def->Title : "");
        SetText(Concat("lb", who, "Name"), def ? def->Name : "");
    }
    const struct {
        std::string_view Rating, Name;
        int Value;
    } ratings[] = {{"Imp", "strNationStat1", nation ? nation->GetRulerImperialism() : 0},
                   {"Adm", "strNationStat2", nation ? nation->GetRulerAdministration() : 0},
                   {"Dip", "strNationStat3", nation ? nation->GetRulerDiplomacy() : 0}};
    for (const auto& [rating, label, value] : ratings) {
        SetVisible(Concat("img", side, "StatIcon", rating), nation);
        SetText(Concat("lb", side, "StatName", rating), nation ? GetLocalString(label) : "");
        SetText(Concat("lb", side, "Stat", rating), nation ? std::to_string(value) : "");
    }
}

// --- The list of nations

bool TGUIDiplomacy::IsInPlay(const TFaction& nation) const {
    const TFaction& viewer = *GetViewer();
    if (&nation == &viewer || nation.IsRebelOrNeutral()) return false;
    const bool isFriend = !nation.IsTribal() && viewer.GetRelationship(nation) >= Relationship::Allied;
    return nation.OwnsAnyRegion() || nation.IsAtWar() || nation.CountNonWarObjectsWith(viewer) > 0 || isFriend;
}

bool TGUIDiplomacy::IsListed(const TFaction& nation) const {
    const TFaction& viewer = *GetViewer();
    return IsInPlay(nation) && std::ranges::all_of(Filters, [&](int filter) {
               return filter < 0 || NationFilters[filter].Passes(nation, viewer);
           });
}

std::vector<TFaction*> TGUIDiplomacy::ListNations() const {
    std::vector<TFaction*> nations;
    for (TFaction* nation : *GameSim->Factions)
        if (IsListed(*nation)) nations.push_back(nation);
    return nations;
}

/// The viewer, and the first of the others; the filters leave these as they are.
std::vector<const TFaction*> TGUIDiplomacy::ListColumns() const {
    std::vector<const TFaction*> columns{GetViewer()};
    for (const TFaction* nation : *GameSim->Factions)
        if (CountOf(columns) < CountFamily("imgHeadFlag") && IsInPlay(*nation)) columns.push_back(nation);
    return columns;
}

void TGUIDiplomacy::ShowOpinion(int row, int column, const TFaction* nation, const TFaction* other) const {
    const std::string cell = CellName("imgOpinion", row, column),
                      number = column == 0 ? Concat("lbListvalue", row) : CellName("lbOpinion", row, column);
    if (auto* image = Find<TZekImage>(cell, Missing::Ignore)) Clear(*image);
    auto* label = Find<TZekLabel>(number, Missing::Ignore);
    if (!label) return;
    label->SetCaption("");
    label->FontColor = InkColor;
    if (!nation || !other) return;
    if (nation == other) return label->SetCaption(WriteCell(0));
    const int opinion = other->GetRelationship(*nation);
    const bool atWar = nation->IsAtWarWith(*other);
    const std::string figure = WriteFigure(opinion, Figure::Change);
    constexpr std::size_t roomBesideSign = 3;
    label->FontID = figure.size() > roomBesideSign ? Font::Small : Font::Text;
    label->SetCaption(figure);
    if (atWar) label->FontColor = PanelTextColor;
    SetImage(cell, atWar                                               ? "Opinion_War.png"
                   : nation->HasTreatyAttribWith(*other, "*Military*") ? "Opinion_Ally.png"
                   : nation->HasTreatyAttribWith(*other, "*Commerce*") ? "Opinion_Trade.png"
                                                                       : GetOpinionPicture(opinion));
    SetHint(cell, FormatLocal(GetLocalString("strGUIDIP_OpinionHint"),
                              {nation->GetName(), other->GetName(), WriteFigure(opinion, Figure::Change)}));
}

void TGUIDiplomacy::FillNations() {
    const std::vector<TFaction*> nations = ListNations();
    const std::vector<const TFaction*> columns = ListColumns();
    ForEach<TZekImage>("imgHeadFlag", [&](TZekImage& flag, int column) {
        flag.SetImage(IsIndexOf(column, columns) ? columns[column]->GetMiniFlagImage() : "blank");
    });
    FillRows(CountFamily("btnListImg"), CountOf(nations), [&](int row, int entry) {
        auto* button = Find<TZekGraphicButton>(Concat("btnListImg", row));
        if (!button) return;
        const TFaction* nation = entry < 0 ? nullptr : nations[entry];
        button->Show(nation);
        SetImage(Concat("imgListFlag", row), nation ? nation->GetMiniFlagImage() : "blank");
        SetText(Concat("lbListName", row), nation ? nation->GetDef().ShortName : "");
        for (int column = 0; column < CountFamily("imgHeadFlag"); ++column)
            ShowOpinion(row, column, nation, IsIndexOf(column, columns) ? columns[column] : nullptr);
        if (!nation) return;
        button->Checked = nation->UID == TargetUID;
        button->SetHint(DescribeTreaties(*nation));
        OnChoice(*button, [this, uid = nation->UID] { Face(uid); });
    });
}

std::string TGUIDiplomacy::DescribeTreaties(const TFaction& nation) const {
    const TDiploObjects treaties = GameSim->DiploObjects->FetchAllDiploObjects(nation);
    const int count = CountOf(treaties);
    std::string text = count == 0   ? GetLocalString("strGUIDip_NoEntry")
                       : count == 1 ? GetLocalString("strGUIDip_OneEntry")
                                    : FormatLocal(GetLocalString("strGUIDip_MoreEntries"), {count});
    for (const TDiploObject* treaty : treaties)
        if (treaty->GetFromFaction() && treaty->GetToFaction())
            text += Concat("\xA7", treaty->GetName(), ": ", DescribeParties(*treaty));
    return text;
}

void TGUIDiplomacy::BindFilters() {
    for (int index = 0; index < CountOf(NationFilters); ++index) {
        auto* button = Find<TZekGraphicButton>(NationFilters[index].Button, Missing::Ignore);
        if (!button) continue;
        OnChoice(*button, [this, index] {
            int& chosen = Filters[NationFilters[index].Group];
            chosen = chosen == index ? -1 : index;
            for (int other = 0; other < CountOf(NationFilters); ++other)
                if (auto* shown = Find<TZekGraphicButton>(NationFilters[other].Button, Missing::Ignore))
                    shown->Checked = Contains(Filters, other);
            Root->SetScrollPos(0);
            HideEditor();
        });
    }
}

/// Below their heading stand those that would leave several nations and hide others. A peace needs their place to tell
/// which goals it costs.
void TGUIDiplomacy::ShowFilters() const {
    const auto* heading = Find("lbFilters", Missing::Ignore);
    if (!heading) return;
    const TFaction& viewer = *GetViewer();
    std::vector<const TFaction*> nations;
    for (const TFaction* nation : *GameSim->Factions)
        if (IsInPlay(*nation)) nations.push_back(nation);
    constexpr int gap = 4;
    int left = heading->Left, top = heading->Top + heading->Height + gap;
    const TDiploObject* request = GetAnswered();
    const bool isPeace = Option ? Option->Has(DiploTrait::Peace) : request && request->Has(DiploTrait::Peace);
    bool isAnyShown = false;
    for (int index = 0; index < CountOf(NationFilters); ++index) {
        auto* button = Find(NationFilters[index].Button, Missing::Ignore);
        if (!button) continue;
        const auto passing = std::ranges::count_if(
            nations, [&](const TFaction* nation) { return NationFilters[index].Passes(*nation, viewer); });
        const bool isOfUse = Contains(Filters, index) || (passing > 1 && passing < CountOf(nations));
        button->Show(List == Listed::Nations && isOfUse && !isPeace);
        if (!button->Visible) continue;
        isAnyShown = true;
        if (left + button->Width > heading->Left + heading->Width) {
            left = heading->Left;
            top += button->Height + gap;
        }
        button->Left = left;
        button->Top = top;
        left += button->Width + gap;
    }
    SetVisible("lbFilters", isAnyShown);
}

/// The other nation's treaties can be read too, but only our own can be changed.
void TGUIDiplomacy::SwapSides() {
    if (!GetTarget()) return;
    PlayTick();
    std::swap(ViewerUID, TargetUID);
    Root->SetScrollPos(0);
    TreatyOffset = 0;
    if (!IsOwnView()) TreatyKind = Treaties::InEffect;
    HideEditor();
    Update();
}
