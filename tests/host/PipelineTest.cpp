// Which phases a turn has, and what a failing one leaves.
#include "factions/UFaction.h"
#include "forces/groups/UGroup.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UPhase.h"
#include "settings/USettings.h"
#include "support/world/World.h"
#include "world/structures/UStructures.h"

#include <map>

namespace {

class Pipeline : public World {
protected:
    /// The labels of the phases that would take place now, each followed by a blank.
    static std::string Due(std::span<const TPhaseRow> phases) {
        std::string labels;
        for (const TPhaseRow& phase : phases)
            if (!phase.Gate || phase.Gate(*GameSim->Host)) labels += Concat(phase.Label, " ");
        return labels;
    }

    static std::map<std::string, std::string> FilesOfTheGame() {
        std::map<std::string, std::string> files;
        for (const std::string& path : FindFiles(JoinPath(SavesFolder, "Test\\*"), Recurse::Yes))
            files[path] = *ReadFileBytes(path);
        return files;
    }
};

} // namespace

TEST_F(Pipeline, SupplyIsTheOnlyThingBeforeTheDaysThatSpeedHostingSkips) {
    const std::string head =
        "CheckStructures CheckRegions CheckGroups CheckUnits UpdatesBeforeGameLogic CheckDiplomacy GiveCasusBelli "
        "CheckTrainingAndUpgrades CheckLeaderPromotion CheckSpecOrders CheckActivation CheckSiege CheckCityDynamic "
        "CheckPopulationDynamic CheckPopMilitantism CheckPopContentment CheckPopContentmentEffects CheckPopEducation "
        "CheckPopEthnicsAndReligions CheckDevelopmentLevel CheckResourcesDiscovery CheckRegionalDecisions "
        "CheckAdvancedRevolts CheckTribalReinforcements CheckStructureScriptsAndSimpleProd CheckIntrinsicProduction "
        "CheckMapAleas ";
    const std::string supply =
        "RenewSimpleSupply CheckAdvSupplyProduction MakeAdvSupplyDistribution CheckSupplyDecay CheckAdvResupplyUnits ";
    const std::string tail =
        "CheckGameActorsTransaction CheckUnitsSupply CheckHarshnessDamage Simple_RecoverHits Advanced_RecoverHits "
        "ApplyHardenedAttrition CheckReplacements CheckPermanentAutoGarrisons GetUnitsFromAllies GrantGHQStackBonus "
        "PayPoliticalCost CheckOMBIncome CheckStructureUpkeepAndProductions CheckResourcesTransactions CalcUpkeepCosts "
        "CheckNational_Colonial_Markets CheckTransportFees CheckOthersTaxes CheckEngagementPtsGain "
        "CheckColonialChanges ";
    EXPECT_EQ(Due(THost::PhasesBeforeTheDays()), head + supply + tail);
    GameSim->Host->SpeedHosting = 1;
    EXPECT_EQ(Due(THost::PhasesBeforeTheDays()), head + tail);
}

TEST_F(Pipeline, ADayHasItsPhasesUnlessHostingIsSpedUp) {
    EXPECT_EQ(Due(THost::PhasesOfADay()),
              "RebuildPathfindersNodes BuildStructures CheckTimeUsingSpecOrders MoveGroups CheckTemporaryAutoGarrisons "
              "CheckBombardment CheckBattles CheckOMBWarfare CheckControl ChangeStrucOwner CheckPillagers "
              "CheckEjectOrCaptureFleets UpdateDailyCohesion CheckSpecOrdersByStep CheckAirRecons RecoverFromTraffic ");

    // Work on a structure shows whether a day has passed.
    SettleNations();
    TStructure& works = Build("CDV", Rgn("Crownharbour"), "Factory");
    works.BuildDaysLeft = 10;
    rulEconomyMode = RuleMode::Simple;
    THost& host = *GameSim->Host;
    host.Hosting = true;
    for (const int speed : {1, 0}) {
        host.SpeedHosting = speed;
        ASSERT_TRUE(host.MakeStep());
        EXPECT_EQ(works.BuildDaysLeft, speed == 0 ? 9 : 10);
    }
}

TEST_F(Pipeline, EventsAndHelpWithReplacementsHaveGatesAfterTheDays) {
    const struct {
        int Speed, Help, EconomyMode;
        bool Events, Helps;
    } cases[] = {{0, 1, 1, true, true}, {1, 0, 1, true, false}, {2, 1, 2, false, false}};
    for (const auto& c : cases) {
        GameSim->Host->SpeedHosting = c.Speed;
        rulUIHelpReplace = c.Help;
        rulEconomyMode = c.EconomyMode;
        EXPECT_EQ(Due(THost::PhasesAfterTheDays()),
                  Concat("PerformStratRedeployments CheckUnFixation CheckAutoDismiss CheckAutoRaise "
                         "DoUnitsSpawningFromAbi CalcGroupsActivations ConvertLoyalties CheckSeniority CheckMortality "
                         "CleanupTempGarrisons AdvanceTurn GiveSeatsBack CalcWeatherPatterns UpdateForcedWeather "
                         "UpdateEntrenchments pre Events ",
                         c.Events ? "CheckEvents " : "",
                         "post Events CheckResearch MakeDiplomatsGain ResetGenericOptionsTransaction "
                         "CheckConscriptsOfficersVariation CheckPowerConsumption CheckMerchandisesConversion "
                         "CheckMerchandisesWastage CheckForInternalCrisis CheckPoliticalSystem ApplyAllyAIRequests ",
                         c.Helps ? "AI Helper Replacements " : "",
                         "CheckVictory NormalizeRegionalData CheckLoyaltyEffects ChangeStrucOwner "
                         "CheckEjectOrCaptureFleets UpdateVariousGameObjects end of turn "));
    }
}

TEST_F(Pipeline, AOneTurnModifierEndsWithItsTurn) {
    AIActivated = false;
    SettleNations();
    StartGame("CDV");
    Nation("CDV").SetOneTurnMod("*forcedmarchmod*", "CDV", NoUID, 20);
    ASSERT_EQ(Nation("CDV").GetOneTurnMod("CDV", NoUID), 20);

    for (const TPhaseRow& phase : THost::PhasesAfterTheDays())
        if (std::string_view(phase.Label) == "AdvanceTurn") ASSERT_TRUE(phase.Run(*GameSim->Host));
    EXPECT_EQ(Nation("CDV").GetOneTurnMod("CDV", NoUID), 0);
}

TEST_F(Pipeline, AFailingPhaseEndsTheHostingByNameAndLeavesTheOldTurn) {
    AIActivated = false;
    SettleNations();
    Raise("CDV", Rgn("Millbend"), {"LineBrigade"});
    const std::string turnFile = StartGame("CDV");
    ASSERT_TRUE(GameSim->OnSaveGame());
    THost& host = *GameSim->Host;

    // The phases run on a world that is broken at the right moment: a group stands in no region.
    const struct {
        int DaysBefore, Speed;
        const char *Phase, *AbortText;
    } cases[] = {{2, 0, "THost.CheckTimeUsingSpecOrders", "MakeStep:CheckTimeUsingSpecOrders 3"},
                 {29, 1, "THost.UpdateVariousGameObjects", "PostHostProcess: ResetGameObjects"}};
    AllowLog("");
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Phase);
        ASSERT_TRUE(GameSim->OnLoadGame_FilePicked(turnFile));
        host.SpeedHosting = 0;
        ASSERT_EQ(GameSim->EndTurn(), EndTurnResult::Hosting);
        const auto before = FilesOfTheGame();
        while (host.Day < c.DaysBefore) ASSERT_TRUE(host.MakeStep());

        host.SpeedHosting = c.Speed;
        TGroup& group = *Nation("CDV").GetGroup(0);
        const std::string name = Concat("Kingdom of Caldrevin ", group.UID, ' ', group.GetName());
        group.SetSpecOrder(SpecialOrder::Sortie, true);
        group.StartSubSpace = 9999;
        EXPECT_FALSE(host.MakeStep());

        EXPECT_FALSE(host.Hosting || GameSim->GameLoaded);
        EXPECT_EQ(CountLogged(c.Phase), 1);
        EXPECT_GT(CountLogged(name), 0);
        EXPECT_EQ(CountLogged(Concat("Hosting aborted while performing ", c.AbortText)), 1);
        EXPECT_TRUE(FilesOfTheGame() == before);
    }
}
