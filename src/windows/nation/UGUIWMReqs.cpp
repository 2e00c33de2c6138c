// Showing the areas with their decisions, and going through those that can be taken.
#include "windows/nation/UGUIWMReqs.h"

#include "commands/UAfterOrder.h"
#include "commands/UClickSounds.h"
#include "commands/nation/URegionOrders.h"
#include "drawing/UPalette.h"
#include "factions/UFaction.h"
#include "factions/colonies/UColonialModule.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UShortTexts.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "gui/UFittedText.h"
#include "rules/URegionDecisionsDef.h"
#include "windows/nation/UNationWidgets.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

#include <numeric>

namespace {

/// This turn's decision comes before older ones, which are still in force.
std::optional<TTakenDecision> FindDecision(int region) {
    std::optional<TTakenDecision> found;
    for (const TTakenDecision& taken : GameSim->PlayerFaction->GetTakenDecisions())
        if (taken.RegionUID == region && (!found || taken.Turn == GameSim->CurrentTurn)) found = taken;
    return found;
}

bool CanTake(int region, int decision) {
    return CheckDecision(*RgnDecisionDefs.Get(decision), region) == DecisionCode::Valid;
}

/// As they are offered. What is aimed at other nations comes last in our own land, where it serves against invaders
/// only.
std::vector<int> ListInOrder(int region) {
    std::vector<int> order(RgnDecisionDefs.Count());
    std::iota(order.begin(), order.end(), 0);
    if (GameSim->Regions->GetOwner(region) == GameSim->PlayerFaction)
        std::stable_partition(order.begin(), order.end(),
                              [](int uid) { return RgnDecisionDefs.Get(uid)->Kind != DecisionKind::Foreign; });
    return order;
}

/// Those that can be ordered now, and the one that is ordered already.
std::vector<int> ListChoices(int region, int taken) {
    std::vector<int> choices = ListInOrder(region);
    std::erase_if(choices, [&](int uid) { return uid != taken && !CanTake(region, uid); });
    return choices;
}

/// A heading and what stands below it share a line.
Lines DescribeEffects(const TRgnDecisionDef& decision) {
    Lines lines;
    std::string text = decision.GetEffectText();
    std::erase(text, '@'); // which would make its numbers pale
    for (std::string& line : SplitToList(text, BlockDelimiter)) {
        if (line.ends_with('.')) line.pop_back(); // as the price, which is no sentence
        if (!lines.empty() && lines.back().ends_with(':'))
            lines.back() += " " + line;
        else
            lines.push_back(line);
    }
    if (const int chance = decision.GetSuccessChance(); chance < 100)
        lines.push_back(FormatLocal(GetLocalString("strGUIWMR_Chance"), {chance}));
    return lines;
}

/// No line ends between "3" and "manufactures".
std::string KeepNumbersWithWords(std::string text) {
    for (std::size_t i = 1; i < text.size(); ++i)
        if (text[i] == ' ' && text[i - 1] >= '0' && text[i - 1] <= '9') text[i] = UnbrokenBlank;
    return text;
}

/// From pale for none to dark for all.
struct TScale {
    TColor Pale, Dark;
    TColor GetTint(int percent) const {
        const int share = std::clamp(percent, 0, 100);
        return Mix(Dark, share, Pale, 100 - share);
    }
};
constexpr TScale LoyaltyScale{MakeRGBA(255, 246, 214, 255), MakeRGBA(132, 174, 108, 255)},
    InfluenceScale{MakeRGBA(236, 214, 232, 255), MakeRGBA(128, 76, 150, 255)};

int GetLoyalty(const TArea& area) {
    return GameSim->Regions->GetLoyaltyInfos(GameSim->PlayerFaction->UID, area.UID).Average;
}

bool IsOurs(int region) {
    return region != NoUID && GameSim->Regions->GetOwner(region) == GameSim->PlayerFaction;
}

/// Only in the lands for colonies. Elsewhere whoever holds a region has all of these points.
int GetInfluence(int region) {
    const TRegionInfos* known = GameSim->Regions->GetRegionInfos(region, *GameSim->PlayerFaction);
    return known && GameSim->Regions->IsColonialRegion(region) ? known->ColonialCP : 0;
}

/// Land of others is grey where our word counts for nothing.
TColor GetForeignTint(int region) {
    constexpr TColor foreign = MakeRGBA(196, 194, 192, 255);
    const int influence = GetInfluence(region);
    return influence > 0 ? InfluenceScale.GetTint(influence) : foreign;
}

/// Who holds the chief region of the area, and what our word counts there.
std::string DescribeRule(const TArea& area, int region) {
    const TRegionCmns& regions = *GameSim->Regions;
    const std::string& name = RegionDefs.Get(region)->Name;
    const TFaction* owner = regions.GetOwner(region);
    Lines lines;
    if (IsOurs(region))
        lines.push_back(
            FormatLocal(GetLocalString("strGUIWMR_Loyalty"), {name, WriteFigure(GetLoyalty(area), Figure::Percent)}));
    else
        lines.push_back(owner ? FormatLocal(GetLocalString("strGUIWMR_Holder"), {name, owner->GetShortName()}) : name);
    if (regions.IsColonialRegion(region)) {
        const TColonialArea* land = GameSim->Colonies->GetAreaOfRegion(region);
        lines.push_back(FormatLocal(GetLocalString("strGUIWMR_Influence"),
                                    {GetInfluence(region), land ? land->GetAverageCP(*GameSim->PlayerFaction, 1) : 0}));
    }
    return Join(lines, "\xA7");
}

std::string DescribePrice(const TTakenDecision& taken) {
    return AssetsToText(GameSim->PlayerFaction->GetDecisionInputCost(taken.RegionUID, taken.DecisionUID));
}

} // namespace

TGUIWMReqs::TPlace TGUIWMReqs::MakePlace(std::size_t index) {
    const auto add = [&](std::string_view family, int level) {
        auto& button = Widgets.Add<TZekGraphicButton>(*Root, Concat(family, index));
        button.LevelOffset = level;
        return &button;
    };
    auto& border = Widgets.Add<TZekImage>(*Root, Concat("imgAreaBorder", index));
    border.LevelOffset = 2;
    border.Color = MakeRGBA(30, 24, 18, 150);                              // twice as wide where two areas meet
    return {nullptr, add("imgArea", 1), add("imgAreaSprite", 5), &border}; // the names lie below the sign
}

void TGUIWMReqs::Init() {
    BindScrolling();
    SetText("lbTitle", GetLocalString("strGUIWMR_Title"));
    SetText("lbRemark", GetLocalString("strGUIWMR_Remark"));
    LetMouseThrough(*Root, {".imgNames", ".imgLoyalty", ".imgChoice", ".imgChosen"});
    std::size_t count = 0;
    for (const TArea* area : Areas) {
        const bool isClosed = GameSim->PlayerFaction->Economy.DecisionExcludedAreas.Contains(area->UID);
        if (area->Hierarchy != AreaLevel::Mid || area->OutlineImg.empty() || isClosed) continue;
        if (count == Places.size()) Places.push_back(MakePlace(count));
        ShowArea(Places[count++], *area);
    }
}

void TGUIWMReqs::ShowArea(TPlace& place, const TArea& area) {
    const auto* map = Find<TZekImage>("imgWarmap");
    if (!map) return;
    place.Area = &area;
    for (const auto& [button, x, y] :
         {std::tuple(place.Outline, area.CooX, area.CooY), {place.Sign, area.Coo3X, area.Coo3Y}}) {
        button->Left = map->Left + x;
        button->Top = map->Top + y;
        button->Tag = area.UID;
        button->SetHint(area.Name);
        OnClick(*button, [this, &area] { ClickArea(area); });
        button->OnEnter = MakeEvent([this, &area] {
            Pointed = &area;
            Root->SetScrollPos(0);
            FillTexts();
        });
        button->OnLeave = MakeEvent([this] {
            Pointed = nullptr;
            FillTexts();
        });
    }
    place.Outline->SetAllImages(area.OutlineImg);
    place.Outline->SetTint(MakeRGBA(255, 255, 255, 0));
    place.Outline->Show();
    place.Border->ImageUID = NoUID;
    LayAreaOnMap(*place.Border, *map, area, "_Border");
}

void TGUIWMReqs::Reset() {
    TLedgerPage::Reset();
    Pointed = Chosen = nullptr;
    for (TPlace& place : Places) {
        place.Area = nullptr;
        place.Outline->Reset();
        place.Sign->Reset();
        place.Border->Hide();
    }
}

const TArea* TGUIWMReqs::FindHome() const {
    const TRegion* capital = GameSim->PlayerFaction->GetCapitalRegion();
    if (!capital) return nullptr;
    const auto home = std::ranges::find_if(
        Places, [&](const TPlace& place) { return place.Area && Areas.RegionInList(place.Area->UID, capital->UID); });
    return home == Places.end() ? nullptr : home->Area;
}

void TGUIWMReqs::Fill() {
    for (const TPlace& place : Places) ShowSign(place);
    ShowTints();
    FillTexts();
}

void TGUIWMReqs::ShowSign(const TPlace& place) const {
    const int region = place.Area ? place.Area->GetMostValuableRegion() : NoUID;
    const auto taken = region == NoUID ? std::nullopt : FindDecision(region);
    place.Sign->Show(taken.has_value());
    if (!taken) return;
    place.Sign->SetAllImages(RgnDecisionDefs.Get(taken->DecisionUID)->GetImageMap());
    place.Sign->SetHint(DescribePrice(*taken));
}

/// The regions have the colours. The outlines above them only take the clicks.
void TGUIWMReqs::ShowTints() {
    const auto* map = Find<TZekImage>("imgWarmap");
    if (!map) return;
    std::vector<THeldLand> land;
    for (const TPlace& place : Places) {
        if (!place.Area) continue;
        const bool isOurs = IsOurs(place.Area->GetMostValuableRegion());
        const TColor loyalty = LoyaltyScale.GetTint(GetLoyalty(*place.Area));
        for (const TRegionDef* def : RegionDefs)
            if (RegionDefs.IsLandRegion(def->UID) && Areas.RegionInList(place.Area->UID, def->UID))
                land.push_back({def->UID, isOurs ? loyalty : GetForeignTint(def->UID)});
    }
    Land.Paint(*map, land);
}

void TGUIWMReqs::ShowRing(const TArea* told) {
    constexpr int aboveBorders = 3; // of its neighbours
    const bool isOnMap = told && std::ranges::find(Places, told, &TPlace::Area) != Places.end();
    if (const auto* map = Find<TZekImage>("imgWarmap")) Ring.Show(*map, isOnMap ? told : nullptr, aboveBorders);
}

void TGUIWMReqs::FillTexts() {
    const TArea *listed = Chosen ? Chosen : FindHome(), *area = Pointed ? Pointed : listed;
    ShowRing(area);
    const int region = area ? area->GetMostValuableRegion() : NoUID;
    const auto taken = region == NoUID ? std::nullopt : FindDecision(region);
    const bool isOpen = !taken || taken->Turn == GameSim->CurrentTurn;
    std::vector<int> choices;
    if (region != NoUID && isOpen) choices = ListChoices(region, taken ? taken->DecisionUID : NoUID);
    if (region == NoUID) {
        for (const char* label : {"lbAreaName", "lbAvgLoyalty", "lbtext", "lbDecNameDuration"}) SetText(label, " ");
        return ShowChoices(area, region, choices, 0);
    }
    SetText("lbAreaName", area->Name);
    SetText("lbAvgLoyalty", DescribeRule(*area, region));
    const TRgnDecisionDef* decision = taken ? RgnDecisionDefs.Get(taken->DecisionUID) : nullptr;
    const char* advice = choices.empty()  ? "strGUIWMR_NoChoice"
                         : area != listed ? "strGUIWMR_ClickArea" // on its way to the list the mouse points elsewhere
                                          : "strGUIWMR_ExplainReqs";
    std::string date = taken ? TurnDateLabel(taken->Turn, WithComma::Yes) : "";
    std::ranges::replace(date, ' ', UnbrokenBlank);
    SetText("lbDecNameDuration", decision ? Concat(decision->Name, ", ", date) : " ");
    auto *rule = Find<TZekLabel>("lbAvgLoyalty"), *name = Find<TZekLabel>("lbDecNameDuration");
    auto* label = Find<TZekLabel>("lbtext");
    if (!rule || !name || !label) return;
    const int room = isOpen ? 112 : 300; // for all three, above the list
    constexpr int gap = 4;
    name->Top = rule->Top + rule->GetTextHeight() + gap;
    label->Top = name->Top + (decision ? name->GetTextHeight() : 0) + gap;
    label->Height = rule->Top + room - label->Top;
    ShowSentencesThatFit(*label, decision ? decision->Text : GetLocalString(advice));
    if (!choices.empty() && label->GetTextHeight() > label->Height) label->SetCaption(" "); // its entry says enough
    constexpr int aboveList = 8;
    ShowChoices(area, region, choices, label->Top + label->GetTextHeight() + aboveList);
}

/// Each is as high as its text, and none is cut by the paper's end. Long texts are shortened where there is no room for
/// all of them.
void TGUIWMReqs::ShowChoices(const TArea* area, int region, const std::vector<int>& decisions, int top) {
    const auto* map = Find<TZekImage>("imgWarmap");
    const int places = CountOf(FindFamily<TZekGraphicButton>("btnChoice"));
    if (!map || places == 0) return;
    const int end = map->Top + map->Height;
    constexpr int shortText = 110;
    const auto describe = [&](int mostHeight) {
        std::vector<TChoice> described;
        for (const int uid : decisions) described.push_back(DescribeChoice(region, uid, mostHeight));
        return described;
    };
    std::vector<TChoice> choices = describe(end - top);
    const int wanted = std::accumulate(choices.begin(), choices.end(), 0,
                                       [](int sum, const TChoice& choice) { return sum + choice.Height; });
    if (wanted > end - top) choices = describe(shortText);
    const auto countThatFit = [&](auto first, auto last) {
        int count = 0;
        for (int room = end - top; first != last && count < places && first->Height <= room; ++first, ++count)
            room -= first->Height;
        return std::max(count, 1);
    };
    SetListSize(countThatFit(choices.rbegin(), choices.rend()), CountOf(choices));
    if (auto* bar = Find("sbRows", Missing::Ignore)) {
        bar->Top = top;
        bar->Height = end - top;
    }
    const int first = Root->ScrollPos, shown = countThatFit(choices.begin() + first, choices.end());
    for (int place = 1; place <= places; ++place) {
        const int entry = first + place - 1;
        const TChoice* choice = place <= shown && entry < CountOf(choices) ? &choices[entry] : nullptr;
        MoveChoice(place, top);
        ShowChoice(place, area, region, choice);
        if (choice) top += choice->Height;
    }
}

void TGUIWMReqs::MoveChoice(int place, int top) const {
    const auto* line = Find(Concat("imgLine", place));
    if (!line) return;
    const int shift = top - line->Top;
    for (const char* family : {"imgLine", "btnChoice", "imgChoice", "imgChosen", "lbChoice", "lbChoiceText"})
        if (auto* part = Find(Concat(family, place))) part->Top += shift;
}

/// Its price and what it brings are read before it is ordered. The first place measures them for all.
TGUIWMReqs::TChoice TGUIWMReqs::DescribeChoice(int region, int uid, int mostHeight) const {
    const auto* line = Find("imgLine1");
    auto* label = Find<TZekLabel>("lbChoiceText1");
    if (!line || !label) return {uid, "", 0};
    Lines lines = DescribeEffects(*RgnDecisionDefs.Get(uid));
    if (const std::string price = AssetsToText(GameSim->PlayerFaction->GetDecisionInputCost(region, uid));
        !price.empty())
        lines.insert(lines.begin(), FormatLocal(GetLocalString("strGUIWMR_Price"), {KeepGoodsWhole(price)}));
    std::ranges::transform(lines, lines.begin(), KeepNumbersWithWords);
    ShowFirstLines(*label, std::move(lines), mostHeight, GetLocalString("strGUIWMR_More"));
    constexpr int belowText = 6;
    const ScopedValue zoom(TextZoom, label->GetZoom());
    const int steps = CountOf(label->GetShownLines()) * LineStepById(label->FontID); // on large screens they are longer
    return {uid, label->GetCaption(), label->Top + std::max(label->GetTextHeight(), steps) + belowText - line->Top};
}

void TGUIWMReqs::ShowChoice(int place, const TArea* area, int region, const TChoice* choice) {
    const auto part = [&](std::string_view family) { return Concat(family, place); };
    const TRgnDecisionDef* decision = choice ? RgnDecisionDefs.Get(choice->UID) : nullptr;
    const auto taken = decision ? FindDecision(region) : std::nullopt;
    const bool isTaken = taken && taken->DecisionUID == choice->UID;
    for (const char* family : {"btnChoice", "imgChoice", "imgLine"}) SetVisible(part(family), decision);
    SetImage(part("imgChosen"), !decision ? "blank" : isTaken ? "Reqs_Tick_ON.png" : "Reqs_Tick_OFF.png");
    SetText(part("lbChoice"), decision ? decision->Name : "");
    SetText(part("lbChoiceText"), choice ? choice->Text : "");
    const auto* line = Find(part("imgLine"));
    auto* button = Find<TZekGraphicButton>(part("btnChoice"));
    if (!decision || !line || !button) return;
    if (auto* text = Find(part("lbChoiceText"))) text->Height = choice->Height - (text->Top - line->Top);
    SetImage(part("imgChoice"), decision->GetImageMap());
    constexpr int besideName = 70; // percent
    if (auto* sign = Find<TZekImage>(part("imgChoice"))) sign->ScalePercent = besideName;
    constexpr int aboveLine = 2;
    const int ownHeight = choice->Height - (button->Top - line->Top) - aboveLine;
    button->Fold = {ownHeight, std::max(button->Height - ownHeight, 0)};
    button->Checked = isTaken;
    button->SetHint(Concat(decision->Name, "\xA7\xA7", decision->Text, "\xA7\xA7", decision->GetDescription()));
    OnClick(*button, [this, area, uid = choice->UID] {
        Order(*area, [uid](int, int before) { return before == uid ? NoUID : uid; });
    });
}

/// The first click only chooses it, so that nobody orders what he wants to read.
void TGUIWMReqs::ClickArea(const TArea& area) {
    if (Chosen == &area) return TakeNextDecision(area);
    Chosen = &area;
    PlayTick();
    FillTexts();
}

/// From the one that was taken this turn to the next that is allowed, and after the last to none.
void TGUIWMReqs::TakeNextDecision(const TArea& area) {
    Order(area, [](int region, int before) {
        const std::vector<int> order = ListInOrder(region);
        const auto start = before == NoUID ? order.begin() : std::ranges::find(order, before) + 1;
        const auto next = std::find_if(start, order.end(), [&](int uid) { return CanTake(region, uid); });
        return next == order.end() ? NoUID : *next;
    });
}

void TGUIWMReqs::Order(const TArea& area, const std::function<int(int region, int before)>& choose) {
    TFaction& player = *GameSim->PlayerFaction;
    const int region = area.GetMostValuableRegion();
    if (region == NoUID) return;
    Chosen = &area;
    const auto taken = FindDecision(region);
    if (taken && taken->Turn != GameSim->CurrentTurn) return;
    if (taken) {
        player.RemoveTakenDecision(region, taken->DecisionUID);
        player.UpdateBalance(); // what it cost can pay for the next
    }
    if (const int next = choose(region, taken ? taken->DecisionUID : NoUID); next != NoUID)
        player.AddTakenDecision(region, next, GameSim->CurrentTurn);
    PlayTick();
    UpdateAfterOrder();
}
