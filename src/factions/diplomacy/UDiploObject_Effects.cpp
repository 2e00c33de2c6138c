// What happens when a diplomatic object takes effect.
#include "factions/diplomacy/UDiploObject.h"

#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiploPoints.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/diplomacy/UPeaceSettlement.h"
#include "factions/diplomacy/UTribes.h"
#include "factions/military/ULendings.h"
#include "forces/UForceTypes.h"
#include "foundation/UGuard.h"
#include "foundation/lists/UListQueries.h"
#include "foundation/maths/UDice.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "world/UTriggeredScript.h"

namespace {

constexpr const char* Operation = "TDiploObject.ApplyGameEffects";

/// What a supporter of the victim thinks worse of an aggressor.
constexpr int SupporterAnger = 25;
/// Each such supporter costs this fraction of the aggressor's victory points.
constexpr int BackfireDivisor = 100;

class TEffects {
public:
    TEffects(TDiploObject& object, TDiploObjectList& inEffect)
        : Object(object), InEffect(inEffect), Option(Need(object.GetDefinition(), "option")),
          First(Need(object.GetFromFaction(), "first party")), Second(Need(object.GetToFaction(), "second party")) {}

    void Run() {
        ChangeStanding();
        AddFollowUp();
        if (!Option.ScriptName.empty()) Object.TriggerScript(Option.ScriptFileName, Option.ScriptName, Second, First);
        if (Option.Has(DiploTrait::PeaceIE) && !MakePeace()) return;
        RemoveSuperseded();
        if (Option.Has(DiploTrait::DOW)) BeginWar();
        for (const TLending& lending : Lendings) LendAndReturn(lending);
        if (Option.HasAttribute("*SynchDefTreaty*")) ShareAllies();
    }

private:
    void ChangeStanding() {
        if (Option.PrestigeChgSuccess != 0)
            for (TFaction* party : {&First, &Second}) ChangeVPByDiplomacy(*party, Option.PrestigeChgSuccess);
        if (Option.RelChangeInitial != 0) ChangeRelations(First, Second, RandomRound(Option.GetRelChangeAtOnce()));
    }

    /// A declaration adds its war, a peace proposal its treaty; the terms pass on to what is added.
    void AddFollowUp() {
        const std::string& attributes = Option.AddByAttribs.Text();
        for (const TDiplomacyDef* added : DiplomacyDefs) {
            const DiploDirection direction = added->Reciprocal ? DiploDirection::BothWays : DiploDirection::OneWay;
            if (!added->HasAnyAttribute(attributes) || First.HasTreatyAttribWith(Second, attributes, 1, direction))
                continue;

            THost::Log({Operation, "Adding", added->Name, "between", First.GetName(), Second.GetName()});
            TDiploObject& followUp =
                InEffect.AddFromStruc(TDiploObjectStruc::Starting(First, Second, *added, DiploState::InEffect));
            followUp.Terms = std::exchange(Object.Terms, {});
            followUp.Warscore = std::exchange(Object.Warscore, 0);
            followUp.ApplyGameEffects(InEffect);
            return;
        }
    }

    /// False when the terms do not fit the outcome of the war.
    bool MakePeace() {
        const TDiploObject* war = First.GetWarObject(Second);
        if (!war) {
            LogMsg({Operation, "Peace proposal, without a War found between", First.GetName(), Second.GetName()},
                   Error);
            SeparateForces();
            return false;
        }
        TPeaceSettlement settlement(Object, *war);
        // Armies go home by the new borders: who is given a town keeps his garrison there.
        const bool fits = settlement.PayAndCede();
        SeparateForces();
        if (!fits) return false;
        settlement.Conclude();
        ReleaseFriends(First, Second);
        ReleaseFriends(Second, First);
        return true;
    }

    void SeparateForces() {
        GameSim->Diplomacy->WithdrawFromEachOther(First, Second);
        // A tribe would fight on while it dislikes the other side.
        if ((First.IsTribal() || Second.IsTribal()) && First.GetRelationship(Second) < 1)
            First.AlterRelationship(Second, 1, RelationChange::Set);
    }

    bool Supports(const TFaction& third, const TFaction& victim) const {
        return InEffect.Holds(third.UID, victim.UID, DiploTrait::DipSupport);
    }

    bool StandsBy(const TFaction& third, const TFaction& victim) const {
        return Supports(third, victim) || third.HasTreatyAttribWith(victim, "*Military*", 2);
    }

    /// Nobody is blamed for standing aside from a war that is over. One call serves for all friends of theirs whom the
    /// attacker has fallen upon.
    void ReleaseFriends(TFaction& attacker, const TFaction& victim) {
        const TDiploObjects wars = attacker.GetTreatyAttribWithAny("*War*");
        for (const TDiploObject* call : attacker.GetTreatyAttribWithAny("*AutoCBPen*")) {
            TFaction& friendOfVictim = *call->GetFromFaction();
            const bool isCalledByAnother = AnyWhere(wars, [&](const TDiploObject& war) {
                const TFaction& other = *war.GetToFaction();
                return &other != &attacker && &other != &victim && StandsBy(friendOfVictim, other);
            });
            if (&friendOfVictim == &attacker || !StandsBy(friendOfVictim, victim) || isCalledByAnother) continue;
            TellOfDiplomacy(friendOfVictim, News::OurRightExpired, {call->GetName(), attacker.GetName()});
            InEffect.Remove(call);
        }
    }

    /// The news that a cause for war is over would read as if the war were off, and that of a pact as if the alliance
    /// were. Peace is news enough of the end of a war.
    bool Fulfils(const TDiploObject& old) const {
        return (Option.Has(DiploTrait::DOW) && old.Has(DiploTrait::CB)) ||
               (Option.Has(DiploTrait::Military) && old.Has(DiploTrait::Military)) ||
               (Option.Has(DiploTrait::PeaceIE) && old.Has(DiploTrait::War));
    }

    void RemoveSuperseded() {
        const TDiploObjects superseded = First.GetTreatyAttribWith(Second, Option.RemByAttribs.Text());
        for (auto next = superseded.rbegin(); next != superseded.rend(); ++next) {
            const TDiploObject& old = **next;
            if (&old == &Object) continue;
            THost::Log({Operation, "Removing", old.GetName(), "between", old.GetFromFaction()->GetName(),
                        old.GetToFaction()->GetName()});
            if (!Fulfils(old)) TellPartiesOfObject(old, News::TreatyOver, News::TreatyOver);
            InEffect.RemoveCharged(First, old, old.CostsToEnd() ? ChargeCosts::Yes : ChargeCosts::No);
        }
    }

    void BeginWar() {
        Object.Terms = Concat(First.UID, '&', Second.UID);
        if (First.GetRelationship(Second) > Relationship::Hostile)
            First.AlterRelationship(Second, Relationship::Hostile, RelationChange::Set);

        for (TFaction* third : *GameSim->Factions) {
            if (third->IsTribal() || third == &First || third == &Second) continue;
            if (!StandsBy(*third, Second)) continue;
            // Nobody is blamed for a war that his own peace treaty forbids him.
            const bool isBound = InEffect.Joins(third->UID, First.UID, DiploTrait::PeaceIE);
            if (!isBound && !third->IsAtWarWith(First) && third->GiveCBAgainst(First, "*AutoCBPen*"))
                TellOfCall(*third);
            if (Supports(*third, Second)) AngerSupporter(*third);
        }
    }

    void TellOfCall(TFaction& third) const {
        const TDiplomacyDef& call = Need(DiplomacyDefs.GetByAttribute("*AutoCBPen*"), "call to war");
        TellOfDiplomacy(third, News::CauseByAttackOnFriend,
                        {Second.GetName(), First.GetName(), Concat(std::max(call.GetCostOfRunningOut(third), 0))});
    }

    void AngerSupporter(TFaction& supporter) {
        supporter.AlterRelationship(First, -SupporterAnger, RelationChange::Add);
        const int loss = First.GetVP() / BackfireDivisor;
        ChangeVPByDiplomacy(Second, -loss);
        TellOfDiplomacy(supporter, News::OurFriendAttacked,
                        {First.GetName(), Second.GetName(), First.GetName(), Concat(loss)});
        TellOfDiplomacy(First, News::AttackAngersFriend, {supporter.GetName(), Second.GetName(), Concat(loss)});
        TellOfDiplomacy(Second, News::AttackedInSpiteOfFriend, {First.GetName(), supporter.GetName(), Concat(loss)});
    }

    void LendAndReturn(const TLending& lending) {
        auto announce = [](const TNewsKind& news, const TFaction& from, const TFaction& to, int units) {
            if (units > 0) TGameEvents::AddMessageToAll(news, NoUID, {from.GetName(), to.GetName(), Concat(units)});
        };
        if (const bool gets = Option.HasAttribute(lending.Get); gets || Option.HasAttribute(lending.Give)) {
            TFaction& receiver = gets ? First : Second;
            TFaction& giver = gets ? Second : First;
            const int strength = giver.GetPowerValue(lending.Power);
            announce(lending.Sent, giver, receiver,
                     giver.LeaseGroups(receiver, strength, lending.Flags, lending.Kind, DryRun::No).UnitsMoved);
        }
        if (const bool gets = Option.HasAttribute(lending.GetBack); gets || Option.HasAttribute(lending.GiveBack)) {
            TFaction& owner = gets ? First : Second;
            TFaction& holder = gets ? Second : First;
            announce(lending.Returned, holder, owner, owner.GetBackUnits(holder, lending.Kind));
        }
    }

    /// The allies of each party become allies of the other.
    void ShareAllies() {
        auto bringTogether = [](TFaction& third, const TFaction& ally, const TFaction& stranger) {
            if (&third == &ally || &third == &stranger || !third.IsMilitaryAllyOf(ally) || third.IsAtWarWith(stranger))
                return;
            if (third.GiveDefTreatyWith(stranger, "*BasicDefTreaty*"))
                TGameEvents::AddMessageToAll(News::AllianceMade, NoUID, {third.GetName(), stranger.GetName()});
        };
        for (TFaction* third : *GameSim->Factions) {
            if (third->IsTribal()) continue;
            bringTogether(*third, Second, First);
            bringTogether(*third, First, Second);
        }
    }

    TDiploObject& Object;
    TDiploObjectList& InEffect;
    const TDiplomacyDef& Option;
    TFaction& First;
    TFaction& Second;
};

} // namespace

void TDiploObject::ApplyGameEffects(TDiploObjectList& inEffect) {
    if (!inEffect.HasLookup()) {
        LogMsg({Operation, "Apply Game Effects should only be used by the GameSim List"}, Error);
        return;
    }
    Guarded(Operation, [&] { TEffects(*this, inEffect).Run(); });
}

void TDiploObject::TriggerScript(std::string_view fileName, std::string_view eventName, TFaction& second,
                                 TFaction& first) const {
    Guarded("TDiploObject.TriggerScript", [&] {
        const TRegion* capital = first.Territory.CapitalRegion;
        RunTriggeredScript({.FileName = fileName,
                            .EventName = eventName,
                            .Source = GetName(),
                            .Faction = first,
                            .RegionUID = capital ? capital->UID : NoUID,
                            .Partner = &second});
    });
}
