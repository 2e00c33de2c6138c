// Actions on what regions and nations have in store: supplies, productions, merchandises, national assets and taxes.
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "rules/UMerchandise.h"
#include "script/UActionParams.h"
#include "settings/USettings.h"
#include "world/map/URegionDefs.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

namespace {

/// One of the amounts that a keyword adds to a region's record.
struct TRegionAmount {
    const char* Label;
    int TRegionCmn::* Field;
    bool MayBeNegative = false;
};

constexpr TRegionAmount RegionStocks[] = {{"SupplyStock in ", &TRegionCmn::SupplyStock},
                                          {"AmmoStock in ", &TRegionCmn::AmmoStock},
                                          {"PowerStock in ", &TRegionCmn::PowerStock}};

constexpr TRegionAmount RegionProductions[] = {{"(External) Supply Generation in ", &TRegionCmn::SupplyProd, true},
                                               {"(External) Ammo Production in ", &TRegionCmn::AmmoProd, true},
                                               {"(External) Power Points in ", &TRegionCmn::PowerProd, true},
                                               {"(External) Money Generation in ", &TRegionCmn::MoneyProd},
                                               {"(External) War Supply Production in ", &TRegionCmn::WSUProd},
                                               {"(External) Conscripts Points in ", &TRegionCmn::ConsProd}};

bool NeedIntegers(TCall& call, std::string_view name) {
    for (int index = 0; index < call.Count(); ++index)
        if (!call.Check(call.StrictInt(index) != NotANumber,
                        {"=>", name, "command", "One or more amount is not an integer"}))
            return false;
    return true;
}

void AddToRegion(TCall& call, std::span<const TRegionAmount> amounts, std::string_view verb) {
    for (int index = 0; index < CountOf(amounts); ++index) {
        const int change = call.StrictInt(index);
        if (change == 0) continue;
        int& value = call.Region().GetCmn().*amounts[index].Field;
        value = Plus(value, change);
        if (!amounts[index].MayBeNegative) value = std::max(0, value);
        call.Report({amounts[index].Label, call.Region().GetName(), verb, value});
    }
}

void ChangeSupply(TCall& call) {
    const bool complete = call.Check(
        call.Count() == CountOf(RegionStocks),
        {"=> Change Supply command, erroneous number of params, Syntax is: ChangeSupply = GenSupply; Ammo; Power"});
    call.Check(rulSupply == SupplyMode::Stocks, {"=> Change Supply command, not in advanced supply."});
    call.NeedRegion("Change Supply");
    if (complete) NeedIntegers(call, "Change Supply");
    if (call.Failed()) return;

    if (!RegionDefs.IsLandRegion(call.Region().UID))
        return call.Report({"Change Supply Command ignored:", call.Region().GetName(), "is a non land region"});
    AddToRegion(call, RegionStocks, "set to");
}

void ChangeAssetsProd(TCall& call) {
    if (!call.Check(call.Count() == CountOf(RegionProductions),
                    {"=> Change Assets Production command, erroneous number of params, Syntax is: ChangeAssetsProd = "
                     "Supply; Ammo; Power; Money; WSU; Conscript"}) ||
        !call.NeedRegion("Change Assets Production") || !NeedIntegers(call, "Change Assets Production"))
        return;
    const TRegion& region = call.Region();
    if (!RegionDefs.IsLandRegion(region.UID) || !GameSim->Regions->HasStructures(region.UID))
        return call.Report(
            {"Change Assets Production Command ignored:", region.GetName(), "has no structure or is a water region"});
    AddToRegion(call, RegionProductions, "changed to");
}

void ChangeResStock(TCall& call) {
    constexpr int Receivers = 2;
    if (!call.Check(call.Count() >= 2, {"=> ChangeResStock command, erroneous number of params, Syntax is: "
                                        "ChangeResStock = ResAlias; Amount<;FAC1><;FAC2> .."}))
        return;
    const TMerchandise* good = Merchandises.TryGet(call.Int(0, NoUID));
    if (!call.Check(good, {"=> ChangeResStock command, invalid resource UID, found:", call.Int(0, NoUID)})) return;
    const auto giveTo = [&](TFaction& faction, std::string_view who) {
        faction.ChangeResource(good->UID, call.Int(1));
        call.Report(
            {"ChangeResStock command", who, "Resource", good->Name, "changed to", faction.GetResource(good->UID)});
    };

    if (call.Count() == Receivers) {
        if (call.NeedFaction("ChangeResStock")) giveTo(call.Faction(), "(Single Faction),");
    } else if (call.Count() == Receivers + 1) {
        const int kind = call.Int(Receivers, -1);
        if (!call.Check(kind != -1, {"=> ChangeResStock command, Erroneous faction kind", call.Text(Receivers)}))
            return;
        for (TFaction* faction : *GameSim->Factions)
            if (faction->GetKind() == kind) giveTo(*faction, faction->GetName());
    } else {
        for (std::string_view tag : std::span(call.All()).subspan(Receivers))
            if (TFaction* faction = TScriptEngine::GetFactionByTag(tag))
                giveTo(*faction, faction->GetName());
            else
                call.Report({"=> [Warning] ChangeResStock command, Faction not found", tag});
    }
}

// --- National assets

struct TNationalAsset {
    const char* Name;
    int (TFaction::*Get)() const;
    void (TFaction::*Set)(int);
    const char* Points; ///< what the syntax line asks for
    const char* Label;
    int Floor = 0;
};

constexpr TNationalAsset RailPool{"ChangeRailPool", &TFaction::GetRail, &TFaction::SetRail,
                                  "RailPool points given (or substracted)", "New rail pool is"};
constexpr TNationalAsset RiverPool{"ChangeRiverPool", &TFaction::GetTrspt, &TFaction::SetTrspt,
                                   "Riverpool points given (or substracted)", "New river pool is"};
constexpr TNationalAsset MoneyPool{"ChangeMoneyPool", &TFaction::GetMoney, &TFaction::SetMoney,
                                   "Money points given (or substracted) to the current faction",
                                   "New money reserve is"};
constexpr TNationalAsset WSUPool{"ChangeWSUPool", &TFaction::GetWSU, &TFaction::SetWSU,
                                 "WSU points given (or substracted) to the current faction", "New WSU pool is"};
constexpr TNationalAsset ConscriptPool{"ChangeConscriptPool", &TFaction::GetConscripts, &TFaction::SetConscripts,
                                       "Conscripts points given (or substracted) to the current faction",
                                       "New Conscripts pool is"};
constexpr TNationalAsset PriceIncrease{"ChangePriceInc",
                                       &TFaction::GetInflation,
                                       &TFaction::SetInflation,
                                       "Price Increase points given (or substracted) to the current faction",
                                       "New Price Increase index is",
                                       InflationFloor};
constexpr TNationalAsset NationalMorale{"ChangeMorale", &TFaction::GetMorale, &TFaction::SetMorale,
                                        "National Morale points given (or substracted) to the current faction",
                                        "New National Morale is"};

template <const TNationalAsset& asset>
void ChangeAsset(TCall& call) {
    if (!call.Check(call.Count() == 1,
                    {Concat("=> ", asset.Name, ", need to have exactly one parameter: Amount of"), asset.Points}) ||
        !call.NeedFaction(asset.Name))
        return;
    TFaction& faction = call.Faction();
    (faction.*asset.Set)(std::max(asset.Floor, Plus((faction.*asset.Get)(), call.Int(0))));
    call.Report({asset.Name, faction.GetName(), asset.Label, (faction.*asset.Get)()});
}

void ChgFacEngagementPts(TCall& call) {
    call.Check(rulEngagementPts != 0, {"=> ChgFacEngagementPts command, game rule not activated, command ignored"});
    call.Check(call.Count() == 1 || call.Count() == 2,
               {"=> ChgFacEngagementPts: Wrong number of Parameters. Syntax: ChgFacEngagementPts = Value or "
                "ChgFacEngagementPts = esvIntVar; Modifier in per cent"});
    call.NeedFaction("ChgFacEngagementPts");
    if (call.Failed()) return;

    int change = call.Count() == 2 ? 0 : call.Int(0);
    if (call.Count() == 2) {
        if (!call.Check(TScriptEngine::IsExposedVar(call.Text(0)),
                        {"=> ChgFacEngagementPts: Parameter not recognized as an exposed var", call.Text(0)}))
            return;
        change = RandomRound(double(call.IntOrVar(0)) * call.Int(1) / 100);
    }
    TFaction& faction = call.Faction();
    faction.SetEP(std::max(0, Plus(faction.GetEP(), change)));
    call.Report({"ChgFacEngagementPts", faction.GetName(), "New Nb. of Engagement Points are", faction.GetEP()});
}

// --- Taxes. The first parameter of both keywords is not read.

bool NeedTaxPairs(TCall& call) {
    return call.Check(call.Count() % 2 == 1,
                      {Concat("=> ", call.Keyword, ", Specify a list of paired data: Tax alias (UID) and then value")});
}

void SetTax(TCall& call, TFaction& faction, int tax, int level) {
    if (IsIndexOf(tax, AllTaxes))
        faction.SetTax(AllTaxes[tax], level);
    else
        call.Report({"[WARNING]", call.Keyword, "command, Erroneous Tax identifier:", tax});
}

void SetTaxes(TCall& call) {
    if (!NeedTaxPairs(call) || !call.NeedFaction("SetTaxes")) return;
    for (const auto& [tax, level] : ReadPairs(call, 1)) {
        call.Report({"SetTaxes, Tax", tax, "set to", level});
        SetTax(call, call.Faction(), tax, level);
    }
}

void SetAllFacTaxes(TCall& call) {
    if (!NeedTaxPairs(call)) return;
    for (const auto& [tax, level] : ReadPairs(call, 1)) {
        call.Report({"SetAllFacTaxes, Tax", tax, "set to", level, "for all factions."});
        for (TFaction* faction : *GameSim->Factions) SetTax(call, *faction, tax, level);
    }
}

constexpr TKeyword Keywords[] = {
    {"ChangeSupply", InActions, ChangeSupply},
    {"ChangeAssetsProd", InActions, ChangeAssetsProd},
    {"ChangeResStock", InActions, ChangeResStock},
    {"ChangeRailPool", InActions, ChangeAsset<RailPool>},
    {"ChangeRiverPool", InActions, ChangeAsset<RiverPool>},
    {"ChangeMoneyPool", InActions, ChangeAsset<MoneyPool>},
    {"ChgMoneyPool", InActions, ChangeAsset<MoneyPool>},
    {"ChangeWSUPool", InActions, ChangeAsset<WSUPool>},
    {"ChangeConscriptPool", InActions, ChangeAsset<ConscriptPool>},
    {"ChangePriceInc", InActions, ChangeAsset<PriceIncrease>},
    {"ChangeFacMorale", InActions, ChangeAsset<NationalMorale>},
    {"ChgFacEngagementPts", InActions, ChgFacEngagementPts},
    {"SetTaxes", InActions, SetTaxes},
    {"SetAllFacTaxes", InActions, SetAllFacTaxes},
};

} // namespace

std::span<const TKeyword> StocksKeywords() {
    return Keywords;
}
