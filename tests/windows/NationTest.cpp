// The windows of the nation, played in the real program, and what the host makes of the orders.
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "factions/politics/UResearch.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UZekBars.h"
#include "host/UHost.h"
#include "support/screen/Commander.h"
#include "support/world/World.h"
#include "windows/UGameStates.h"

namespace {

template <class Widget>
Widget& Get(const std::string& name) {
    return Need(Widgets.Get<Widget>(name), name.c_str());
}

std::string TextOf(const std::string& label) {
    return Get<TZekLabel>(label).GetCaption();
}

/// The button in the row whose label begins with the text.
std::string RowOf(const std::string& labels, std::string_view text, const std::string& buttons) {
    for (int row = 0;; ++row)
        if (TextOf(Concat(labels, row)).starts_with(text)) return Concat(buttons, row);
}

class TDiplomat : public Commander {
public:
    using Commander::Commander;

    void Face(std::string_view nation) { Click(RowOf("GUIDiplomacy.lbListName", nation, "GUIDiplomacy.btnListImg")); }
    void ClickTreaty(std::string_view text) {
        while (true) {
            for (int row = 0; row < 8; ++row)
                if (TextOf(Concat("GUIDiplomacy.lbTreaty", row)).find(text) != std::string::npos)
                    return Click(Concat("GUIDiplomacy.btnTreaty", row));
            Click("GUIDiplomacy.btnListDINext");
        }
    }
    void Propose(std::string_view option) {
        Click("GUIDiplomacy.btTreatyAvailable");
        ClickTreaty(option);
    }
};

TDiploObjectStruc Request(const TFaction& from, std::string_view option) {
    return TDiploObjectStruc::Starting(from, *GameSim->PlayerFaction, *DiplomacyDefs.Get(Id(Concat("dpl", option))),
                                       DiploState::AwaitingAnswer);
}

TEST(Nation, TreatiesAreProposedAnsweredAndEnded) {
    AllowLog("Not built: TMediaLibrarian"); // the music
    TDiplomat p;
    p.Start();
    TFaction& ours = *GameSim->PlayerFaction;
    ours.Diplomacy.Incoming->AddFromStruc(Request(Nation("ORM"), "CommercialTreaty"));
    ours.Diplomacy.Incoming->AddFromStruc(Request(Nation("MRV"), "AskPassage"));
    GameSim->DiploObjects->AddFromStruc(TDiploObjectStruc::Starting(
        ours, Nation("STU"), *DiplomacyDefs.Get(Id("dplDefensivePact")), DiploState::InEffect));

    p.Press("F7");
    p.WaitFor("GUIDiplomacy");
    p.Face("Duchy of Ormivel");
    p.Propose("State Visit");
    p.Screenshot("diplomacy-visit");
    p.Click("GUIDiplomacy.btValidateSend");
    p.Propose("Promise of Support");
    p.Click("GUIDiplomacy.btValidateSend");
    EXPECT_EQ(ours.Diplomacy.Outgoing->Count(), 2);
    p.Click("GUIDiplomacy.btTreatySent");
    p.ClickTreaty("Promise of Support");
    EXPECT_EQ(ours.Diplomacy.Outgoing->Count(), 1);

    p.Click("GUIDiplomacy.btTreatyToReply");
    p.ClickTreaty("Commercial Treaty");
    p.Wait(2);
    p.Screenshot("diplomacy-answer");
    p.Click("GUIDiplomacy.btReplyAcceptTreaty");
    p.ClickTreaty("Request for Passage");
    p.Click("GUIDiplomacy.btReplyRejectTreaty");

    p.Click("GUIDiplomacy.btViewTreatyInEffect");
    p.ClickTreaty("Defensive Pact");
    p.Wait(2);
    p.Screenshot("diplomacy-cancel");
    p.Press("Escape");
    p.EndTurn();

    const TFaction& now = *GameSim->PlayerFaction;
    EXPECT_TRUE(now.HasTreatyAttribWith(Nation("ORM"), "*Commerce*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("MRV"), "*Passage*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("STU"), "*Military*"));
    EXPECT_FALSE(now.HasTreatyAttribWith(Nation("ORM"), "*DipSupport*"));
    p.EndTurn();
    EXPECT_TRUE(GameSim->PlayerFaction->HasTreatyAttribWith(Nation("ORM"), "*State*"));
}

TEST(Nation, APeaceIsDictatedWithinTheWarScore) {
    AllowLog("Not built: TMediaLibrarian"); // the music
    TDiplomat p;
    p.Start();
    DeclareWar("CDV", "MRV");
    GameSim->DiploObjects->ChangeWarBalance(*GameSim->PlayerFaction, Nation("MRV"), 90);
    p.Press("F7");
    p.WaitFor("GUIDiplomacy");
    p.Face("Empire of Mervanth");
    p.Propose("Peace on Our Terms");
    for (int tab = 0; tab < 5; ++tab) {
        p.Click(Concat("GUIDiplomacy.btnPropTab", tab));
        p.Wait(2);
        p.Screenshot(Concat("diplomacy-peace", tab));
    }
}

} // namespace
