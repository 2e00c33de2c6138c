// One diplomatic object: its parties, its costs and its saved record.
#include "factions/diplomacy/UDiploObject.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploPoints.h"
#include "factions/diplomacy/UDiplomacyDef.h"
#include "foundation/files/UBlockText.h"
#include "foundation/files/UDataFaults.h"
#include "foundation/files/UPaths.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/UConvert.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"

namespace {

constexpr int SavedFieldCount = 20;

/// The order of the saved fields.
template <class Record, class Visitor>
void VisitFields(Record& record, Visitor visit) {
    [&](auto&... fields) {
        (visit(fields), ...);
    }(record.FromFactionUID, record.ToFactionUID, record.StartTurn, record.EndTurn, record.DefUID, record.State,
      record.Reserved7, record.SendMargin, record.ReplyMargin, record.Warscore, record.StakeKind, record.Stake,
      record.CrisisItem, record.Staked, record.RefusedOffer, record.LandLost, record.Participants, record.CrisisRounds,
      record.Terms, record.CrisisData);
}

} // namespace

TDiploObjectStruc TDiploObjectStruc::Starting(const TFaction& from, const TFaction& to, const TDiplomacyDef& option,
                                              DiploState state) {
    TDiploObjectStruc record;
    record.FromFactionUID = from.UID;
    record.ToFactionUID = to.UID;
    record.StartTurn = GameSim->CurrentTurn;
    record.EndTurn = GameSim->CurrentTurn + option.DIDuration;
    record.DefUID = option.UID;
    record.State = state;
    return record;
}

TFaction* TDiploObject::GetFromFaction() const {
    return GameSim->Factions->GetFactionByUID(FromFactionUID);
}

TFaction* TDiploObject::GetToFaction() const {
    return GameSim->Factions->GetFactionByUID(ToFactionUID);
}

const TDiplomacyDef* TDiploObject::GetDefinition() const {
    return DiplomacyDefs.TryGet(DefUID);
}

std::string_view TDiploObject::GetName() const {
    const TDiplomacyDef* option = GetDefinition();
    return option ? std::string_view(option->Name) : "Unknown";
}

bool TDiploObject::Has(DiploTrait trait) const {
    const TDiplomacyDef* option = GetDefinition();
    return option && option->Has(trait);
}

TFaction* TDiploObject::GetOtherSide(const TFaction& faction) const {
    if (faction.UID == FromFactionUID) return GetToFaction();
    if (faction.UID == ToFactionUID) return GetFromFaction();
    LogMsg({"TDiploObject.GetOtherSide", faction.GetName(), "not found in DObj", GetName()},
           FullDebug ? Error : Reporting);
    return nullptr;
}

int TDiploObject::GetBalanceFor(const TFaction& faction) const {
    return faction.UID == ToFactionUID ? -Warscore : Warscore;
}

TFaction* TDiploObject::GetWinner() const {
    return Warscore > 0 ? GetFromFaction() : GetToFaction();
}

TFaction* TDiploObject::GetLoser() const {
    return Warscore > 0 ? GetToFaction() : GetFromFaction();
}

bool TDiploObject::CanPayCosts(const TFaction& faction) const {
    const TDiplomacyDef* option = GetDefinition();
    return option && option->CanAfford(faction);
}

void TDiploObject::PayCosts(TFaction& faction) const {
    const TDiplomacyDef* option = GetDefinition();
    if (!option) return;
    // Points can be below 0, where nothing more can be taken.
    ChangeVPByDiplomacy(faction, -std::min(std::max(0, faction.GetVP()), option->PrestigeCost));
    faction.SetDiplomats(std::max(0, faction.GetDiplomats() - option->DiplomatCost));
}

bool TDiploObject::CostsToEnd() const {
    return !Has(DiploTrait::CB);
}

bool TDiploObject::RollSuccess() const {
    const TDiplomacyDef* option = GetDefinition();
    const TFaction* sender = GetFromFaction();
    return option && sender && Dice(100) <= option->GetSuccessChance(*sender);
}

std::string TDiploObject::Serialize() const {
    std::string text(Marker);
    VisitFields(*this, [&]<class Field>(const Field& field) {
        if constexpr (std::same_as<Field, std::string>)
            text += NullIfEmpty(field);
        else
            AppendInt(text, static_cast<int>(field));
        text += '|';
    });
    return text += Marker;
}

bool TDiploObject::UnSerialize(std::string_view text) {
    // These are errors, not critical: the text may come from another player, who must not be able to stop the host.
    if (CountFields(text) != SavedFieldCount) {
        LogMsg({"TDiploObject.UnSerialize",
                "Unable to unserialize the item (wrong number of single elements), string: ", text},
               Error);
        return false;
    }
    Fields fields(text, '|', Collapse::No);
    VisitFields(*this, [&]<class Field>(Field& field) {
        if constexpr (std::same_as<Field, std::string>)
            field = EmptyIfNull(fields.Next());
        else
            field = static_cast<Field>(fields.NextInt());
    });
    BoundNumbers({&SendMargin, &ReplyMargin, &Warscore});
    if (GetDefinition()) return true;
    if (GameSim->Loading && rulDiplomacyMode >= DiplomacyMode::ByTreaties) NoteUndefined(DiplomacyFolder, DefUID);
    LogMsg({"TDiploObject.UnSerialize", "Unknown diplomatic option", DefUID, "in", text}, Error);
    return true;
}
