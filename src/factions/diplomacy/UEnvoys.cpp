// Counting the diplomats that are needed and those that are left.
#include "factions/diplomacy/UEnvoys.h"

#include "factions/UFaction.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/lists/UListQueries.h"
#include "rules/UMerchandise.h"

TPriceOfEnding GetPriceOfEnding(const TFaction& faction, const TDiplomacyDef& option, const TFaction& other) {
    TPriceOfEnding price;
    for (const TDiploObject* ended : faction.GetTreatyAttribWith(other, option.RemByAttribs.Text())) {
        if (!ended->CostsToEnd()) continue;
        price.Diplomats += ended->GetDefinition()->DiplomatCost;
        price.Points += ended->GetDefinition()->PrestigeCost;
    }
    return price;
}

int CountDiplomatsFor(const TFaction& faction, const TDiplomacyDef& option, const TFaction& other) {
    return option.DiplomatCost + (option.Unilateral ? GetPriceOfEnding(faction, option, other).Diplomats : 0);
}

int CountFreeDiplomats(const TFaction& faction) {
    int free = faction.GetBalanceValue(AssetMerchandise[Asset::Diplomat]);
    for (const TDiploObject* request : faction.GetSentRequests()) {
        const TDiplomacyDef* option = request->GetDefinition();
        const TFaction* other = request->GetToFaction();
        if (!option || !other) continue;
        // Whoever has our proposal already may say yes before our envoys leave.
        const bool isWithThem = !Contains(*faction.Diplomacy.Outgoing, request);
        free -= isWithThem ? GetPriceOfEnding(faction, *option, *other).Diplomats
                           : CountDiplomatsFor(faction, *option, *other);
    }
    return std::max(0, free);
}
