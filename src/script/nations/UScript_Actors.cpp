// Actions on game actors, the options of the ministries: offering one, and paying for one.
#include "factions/UFaction.h"
#include "factions/politics/UGameActors.h"
#include "foundation/UActorRecords.h"
#include "foundation/texts/UConvert.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UText.h"
#include "rules/UCosts.h"
#include "script/UActionParams.h"

namespace {

/// False, and nothing changes, for an unknown identifier.
bool SetField(TActorPoolRec& entry, std::string_view identifier, std::string_view value) {
    TCosts& cost = entry.Cost;
    // clang-format off
    const std::pair<std::string_view, int*> numbers[] = {
        {"MAXUSE", &entry.MaxUse}, {"MAXCHOICES", &entry.MaxChoices}, {"RESETFREQ", &entry.ResetFreq},
        {"PARAM1", &entry.Param1}, {"PARAM2", &entry.Param2}, {"PARAM3", &entry.Param3},
        {"MONEY", &cost.Money}, {"CAPITAL", &cost.Capital},
        {"INFLATION", &cost.Inflation}, {"PRICEINC", &cost.Inflation},
        {"CONSCRIPT", &cost.Conscripts}, {"WARSUPPLY", &cost.WSU}, {"WSU", &cost.WSU}, {"MORALE", &cost.Morale},
        {"VP", &cost.VP}, {"PRESTIGE", &cost.VP}, {"VPTOTAL", &cost.VP},
        {"STEEL", &cost.Steel}, {"COAL", &cost.Coal}, {"GOOD", &cost.Mfg}, {"GOODS", &cost.Mfg},
        {"MINERAL", &cost.Minerals}, {"RARE", &cost.Rare}, {"OIL", &cost.Oil},
        {"DIPLOMAT", &cost.Diplomats}, {"ENGAGEMENTPTS", &cost.EP}, {"EP", &cost.EP}, {"FOREIGNENTRY", &cost.FE},
        {"RAILPOOL", &cost.Rail}, {"RIVERPOOL", &cost.Transport}};
    const std::pair<std::string_view, std::string*> texts[] = {
        {"IMAGEID", &entry.ImageID}, {"TITLE", &entry.Title}, {"SUBTYPE", &entry.SubType},
        {"MSGSTRING", &entry.MsgString}, {"TOOLSTRING", &entry.ToolString},
        {"SPARAM1", &entry.SParam1}, {"SPARAM2", &entry.SParam2}, {"SPARAM3", &entry.SParam3},
        {"TEXTCHOICE1", &entry.TextChoice[0]}, {"TOOLCHOICE1", &entry.ToolChoice[0]},
        {"TEXTCHOICE2", &entry.TextChoice[1]}, {"TOOLCHOICE2", &entry.ToolChoice[1]},
        {"TEXTCHOICE3", &entry.TextChoice[2]}, {"TOOLCHOICE3", &entry.ToolChoice[2]},
        {"TEXTCHOICE4", &entry.TextChoice[3]}, {"TOOLCHOICE4", &entry.ToolChoice[3]}};
    // clang-format on
    for (const auto& [name, field] : numbers)
        if (SameText(name, identifier)) {
            *field = ReadNumber(value);
            return true;
        }
    for (const auto& [name, field] : texts)
        if (SameText(name, identifier)) {
            *field = value;
            return true;
        }
    return false;
}

void SetActorPool(TCall& call) {
    const int uid = call.Int(0);
    if (!call.Check(
            call.Count() % 2 == 1,
            {"=> SetActorPool, Specify an ActorUID and then a paired data (eg: an asset identifier and a value). Valid "
             "identifiers are: MaxUse, MaxChoices, ResetFreq, Title, ImageID, MsgString, Money, Conscript, WarSupply, "
             "Morale, VP, TextChoice(1 to 4), ToolChoice(1 to 4), Param(1 to 3), SParam (1 to 3), SubType"}) ||
        !call.NeedFaction("SetActorPool") ||
        !call.Check(Actor::IsComplex(uid), {"=> SetActorPool command, Erroneous Actor UID", uid}))
        return;

    TActorPoolRec entry;
    for (int index = 1; index < call.Count(); index += 2)
        if (const std::string_view identifier = call.Text(index); !SetField(entry, identifier, call.Text(index + 1)))
            call.Report({"=> SetActorPool, passed over the unknown identifier", identifier});
    TFaction& faction = call.Faction();
    faction.SetActorPool(uid, entry);

    if (entry.MaxUse == 0)
        return call.Report(
            {"SetActorPool", faction.GetName(), "Actor Type:", uid, "SubType:", entry.SubType, "has been deleted"});
    call.Report({"SetActorPool", faction.GetName(), "New Actor settings for Actor Type", uid, uid,
                 "SubType:", entry.SubType, "are", "MaxUse:", entry.MaxUse, "MaxChoices:", entry.MaxChoices,
                 "ResetFreq:", entry.ResetFreq, "ImageID", entry.ImageID, "Cost:", AssetsToText(entry.Cost)});
}

/// Gives the words of the report.
std::string_view Pay(TFaction& faction, const TCosts& cost, ForcePayment force) {
    if (faction.CanChangeAssets(cost)) {
        faction.PayAssets(cost);
        return "was paid by faction";
    }
    if (force == ForcePayment::No) return "was NOT paid by faction";
    faction.PayAssets(cost, 0, force);
    return "was paid partially (ForceSpent ON) by faction";
}

void PayOption(TCall& call) {
    call.Check(call.Count() >= 1 && call.Count() <= 3,
               {"=> PayOption, syntax is: PayOption = <GameActorUID> [;<SubType>] [;ForceSpend]"});
    if (!CheckFaction(call)) return;
    const int uid = call.Int(0);
    CheckActorRange(call, "PayOption");

    TFaction& faction = call.Faction();
    const TActorPoolRec entry = faction.GetActorPool(uid, call.Text(1));
    if (entry.Cost == TCosts{})
        return call.Report({"[WARNING] PayOption: Actor Pool not found or is a zero cost actor, so suspicious."});
    const std::string_view outcome = Pay(faction, entry.Cost, ForcePayment{call.Has("FORCESPEND")});
    call.Report({"PayOption :", entry.Title, outcome, faction.UID, faction.GetName(),
                 "Faction assets are:", AssetsToText(ResourceListToCostRecord(faction.GetResourcesList())),
                 "Option costs are:", AssetsToText(entry.Cost)});
}

constexpr TKeyword Keywords[] = {
    {"SetActorPool", InActions, SetActorPool},
    {"ChangeActorPool", InActions, SetActorPool},
    {"PayOption", InActions, PayOption},
};

} // namespace

std::span<const TKeyword> ActorsKeywords() {
    return Keywords;
}
