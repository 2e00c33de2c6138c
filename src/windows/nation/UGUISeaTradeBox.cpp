// Filling the window of a sea's trade.
#include "windows/nation/UGUISeaTradeBox.h"

#include "commands/UScreen.h"
#include "commands/states/UGameStates.h"
#include "factions/UFaction.h"
#include "factions/economy/UEconomy.h"
#include "forces/groups/UGroup.h"
#include "forces/units/UUnit.h"
#include "foundation/display/UDisplay.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULocalize.h"
#include "game/UGameSim.h"
#include "world/map/UArea.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

constexpr int MostFleets = 10;
/// Of the grid of markets: lines, and cells in each.
constexpr int GridSize = 9;

enum TSeaSlot { ShipSlot = 434, PlateSlot = 445, FlagSlot = 456, NationSlot = 467, LineSlot = 477, NameSlot = 568 };

/// 1 for the largest fleets.
int GetFleetSize(int merchants) {
    constexpr int large = 300, middling = 150;
    return merchants > large ? 1 : merchants > middling ? 2 : 3;
}

constexpr std::string_view MoreShips[] = {"imgSecondShip", "imgThirdShip", "imgFourthShip"};

/// In ships, as History counts them.
int CountMerchants(const TFaction& nation, int sea) {
    const TRegion* view = nation.Regions->Find(sea);
    if (!view) return 0;
    return SumOver(view->Groups, [](const TGroup& group) {
        return SumOver(group.Units, [](const TUnit& unit) {
            return unit.HasElementWithAttribute(CommerceShipTag) ? unit.GetShipCount() : 0;
        });
    });
}

/// A picture of a market and its place in the grid, parted by a bar.
struct TGridPicture {
    std::string Picture;
    int Place;

    explicit TGridPicture(const std::string& text) : Picture(GetField(text, 1)), Place(GetIntField(text, 2)) {}
    bool IsInGrid() const { return Place >= 1 && Place <= GridSize; }
};

} // namespace

void TGUISeaTradeBox::OnOpen() {
    Sea = Screen.Mouse.HoveredRegion;
    Update();
}

void TGUISeaTradeBox::Fill() {
    std::vector<TFaction*> nations;
    if (RegionDefs.IsRegion(Sea)) GameSim->Regions->GetCommerceShipFactions(Sea, nations);
    LargestFleet = 0;
    for (const TFaction* nation : nations) LargestFleet = std::max(LargestFleet, CountMerchants(*nation, Sea));
    for (int place = 0; place < MostFleets; ++place)
        ShowFleet(place, place < CountOf(nations) ? nations[place] : nullptr);

    std::fill_n(Dataset.begin() + LineSlot + 1, GridSize * (GridSize + 1), std::string(NoPicture));
    for (int line = 1; line <= GridSize; ++line)
        if (auto* button = Find<TZekGraphicButton>(Concat("btnTradeZone", line), Missing::Ignore)) {
            button->Hide();
            for (const char* label : {"lbKnown", "lbGoods"}) SetVisible(Concat(label, line), false);
            button->Tag = NoUID;
            button->OnClick = nullptr;
        }
    Dataset[NameSlot].clear();
    if (!RegionDefs.IsRegion(Sea)) return;
    const TRegionDef& sea = *RegionDefs.Get(Sea);
    for (const TTradeAreaInfo* market : sea.TradeAreas) ShowZone(*market->Area);
    FoldEmptyLines(CountOf(nations), CountOf(sea.TradeAreas));
    Dataset[NameSlot] = sea.Name;
}

/// The window is as high as its fleets need, or the markets beside them.
void TGUISeaTradeBox::FoldEmptyLines(int fleets, int markets) const {
    const int besideMarkets = 2 * std::clamp(markets, 1, 2); // a market is as high as two fleets
    const auto *first = Find("imgShip1"), *second = Find("imgShip2");
    if (!first || !second) return;
    const int height = second->Top - first->Top, used = std::clamp(fleets, besideMarkets, MostFleets);
    Root->SetFold({first->Top + used * height, (MostFleets - used) * height});
}

void TGUISeaTradeBox::ShowFleet(int place, const TFaction* nation) const {
    const std::string ship = Concat("imgShip", place + 1), plate = Concat("imgPlate", place + 1),
                      value = Concat("lbValue", place + 1);
    if (!nation) {
        for (const int slot : {ShipSlot, PlateSlot, FlagSlot}) Dataset[slot + place] = NoPicture;
        Dataset[NationSlot + place] = " ";
        SetText(value, "");
        SetHint(ship, "");
        DrawMoreShips(place, 1, NoPicture);
        return;
    }
    const int merchants = CountMerchants(*nation, Sea), size = GetFleetSize(merchants);
    const std::string_view engine = nation->GetFacStyle() == 1 ? "Sail" : "Steam";
    const std::string picture = Concat("SeaTrade_Silhouette_", engine, size, ".png");
    Dataset[ShipSlot + place] = picture;
    DrawMoreShips(place, merchants, picture);
    Dataset[PlateSlot + place] = Concat("SeaTrade_Plate", size, ".png");
    if (auto* image = Find<TZekImage>(plate)) image->Color = nation->GetColor1() | MakeRGBA(0, 0, 0, 255);
    Dataset[FlagSlot + place] = nation->GetMiniFlagImage();
    Dataset[NationSlot + place] = nation->GetShortName();
    SetText(value, WriteFigure(merchants));
    SetHint(ship, Concat(nation->GetName(), ", ", GetLocalString("strSC_CommerceValue"), " ", merchants));
}

/// As many as sail there; of larger fleets as many as they are beside the largest.
void TGUISeaTradeBox::DrawMoreShips(int place, int merchants, std::string_view picture) const {
    constexpr int most = CountOf(MoreShips) + 1;
    const int drawn = LargestFleet <= most ? merchants : (merchants * most + LargestFleet - 1) / LargestFleet;
    for (int ship = 1; ship < most; ++ship)
        SetImage(Concat(MoreShips[ship - 1], place + 1), ship < drawn ? picture : NoPicture);
}

void TGUISeaTradeBox::ShowZone(const TArea& zone) {
    const TGridPicture cell(zone.OutlineImg), line(zone.MedOutlineImg);
    if (!cell.IsInGrid() || !line.IsInGrid()) return;
    Dataset[LineSlot + line.Place] = line.Picture;
    Dataset[LineSlot + GridSize * line.Place + cell.Place] = cell.Picture.substr(0, cell.Picture.find('.'));
    auto* button = Find<TZekGraphicButton>(Concat("btnTradeZone", line.Place));
    if (!button || zone.IsEmpty()) return;
    const TRegionDef& middle = *RegionDefs.Get(zone[zone.GetCount() / 2]);
    button->Show();
    if (const auto goods =
            Merchandises.FindIf([&](const TMerchandise& good) { return SameText(good.ImageMedium, cell.Picture); })) {
        SetText(Concat("lbGoods", line.Place), goods->DisplayName);
        for (const char* label : {"lbKnown", "lbGoods"}) SetVisible(Concat(label, line.Place), true);
    }
    button->Tag = middle.UID;
    button->SetCaption(zone.Name);
    button->SetHint(Concat(GetLocalString("strSC_GoTo"), " ", zone.Name));
    OnClick(*button, [&middle] {
        GameStates.ShowOnMap(middle);
        Display().PlaySound("$sndToHarbor");
    });
}
