// What all pages of the ledger share.
#include "windows/lists/ULedgerPage.h"

#include "factions/politics/URuler.h"
#include "rules/URulerDef.h"
#include "windows/UWindowRegistry.h"

TLedgerPage::TLedgerPage(std::string_view form) : TGUIWindow(form) {
    TZekComponentManager::SetupLedgerTabs(form);
}

void TLedgerPage::Init() {
    auto* portrait = Find<TZekImage>("imgRuler", Missing::Ignore);
    if (!portrait) return;
    const TRulerItem* ruler = GameSim->PlayerFaction->Rulers->GetByPosition(RulerPosition::HeadOfState);
    portrait->SetImage(ruler && ruler->GetDefinition() ? ruler->GetDefinition()->ImageSmall : "blank");
}

std::vector<TFaction*> TLedgerPage::FindOtherNations() {
    constexpr int mostOfEachKind = 8;
    using Relation = TFactions::Relation;
    TDoubleList ranked;
    // The last finds those that are hostile without being at war.
    for (const Relation relation : {Relation::Enemy, Relation::Ally, Relation::Neutral, Relation::Any})
        GameSim->Factions->FindStrongests(ranked, relation, *GameSim->PlayerFaction, StrengthKind::All, mostOfEachKind);
    std::vector<TFaction*> nations;
    for (const auto& [index, power] : ranked)
        if (TFaction* nation = GameSim->Factions->Get(index); nation != GameSim->PlayerFaction)
            nations.push_back(nation);
    return nations;
}

std::string TLedgerPage::DescribeRelations(const TFaction& nation) {
    return Concat(nation.GetName(), ", ", GetLocalString("strGUIObj_Relations"), " ",
                  GameSim->PlayerFaction->GetRelationship(nation));
}
