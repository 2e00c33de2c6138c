// The world economic crisis: it breaks out in one rich nation, spreads through low tariffs, and ends where it began.
#include "foundation/texts/UFigures.h"
#include "host/economy/UEconomyPhase.h"
#include "rules/UFacAttribDef.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

// By social class, from serviles to aristocrats.
constexpr TClassValues ContentmentWhenHit{0, 0, -5, -10, -100, -100};
constexpr TClassValues ContentmentWhenOriginRecovers{0, 0, 3, 5, 100, 100};
constexpr TClassValues ContentmentWhenOver{0, 0, 5, 10, 100, 100};
constexpr TClassValues MilitancyWhileItLasts{0, 1, 2, 2, 5, 5};

constexpr int MoraleLoss = 5, VPLoss = 100, CapitalCityMood = 5;
constexpr int InflationAtOrigin = 20, InflationStep = 5, InflationAtOriginsEnd = 3;
constexpr int MostCapitalLostWhenHit = 1000, MostCapitalLostPerTurn = 250, CapitalRegained = 250;
constexpr int ShortestCrisis = 12;
/// From this tariff on a nation in crisis suffers no further.
constexpr int ShieldingTariff = 50;
/// The value of the trade attribute that keeps a crisis out.
constexpr int ClosedEconomy = 2;

template <class Change>
void ChangeHomeland(const TFaction& faction, Change change, const TClassValues& amounts) {
    for (int regionUID : faction.GetNationalRegions())
        if (TRegionCmn& region = GameSim->Regions->GetItem(regionUID); region.Owner == &faction)
            (region.*change)(amounts, MoodScale::Percent);
}

void ChangeContentment(const TFaction& faction, int inCapital, const TClassValues& byClass) {
    if (const TRegion* capital = faction.GetCapitalRegion())
        capital->GetCmn().SetContentment(capital->GetCmn().Contentment + inCapital);
    ChangeHomeland(faction, &TRegionCmn::ChangeContentmentByClass, byClass);
}

void LowerInflation(TFaction& faction, int points) {
    faction.SetInflation(std::max(0, faction.GetInflation() - points));
}

void Announce(const TNewsKind& news, const TFaction& concerned, const TMessageArgs& texts) {
    const TRegion* capital = concerned.GetCapitalRegion();
    TGameEvents::AddMessageToAllBut(news, capital ? capital->UID : NoUID, texts, nullptr, nullptr, AtTop::Yes);
}

/// A faction's Economy.EconomicCrisis is the turn in which the crisis reached it. The originator keeps that number,
/// negated, after his recovery: it dates the last crisis.
class TWorldCrisis {
public:
    TWorldCrisis() {
        for (TFaction* faction : NationsWithEconomy()) {
            const int since = faction->Economy.EconomicCrisis;
            if (since < 0) {
                Originator = nullptr;
                StartTurn = -since;
                return;
            }
            if (since > 0 && (!Originator || since < StartTurn)) {
                Originator = faction;
                StartTurn = since;
            }
        }
    }

    void RunTurn() {
        LogState();
        if (!Originator && Age() >= iceMinDelayBeforeStart && WorldIsOverheated())
            if (TFaction* faction = DrawOriginator()) BreakOut(*faction);
        if (Originator && Age() >= ShortestCrisis && Age() >= Dice(100)) EndAtOrigin();

        for (TFaction* faction : NationsWithEconomy()) {
            const int since = faction->Economy.EconomicCrisis;
            if (Originator && since == 0 && Catches(*faction))
                SpreadTo(*faction);
            else if (Originator && since > 0 && ShieldingTariff - faction->GetTariffTax() >= Dice(100))
                WeighOn(*faction);
            else if (!Originator && since > 0 && Age() + Round(faction->GetTariffTax() / 5.0) >= Dice(100))
                EndIn(*faction);
        }
    }

private:
    int Age() const { return GameSim->CurrentTurn - StartTurn; }

    void LogState() const {
        if (Originator)
            THost::Log({"Eco Crisis is on, initiator", Originator->GetName(), "since", Age(), "turns."});
        else if (StartTurn > 0)
            THost::Log({"No Eco Crisis going on since", Age(), "turns."});
        else
            THost::Log({"No Eco Crisis ever went on."});
    }

    static bool WorldIsOverheated() {
        double capital = 0;
        int majors = 0, inflation = 0;
        for (const TFaction* faction : *GameSim->Factions) {
            if (faction->GetKind() != FactionKind::Major) continue;
            ++majors;
            capital += faction->GetCapital();
            inflation += faction->GetInflation();
        }
        return capital / NonZero(majors) > iceAvgCapitalStart && inflation / 2 >= Dice(100);
    }

    static TFaction* DrawOriginator() {
        constexpr int TriesPerFaction = 10;
        const int count = GameSim->Factions->Count();
        for (int tries = TriesPerFaction * count; tries > 0; --tries) {
            TFaction* faction = GameSim->Factions->Get(Dice(count) - 1);
            if (faction->GetKind() == FactionKind::Major &&
                (faction->GetInflation() > 0 || faction->GetCapital() >= iceAvgCapitalStart))
                return faction;
        }
        return nullptr;
    }

    static void Hit(TFaction& faction, int capitalLeft, int inflation) {
        const int capital = faction.GetCapital(), points = faction.GetVP(), morale = faction.GetMorale();
        faction.Economy.EconomicCrisis = GameSim->CurrentTurn;
        ChangeContentment(faction, -CapitalCityMood, ContentmentWhenHit);
        faction.SetMorale(faction.GetMorale() - MoraleLoss);
        faction.SetVP(faction.GetVP() - VPLoss);
        faction.History->Record(Stat::VPInternalCrisis, -VPLoss);
        faction.History->Record(Stat::MoraleInternalCrisis, -MoraleLoss);
        faction.SetCapital(capitalLeft);
        faction.SetInflation(faction.GetInflation() + inflation);
        faction.Events->AddMessage(News::EcoCrisisHitsUs, NoUID,
                                   {WriteFigure(capital - faction.GetCapital()), Concat(points - faction.GetVP()),
                                    Concat(morale - faction.GetMorale())});
        faction.Events->MoveLastTo(0); // the news of the crisis follow, and stand above it
    }

    void BreakOut(TFaction& faction) {
        THost::Log({"Crisis is starting from", faction.GetName()});
        const bool isPoor = faction.GetCapital() < iceAvgCapitalStart / 2;
        for (TFaction* other : *GameSim->Factions) other->Economy.EconomicCrisis = 0;
        Originator = &faction;
        StartTurn = GameSim->CurrentTurn;
        Hit(faction, faction.GetCapital() - iceAvgCapitalStart / 2, InflationAtOrigin);
        if (isPoor)
            Announce(News::MoneyLosesWorth, faction, {faction.GetName()});
        else
            Announce(News::BubbleBursts, faction, {faction.GetShortName()});
    }

    void EndAtOrigin() {
        TFaction& faction = *std::exchange(Originator, nullptr);
        faction.Economy.EconomicCrisis = -StartTurn;
        THost::Log({"Crisis has stopped in originator", faction.GetName(), "it lasted", Age(), "turns."});
        Announce(News::EcoCrisisEndsAtItsOrigin, faction, {faction.GetName()});
        ChangeContentment(faction, 0, ContentmentWhenOriginRecovers);
        faction.SetCapital(faction.GetCapital() + CapitalRegained);
        LowerInflation(faction, InflationAtOriginsEnd);
    }

    /// The rich are always exposed, the others only through their inflation.
    bool Catches(const TFaction& faction) const {
        constexpr int NeverRich = 500, RichSpread = 1000;
        if (Age() < 1 || !faction.OwnsAnyRegion()) return false;
        if (NeverRich + Dice(RichSpread) >= faction.GetCapital() && faction.GetInflation() < Dice(100)) return false;
        return Dice(100) > faction.GetTariffTax() && faction.Attributes.GetValue(FacAttrib::Trade) != ClosedEconomy;
    }

    void SpreadTo(TFaction& faction) const {
        constexpr int InflationSparedPerAILevel = 4;
        THost::Log({"Crisis has spread in", faction.GetName(), "it is on since", Age(), "turns."});
        const int capital = faction.GetCapital();
        Hit(faction, std::max(capital - MostCapitalLostWhenHit, Round(capital / 2.0)),
            std::max(0, InflationStep - InflationSparedPerAILevel * faction.AILevel));
        Announce(News::EcoCrisisSpreads, faction, {Originator->GetName(), faction.GetName()});
    }

    void WeighOn(TFaction& faction) const {
        constexpr int CapitalKeptPercent = 90;
        ChangeHomeland(faction, &TRegionCmn::ChangeMilitancyByClass, MilitancyWhileItLasts);
        THost::Log({"Crisis continue in", faction.GetName(), "it is on since", Age(), "turns."});
        const int capital = faction.GetCapital();
        faction.SetCapital(std::max(capital - MostCapitalLostPerTurn, PercentOf(capital, CapitalKeptPercent)));
        LowerInflation(faction, InflationStep);
        faction.Events->AddMessage(News::EcoCrisisGoesOn, NoUID, {WriteFigure(capital - faction.GetCapital())});
        faction.Events->MoveLastTo(0);
    }

    void EndIn(TFaction& faction) const {
        Announce(News::EcoCrisisEnds, faction, {faction.GetName()});
        faction.Economy.EconomicCrisis = 0;
        THost::Log({"Crisis stops in", faction.GetName(), "it started", Age(), "turns ago."});
        ChangeContentment(faction, CapitalCityMood, ContentmentWhenOver);
        faction.SetCapital(faction.GetCapital() + CapitalRegained);
        LowerInflation(faction, InflationStep);
    }

    TFaction* Originator = nullptr; ///< while the crisis is on
    int StartTurn = 0;              ///< of this crisis or the last; 0 when there has been none
};

} // namespace

bool THost::CheckForInternalCrisis() {
    if (GameSim->IsTutorial || rulEconomyMode < RuleMode::Advanced) return true;
    return Phase("CheckForInternalCrisis", [] { TWorldCrisis().RunTurn(); });
}
