// The ministry of industry, played in the real program.
#include "factions/UFaction.h"
#include "factions/politics/UGameActors.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekBars.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "rules/UStrucDef.h"
#include "support/screen/Commander.h"
#include "support/screen/Seen.h"
#include "support/world/World.h"
#include "world/structures/UStructures.h"

namespace {

template <class Widget>
Widget& Get(const std::string& name) {
    return Need(Widgets.Get<Widget>("GUIMinistryIndustry." + name), name.c_str());
}

/// The number of the row that shows the good, with two digits.
std::string RowOf(std::string_view good) {
    const std::string picture = Merchandises.Get(Id(good))->ImageSmall;
    for (int row = 0; row < 24; ++row)
        if (Dataset[780 + row] == picture) return Concat(row < 9 ? "0" : "", row + 1);
    throw std::runtime_error(Concat(good, " is not shown"));
}

int CountActive(std::string_view good) {
    return static_cast<int>(std::ranges::count_if(GameSim->PlayerFaction->GetStructuresUsingMerch(Id(good)),
                                                  [](const TStructure* site) { return site->IsActive(); }));
}

TEST(Industry, TheMinistryTaxesStopsWorksAndMakesPlans) {
    Commander p({1366, 768});
    p.Start();
    const TDoubleList released = GameSim->PlayerFaction->Population.PopMarketPercs;
    p.Press("F4");
    p.WaitFor("GUIMinistryIndustry");
    p.Screenshot("industry");
    const TFaction& player = *GameSim->PlayerFaction;

    EXPECT_EQ(player.Population.PopMarketPercs, released) << "looking changes nothing";
    const auto figure = [](int slot, int row) { // "1,234", "+12", or a dash for nothing
        std::string text = Dataset[slot + row];
        std::erase(text, ',');
        return std::atoi(text.c_str());
    };
    for (int row = 0; row < 24; ++row)
        EXPECT_EQ(figure(996, row), figure(804, row) + figure(852, row) + figure(900, row) + figure(948, row))
            << Dataset[780 + row];

    p.Click("GUIMinistryIndustry.img_Various" + RowOf("merGrain"), Player::Button::Right);
    EXPECT_EQ(player.Population.PopMarketPercs.GetValue(Id("merGrain")), 35);

    p.Click("GUIMinistryIndustry.btnGoods");
    p.Wait(2);
    p.Screenshot("industry-goods");
    const int before = CountActive("merGoods");
    ASSERT_GT(before, 0);
    p.Click("GUIMinistryIndustry.img_StrCities" + RowOf("merGoods"), Player::Button::Right);
    EXPECT_EQ(CountActive("merGoods"), 0);
    p.Click("GUIMinistryIndustry.img_StrCities" + RowOf("merGoods"));
    EXPECT_EQ(CountActive("merGoods"), before);

    p.Click("GUIMinistryIndustry.btnFactories");
    EXPECT_EQ(CountActive("merGoods"), 0);
    EXPECT_FALSE(Get<TZekGraphicButton>("btnFactories").Checked);
    p.Click("GUIMinistryIndustry.btnFactories");
    EXPECT_EQ(CountActive("merGoods"), before);

    const auto converted = [&] { return player.GetCurrentConversionPercentage(Id("merMinerals")); };
    p.Click("GUIMinistryIndustry.btnConvertAmmo");
    EXPECT_EQ(converted(), 0);
    p.Click("GUIMinistryIndustry.btnConvertAmmo");
    EXPECT_EQ(converted(), 20);
    for (const char* conversion : {"btnConvertFood", "btnConvertGold", "btnConvertSupply"})
        EXPECT_TRUE(p.IsDrawn(Concat("GUIMinistryIndustry.", conversion)));

    const int most = player.GetMaxTax(Tax::Pop);
    Get<TZekTrackBar>("trk_PopTaxes").SetPosition(most);
    EXPECT_EQ(player.GetPopTax(), most);
    const TDoubleList levels = player.Economy.TaxLevels;
    Get<TZekTrackBar>("trk_IncomeTaxes").SetPosition(1);
    EXPECT_EQ(player.GetIncomeTax(), 0) << "there is no income tax in peace";
    EXPECT_EQ(player.Economy.TaxLevels, levels) << "and it will begin as high as ever";

    p.Click("GUIMinistryIndustry.img_ProdOption1");
    p.Wait(2);
    p.Screenshot("industry-ordered");
    p.Press("Escape");
    const int goods = player.GetResource(Id("merGoods"));
    p.EndTurn();
    EXPECT_GT(GameSim->PlayerFaction->GetResource(Id("merGoods")), goods);
    EXPECT_EQ(GameSim->PlayerFaction->GetPopTax(), most);
}

TEST(Industry, AGoodOfBothPagesForWhichThereIsNoPlaceOnTopStandsAmongBothKinds) {
    Commander p({1366, 768}, {}, "Narrows", [](TGameFiles& game) {
        const char* coal = "GameData/Merchandises/017.mer";
        game.Write(coal, ReplaceEach(game.Read(coal), "DisplayTab = 2", "DisplayTab = 999"));
    });
    p.Start();
    p.Press("F4");
    p.WaitFor("GUIMinistryIndustry");
    p.Screenshot("industry-coal-twice");
    for (const int half : {0, 1}) {
        int shown = 0;
        for (int row = 2 + half; row < 24; row += 2)
            shown += Dataset[780 + row] == Merchandises.Get(Id("merCoal"))->ImageSmall;
        EXPECT_EQ(shown, 1) << half;
    }
}

TEST(Industry, GoodsAreMadeIntoOthersWhileTheirSwitchIsOn) {
    constexpr int before = 100;
    constexpr std::pair<const char*, int> goods[] = {
        {"merFish", 70},     {"merCattle", 80}, {"merPreservedFood", 130}, // of both, and a fifth goes to the depots
        {"merMinerals", 80}, {"merSupply", 90},                            // so they do themselves
        {"merAmmo", 90},     {"merGold", 80}};
    Commander p({1366, 768});
    p.Start();
    const auto endTurn = [&] {
        const int turn = GameSim->CurrentTurn;
        p.Press("Ctrl+F9");
        p.WaitUntil("the first day", [] { return GameSim->Host->Day > 0; }, 8000);
        TFaction& nation = Nation("CDV");
        for (const auto& [good, after] : goods) nation.ChangeResource(Id(good), before - nation.GetResource(Id(good)));
        p.WaitForNextTurn(turn);
    };
    endTurn();
    for (const bool on : {false, true}) {
        p.Press("F4");
        p.WaitFor("GUIMinistryIndustry");
        for (const char* name : {"btnConvertFood", "btnConvertGold", "btnConvertSupply", "btnConvertAmmo"}) {
            if (Get<TZekGraphicButton>(name).Checked != on) p.Click(Concat("GUIMinistryIndustry.", name));
            EXPECT_EQ(Get<TZekGraphicButton>(name).Checked, on) << name;
        }
        p.Press("Escape");
        endTurn();
        for (const auto& [good, after] : goods)
            EXPECT_EQ(GameSim->PlayerFaction->GetResource(Id(good)), on ? after : before) << good;
    }
}

TEST(Industry, AMeasureIsPaidForAndCarriedOut) {
    Commander p({1366, 768});
    p.Start();
    p.Press("F4");
    p.WaitFor("GUIMinistryIndustry");
    const int crowns = AssetMerchandise[Asset::Money], left = GameSim->PlayerFaction->GetBalanceValue(crowns);
    p.Click("GUIMinistryIndustry.img_ProdOption2");
    EXPECT_EQ(GameSim->PlayerFaction->GetBalanceValue(crowns), left - 40) << "the price is kept back";
    p.Press("Escape");
    p.EndTurn();
    EXPECT_TRUE(FindNews("steel that the crown ordered"));
}

} // namespace
