// The short report of a battle.
#include "windows/battles/UGUIBattleSummary.h"

#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "factions/UFactions.h"
#include "foundation/maths/UNumbers.h"
#include "game/UGameSim.h"
#include "presentation/map/UMapStructures.h"
#include "rules/UFactionDef.h"
#include "world/map/URegionDefs.h"

namespace {

bool IsTribe(int factionDefUID) {
    const TFactionDef* def = FactionDefs.TryGet(factionDefUID);
    const TFaction* faction = def ? GameSim->Factions->GetFactionByDef(*def) : nullptr;
    return faction && faction->IsTribal();
}

} // namespace

void TGUIBattleSummary::Init() {
    BindSwitch(false, "strSwitchToBtlReportHint");
    SetVisible("btnSwitch", Windows.Find(stGUIAdvBattleReport));
    if (const auto* image = Find("imgRegion", Missing::Ignore); image && !RegionCorner)
        RegionCorner = {image->Left, image->Top};
}

void TGUIBattleSummary::Fill() {
    if (!ReadReport()) return;
    FillHeads();
    FillPostures();
    FillTotals(CountWhole(TRecordSide::Own), CountWhole(TRecordSide::Enemy));
    for (const char* kind : {"Done", "Rec"})
        for (const auto& [figure, key] :
             {std::pair{"lbTotalHits", "strBattleHitsCount"}, {"lbTotalCoh", "strBattleCohesionCount"}})
            if (auto* label = Find<TZekLabel>(Concat(figure, kind)))
                label->SetCaption(FormatLocal(GetLocalString(key), {label->GetCaption()}));
    FillEquipment();
    FillSigns(Signs::All);
    SetText("lbVerdict", ReplaceFirst(DescribeVerdict(), ", ", ",\xA7")); // in two lines of like length
    const bool atSea = IsAtSea();
    const auto showForces = [&](std::string_view side, const TSideSummary& forces, std::string_view army) {
        const std::string_view shown = atSea ? "Fleet" : IsTribe(forces.FactionDefUID) ? "Warband" : army;
        SetImage(Concat("img", side, "OOB"), Concat(side, "_bpl_medium_", shown, ".png"));
    };
    showForces("Left", Battle.Own, "GrandArtDepl");
    showForces("Right", Battle.Enemy, "InfCharge");
    FillRegion();
}

/// The region's own shape, in the middle of its place and never larger than that.
void TGUIBattleSummary::FillRegion() const {
    constexpr int side = 200, natural = 100;
    auto* image = Find<TZekImage>("imgRegion", Missing::Ignore);
    if (!image) return;
    const std::string& picture = RegionDefs.Get(Battle.RegionUID)->GetBitmapName();
    const int width = PictureWidth(picture), height = PictureHeight(picture);
    if (width <= 0 || height <= 0) {
        SetVisible("imgTown", false);
        return image->Hide();
    }
    const int scale =
        std::min({natural, Round(double(side) * natural / width), Round(double(side) * natural / height)});
    image->SetImage(picture);
    image->ScalePercent = scale;
    image->Left = RegionCorner->X + (side - width * scale / natural) / 2;
    image->Top = RegionCorner->Y + (side - height * scale / natural) / 2;
    image->Show();
    FillTown({image->Left, image->Top}, scale);
}

/// Where it lies on the map, but larger than the land around it, which may be far away.
void TGUIBattleSummary::FillTown(TPoint corner, int scale) const {
    constexpr int leastScale = 55, natural = 100;
    auto* image = Find<TZekImage>("imgTown", Missing::Ignore);
    if (!image) return;
    const TRegionDef& region = *RegionDefs.Get(Battle.RegionUID);
    const auto [picture, place] = FindTownOnMap(Battle.RegionUID);
    image->Show(!picture.empty());
    if (picture.empty()) return;
    const int townScale = std::max(scale, leastScale);
    image->SetImage(picture);
    image->ScalePercent = townScale;
    image->Left = corner.X + ((place.X - region.X) * scale - PictureWidth(picture) * townScale / 2) / natural;
    image->Top = corner.Y + ((place.Y - region.Y) * scale - PictureHeight(picture) * townScale / 2) / natural;
}
