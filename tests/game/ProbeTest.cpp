#include "SampleNations.h"
#include "factions/UColonialModule.h"
#include "factions/UDiploObject.h"
#include "factions/UEconomy.h"
#include "factions/UResearch.h"
#include "factions/URuler.h"
#include "rules/UMerchandise.h"
#include "world/UWeather.h"
#include <iostream>
using std::cout;
static void Dump(bool msgs) {
    cout << "=== turn " << GameSim->CurrentTurn << " last " << GameSim->LastTurn << "\n";
    for (TFaction* f : *GameSim->Factions) {
        cout << f->GetTag() << " ai" << f->AILevel << " groups " << f->Groups.Count() << " :";
        for (auto* m : Merchandises)
            if (int n = f->GetResource(m->UID)) cout << " " << m->Name << "=" << n;
        f->CalcPopNeeds();
        cout << "\n  needs";
        for (int k = 0; k < 3; ++k)
            cout << " " << f->Population.Needs.Total[0][k] << "+" << f->Population.Needs.Lost[k];
        cout << " cont " << f->GetAvgContentmentPerc(PopRegions::NationalOnly) << " mil "
             << f->GetAvgMilitantismPerc(PopRegions::NationalOnly) << " edu "
             << f->GetAvgEducationPerc(PopRegions::NationalOnly) << " nat " << f->GetNationalRegions().ToStr()
             << " states " << f->Trade.TradeAreaStates.Serialize() << " res";
        for (auto* r : *f->Research) cout << " " << r->UID << ":" << r->Progress;
        for (auto* r : *f->Rulers) cout << " " << r->Name;
        cout << " state " << (int)f->Victory.State << "\n";
        if (msgs && f->UID > 2) {
            for (auto* e : *f->Events)
                cout << "     [" << e->SubType << " " << e->Title << "] " << e->GetDisplayText().substr(0, 170) << "\n";
            for (auto* s : f->ListStructures())
                if (s->HasOutputs())
                    cout << "     S " << s->Name << " r" << s->GetRegionUID() << " act " << s->IsActive() << " eff "
                         << s->GetOutputEfficiency() << " tr " << s->GetTransportCoeff() << " rul "
                         << s->GetRulerFactor() << " " << s->BuildOutputList().Serialize() << "\n";
        }
    }
    GameSim->Colonies->CheckTribalRevolts();
    for (int r = 19; r <= 36; ++r) {
        if (r > 24 && r < 31) continue;
        auto& c = GameSim->Regions->GetItem(r);
        cout << c.Name << " own " << (c.Owner ? c.Owner->GetTag() : "-") << " cont " << c.Contentment << " mil "
             << c.Militancy << " beh " << c.PopBehaviour << " risk " << GameSim->Colonies->GetRevoltRisk(r) << " found "
             << c.ResourcesFound.Serialize();
        for (auto& i : c.Infos)
            if (i.Control || i.Loyalty || i.ColonialCP)
                cout << " " << i.Faction->GetTag() << "(c" << i.Control << " l" << i.Loyalty << " cp" << i.ColonialCP
                     << " s" << i.ColonialStatus << ")";
        cout << "\n";
    }
    for (auto* o : *GameSim->DiploObjects)
        cout << o->GetFromFaction()->GetTag() << ">" << o->GetToFaction()->GetTag() << " " << o->GetName() << " ws"
             << o->Warscore << "; ";
    cout << "\n";
}
TEST_F(SampleNations, Probe1) {
    Dump(false);
    Play();
    Dump(true);
    cout << "OMB";
    for (int r : GameSim->Host->OMBRegions) cout << " " << r;
    cout << "\n";
}
TEST_F(World, Probe2) {
    AllowLog("");
    AIActivated = true;
    StartScenario("Narrows");
    AllAI = true;
    std::map<std::string, int> seen;
    while (!GameSim->IsGameOverTurn()) {
        ASSERT_TRUE(HostTurn());
        if (GameSim->CurrentTurn % 16 == 15) Dump(false);
    }
    Dump(false);
    for (TFaction* f : *GameSim->Factions)
        if (f->UID > 2)
            for (auto* e : *f->Events) ++seen[e->Title.empty() ? Concat(e->SubType) : e->Title.substr(0, 40)];
    for (auto& [k, n] : seen) cout << k << "=" << n << " ";
    cout << "\n";
}
TEST_F(SampleNations, Probe3) {
    auto d = [] {
        for (TFaction* f : *GameSim->Factions) {
            for (auto* g : f->Groups) cout << g->GetName() << "/" << g->CustomName << "@" << g->StartSubSpace << "; ";
            cout << "\n";
        }
    };
    d();
    Play();
    d();
}
TEST_F(SampleNations, Probe4) {
    DeclareWar("CDV", "STU");
    ArrangeOn("1001/06/01");
    Force("CDV", "Far Cruisers").SetPosture(Posture::Offensive);
    SendTo(Force("CDV", "Far Cruisers"), Rgn("SouthernTradeSea"));
    Play();
    cout << "patrol " << Force("CDV", "Far Cruisers").GetPatrolValue() << " ev "
         << Force("STU", "Pearl Merchants").GetEvasionValue() << " h " << OMBHandlingPercent() << "\n";
    for (int i = 0; i < 3; ++i) {
        Play(1);
        auto* m = FindForce("STU", "Pearl Merchants");
        auto* c = FindForce("CDV", "Far Cruisers");
        cout << (m ? m->GetTotalHits() : 0) << " " << (c ? c->StartSubSpace : 0) << " " << (c ? c->GetTotalHits() : 0)
             << "\n";
    }
    for (auto& t : Told("STU", MessageType::SeaExchange))
        if (ContainsStr(t, "Privateer")) cout << t << "\n";
}
