// The short report of a battle.
#include "windows/battles/UGUIBattleSummary.h"

#include "commands/states/UGameStates.h"
#include "commands/states/UWindowRegistry.h"
#include "foundation/maths/UNumbers.h"
#include "world/map/URegionDefs.h"

void TGUIBattleSummary::Init() {
    BindSwitch(false, "strSwitchToBtlReportHint");
    SetVisible("btnSwitch", Windows.Find(stGUIAdvBattleReport));
    if (const auto* image = Find("imgRegion", Missing::Ignore); image && !RegionCorner)
        RegionCorner = {image->Left, image->Top};
}

void TGUIBattleSummary::Fill() {
    if (!ReadReport()) return;
    FillHeads();
    SetText("lbLegend", GetLocalString("strBattleLegend"));
    FillPostures();
    FillTotals(CountWhole(TRecordSide::Own), CountWhole(TRecordSide::Enemy));
    FillEquipment();
    FillSigns(Signs::All);
    const bool atSea = RegionDefs.IsNavigableWater(Battle.RegionUID, Battle.WeatherID);
    SetImage("imgLeftOOB", atSea ? "Left_bpl_medium_Fleet.png" : "Left_bpl_medium_GrandArtDepl.png");
    SetImage("imgRightOOB", atSea ? "Right_bpl_medium_Fleet.png" : "Right_bpl_medium_InfCharge.png");
    FillRegion();
}

/// The region's own shape, in the middle of its place and never larger than that.
void TGUIBattleSummary::FillRegion() const {
    constexpr int side = 200, natural = 100;
    auto* image = Find<TZekImage>("imgRegion", Missing::Ignore);
    if (!image) return;
    const std::string& picture = RegionDefs.Get(Battle.RegionUID)->GetBitmapName();
    const int width = PictureWidth(picture), height = PictureHeight(picture);
    if (width <= 0 || height <= 0) return image->Hide();
    const int scale =
        std::min({natural, Round(double(side) * natural / width), Round(double(side) * natural / height)});
    image->SetImage(picture);
    image->ScalePercent = scale;
    image->Left = RegionCorner->X + (side - width * scale / natural) / 2;
    image->Top = RegionCorner->Y + (side - height * scale / natural) / 2;
    image->Show();
}
