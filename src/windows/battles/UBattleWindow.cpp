// The ground of a battle, and the plans that are followed there.
#include "windows/battles/UBattleWindow.h"

#include "combat/plans/UBattlePlanDef.h"
#include "forces/definitions/UModel.h"
#include "foundation/texts/ULocalize.h"
#include "rules/UTerrainDef.h"
#include "world/map/URegionDefs.h"

namespace {

constexpr int WeatherPictures = 13; ///< stored with the form, by kinds of weather
constexpr int SmallLandscape = 44;  ///< in percent

} // namespace

void AddToArms(TArmCounts& arms, int family) {
    const auto isWithin = [family](int first, int last) { return family >= first && family <= last; };
    arms.Infantry += ReplacementFamily(family) == Family::InfantryPool;
    arms.Cavalry += isWithin(Family::Cavalry, Family::SuperHeavyVehicle);
    arms.Tanks += isWithin(Family::MediumVehicle, Family::SuperHeavyVehicle);
    arms.Artillery += IsArtilleryFamily(family);
    arms.Total = arms.Infantry + arms.Cavalry + arms.Artillery;
}

TToldArms TellArms(const TArmCounts& arms) {
    struct TKind {
        const char *Picture, *Words;
        int TArmCounts::* Count;
    };
    constexpr TKind kinds[] = {{"Soldier_Silhouette.png", "strGUI_BP_Infantry", &TArmCounts::Infantry},
                               {"Horse_Silhouette.png", "strGUI_BP_Cavalry", &TArmCounts::Cavalry},
                               {"Gun_Silhouette.png", "strGUI_BP_Artillery", &TArmCounts::Artillery},
                               {"Armor_Silhouette.png", "strGUI_BP_Tanks", &TArmCounts::Tanks}};
    TToldArms told;
    for (const auto& [picture, text, kind] : kinds) {
        const int count = arms.*kind;
        if (count <= 0) continue;
        told.Words.push_back(FormatLocal(GetLocalString(text), {count}));
        told.Signs.push_back(Concat("@image=", picture, "@ ", count));
    }
    return told;
}

std::string GetSmallPortrait(const TModel& model) {
    return Concat(model.Kind == ForceKind::Land ? "Army" : "Fleet", model.GetPortraitSuffix());
}

void TBattleWindow::FillPlace(int region, int weather) const {
    const TTerrainDef* terrain = RegionDefs.GetTerrainDef(region);
    if (!terrain) return;
    if (auto* landscape = Find<TZekImage>("imgLandscape", Missing::Ignore)) {
        landscape->SetImage(terrain->GetText(weather));
        landscape->ScalePercent = SmallLandscape;
    }
    SetImage("imgRegion_Weather", GetField(Root->GetStorageValue(WeatherPictures), weather + 1));
    SetHint("imgRegion_Weather", terrain->GetWeatherName(weather));
    SetText("lbRegion_Terrain", FormatLocal(GetLocalString("strBattleGround"),
                                            {terrain->Name, LowerCase(terrain->GetWeatherName(weather))}));
    CentrePlace();
}

/// Below the middle of the gauge, however long the name is.
void TBattleWindow::CentrePlace() const {
    TZekDxComponent *landscape = Find("imgLandscape", Missing::Ignore), *weather = Find("imgRegion_Weather");
    auto* name = Find<TZekLabel>("lbRegion_Terrain");
    const TZekDxComponent* gauge = Find("imgGauge");
    if (!weather || !name || !gauge) return;
    const int left = (landscape ? landscape : weather)->Left;
    name->Width = name->DesignWidth = TextWidthByFont(name->GetCaption(), name->FontID) + 2;
    const int width = name->Left + name->Width - left;
    const int shift = gauge->Left + (gauge->Width - width) / 2 - left;
    for (TZekDxComponent* part : {landscape, weather, static_cast<TZekDxComponent*>(name)})
        if (part) part->Left += shift;
}

bool TBattleWindow::FillPlanCard(std::string_view family, int index, CardSide side, CardSize size,
                                 const TPlanCard& card) {
    auto* plan = Find<TZekGraphicButton>(Concat(family, index), Missing::Ignore);
    auto* rim = Find<TZekGraphicButton>(Concat(family, "_back", index), Missing::Ignore);
    if (!plan || !rim) return false;
    if (card.Plan)
        plan->SetAllImages(Concat(side == CardSide::Left ? "Left_" : "Right_",
                                  size == CardSize::Small ? card.Plan->ImageSmall : card.Plan->ImageMedium));
    else
        plan->SetAllImages("Right_bpl_medium_Unknown.png");
    if (!card.RimPicture.empty()) rim->SetAllImages(card.RimPicture);
    rim->SetTint(card.Rim);
    if (auto* name = Find<TZekLabel>(Concat(family, "_name", index), Missing::Ignore)) {
        name->SetCaption(!card.Name.empty() ? card.Name : card.Plan ? card.Plan->Name : "");
        name->Show();
    }
    for (TZekGraphicButton* button : {plan, rim}) {
        button->Show();
        button->PlainHint = true;
        button->SetHint(card.Hint);
        button->OnClick = nullptr;
        if (card.Action) OnClick(*button, card.Action, WhileHosting::Answer);
    }
    return true;
}

void TBattleWindow::HidePlanCards(std::string_view family, int first) const {
    for (int index = first; Find(Concat(family, index), Missing::Ignore); ++index)
        for (const char* part : {"", "_back", "_name"})
            if (auto* found = Find(Concat(family, part, index), Missing::Ignore)) found->Hide();
}
