// Showing the areas with their decisions, and going through those that can be taken.
#include "windows/nation/UGUIWMReqs.h"

#include "commands/UClickSounds.h"
#include "factions/UFaction.h"
#include "foundation/display/UDisplay.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "rules/URegionDecisionsDef.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"

namespace {

/// This turn's decision comes before older ones, which are still in force.
std::optional<TTakenDecision> FindDecision(int region) {
    std::optional<TTakenDecision> found;
    for (const TTakenDecision& taken : GameSim->PlayerFaction->GetTakenDecisions())
        if (taken.RegionUID == region && (!found || taken.Turn == GameSim->CurrentTurn)) found = taken;
    return found;
}

bool CanTake(int region, int decision) {
    const TFaction& player = *GameSim->PlayerFaction;
    return player.GetDecisionsLeft(decision) > 0 &&
           player.CanTakeRegionDecision(region, decision, GameSim->CurrentTurn, DecisionCheck::NewRequest) ==
               DecisionCode::Valid;
}

/// What the next clicks will offer.
std::string DescribeChoice(int region) {
    Lines names;
    for (int uid = 0; uid < RgnDecisionDefs.Count(); ++uid)
        if (CanTake(region, uid)) names.push_back(RgnDecisionDefs.Get(uid)->Name);
    if (names.empty()) return GetLocalString("strGUIWMR_NoChoice");
    return Concat(FormatLocal(GetLocalString("strGUIWMR_Choice"), {Join(names, ", ")}), "\xA7\xA7",
                  GetLocalString("strGUIWMR_ExplainReqs"));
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
    return {nullptr, add("imgArea", 1), add("imgAreaSprite", 2)};
}

void TGUIWMReqs::Init() {
    SetText("lbTitle", GetLocalString("strGUIWMR_Title"));
    SetText("lbRemark", GetLocalString("strGUIWMR_Remark"));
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
        OnClick(*button, [this, &area] { TakeNextDecision(area); });
        button->OnEnter = MakeEvent([this, &area] {
            Pointed = &area;
            FillTexts();
        });
    }
    place.Outline->SetAllImages(area.OutlineImg);
    place.Outline->SetTint(area.Color);
    place.Outline->Show();
}

void TGUIWMReqs::Reset() {
    TLedgerPage::Reset();
    Pointed = nullptr;
    for (TPlace& place : Places) {
        place.Area = nullptr;
        place.Outline->Reset();
        place.Sign->Reset();
    }
}

void TGUIWMReqs::Fill() {
    for (const TPlace& place : Places) ShowSign(place);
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

void TGUIWMReqs::FillTexts() const {
    const int region = Pointed ? Pointed->GetMostValuableRegion() : NoUID;
    SetVisible("lbHelp", region == NoUID);
    if (region == NoUID) {
        for (const char* label : {"lbAvgLoyalty", "lbtext", "lbDecNameDuration"}) SetText(label, " ");
        SetText("lbAreaName", GetLocalString("strGUIWMR_PointAtArea"));
        return;
    }
    SetText("lbAreaName",
            Concat(GetLocalString("strGUIWMR_AreaName"), " ", Pointed->Name, " (", RegionDefs.Get(region)->Name, ")"));
    const int loyalty = GameSim->Regions->GetLoyaltyInfos(GameSim->PlayerFaction->UID, Pointed->UID).Average;
    SetText("lbAvgLoyalty", Concat(GetLocalString("strGUIWMR_AvgLoyalty"), " ", WriteFigure(loyalty, Figure::Percent)));
    const auto taken = FindDecision(region);
    const TRgnDecisionDef* decision = taken ? RgnDecisionDefs.Get(taken->DecisionUID) : nullptr;
    std::string text = decision ? decision->Text : DescribeChoice(region);
    // An older one has been paid.
    if (decision && taken->Turn == GameSim->CurrentTurn)
        if (const std::string price = DescribePrice(*taken); !price.empty())
            text += Concat("\xA7\xA7", FormatLocal(GetLocalString("strGUIWMR_Price"), {price}));
    SetText("lbtext", text);
    SetText("lbDecNameDuration",
            decision ? Concat(decision->Name, ", ", TurnDateLabel(taken->Turn, WithComma::Yes)) : " ");
}

/// From the one that was taken this turn to the next that is allowed, and after the last to none.
void TGUIWMReqs::TakeNextDecision(const TArea& area) {
    TFaction& player = *GameSim->PlayerFaction;
    const int region = area.GetMostValuableRegion();
    if (region == NoUID) return;
    const auto taken = FindDecision(region);
    if (taken && taken->Turn != GameSim->CurrentTurn) return;
    if (taken) {
        player.RemoveTakenDecision(region, taken->DecisionUID);
        // Its price can be spent on the next.
        player.UpdateBalance();
    }
    int next = taken ? taken->DecisionUID + 1 : 0;
    while (next < RgnDecisionDefs.Count() && !CanTake(region, next)) ++next;
    if (next < RgnDecisionDefs.Count()) player.AddTakenDecision(region, next, GameSim->CurrentTurn);
    player.UpdateBalance();
    GameSim->BuildDecisionLookups();

    Pointed = &area;
    PlayTick();
    Update();
    for (const std::string_view window : {"TGUITopLeft", "TGUITopBarUpg"}) Display().RefreshWindow(window);
}
