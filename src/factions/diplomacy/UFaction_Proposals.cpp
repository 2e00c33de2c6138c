// Which diplomatic options a faction may propose to another.
#include "factions/UFaction.h"

#include "factions/diplomacy/UDiplomacy.h"
#include "factions/military/ULendings.h"
#include "game/UGameSim.h"
#include "settings/USettings.h"

namespace {

/// A subdued minor with so many alliances listens to its allies only.
constexpr int AlliancesOfSatellite = 2;

/// Who has the forces that the treaty lends; nobody when it lends none.
const TFaction* GetBorrower(const TDiploObject& treaty, const TLending& lending) {
    const TDiplomacyDef& option = *treaty.GetDefinition();
    return option.HasAttribute(lending.Get)    ? treaty.GetFromFaction()
           : option.HasAttribute(lending.Give) ? treaty.GetToFaction()
                                               : nullptr;
}

/// It would only send home troops or ships, and none are lent.
bool ReturnsNobody(const TDiplomacyDef& option, const TFaction& sender, const TFaction& target) {
    const TDiploObjects ended = sender.GetTreatyAttribWith(target, option.RemByAttribs.Text());
    bool returns = false;
    for (const TLending& lending : Lendings)
        for (const auto& [attribute, holder, owner] :
             {std::tuple(lending.GetBack, &target, &sender), std::tuple(lending.GiveBack, &sender, &target)}) {
            if (!option.HasAttribute(attribute)) continue;
            const auto concerns = [&, holder = holder](const TDiploObject* treaty) {
                const TFaction* borrower = GetBorrower(*treaty, lending);
                return !borrower || borrower == holder;
            };
            if (HasForcesOf(*holder, *owner, lending.Kind) || std::ranges::any_of(ended, concerns)) return false;
            returns = true;
        }
    return returns;
}

/// Two factions and what stands between them.
class TProposalTests {
public:
    TProposalTests(const TFaction& sender, const TFaction& target)
        : Sender(sender), Target(target), War(sender.GetWarObject(target)),
          InEffect(GameSim->DiploObjects->FetchDiploObjectsBiDir(sender, target)) {}

    bool IsInEffect(const TDiplomacyDef& option) const {
        return std::any_of(InEffect.begin(), InEffect.end(), [&](const TDiploObject* object) {
            return object->DefUID == option.UID && (object->FromFactionUID == Sender.UID || !option.Bidirectional);
        });
    }

    /// The reason, for the log; nothing when the option passes.
    const char* FindRefusal(const TDiplomacyDef& option) const {
        if (const char* refusal = FindPendingRequest(option)) return refusal;
        if (const char* refusal = FindUnfitSender(option)) return refusal;
        if (War && War->GetBalanceFor(Sender) < option.MinWarscore)
            return "Skipped: Warscore of current war too low (and there is a war).";
        if (War && War->GetBalanceFor(Sender) > option.MaxWarscore)
            return "Skipped: Warscore of current war too high (and there is a war).";
        if (!TDiplomacy::MeetsPrerequisites(Sender, Target, option)) return "Skipped: MustHaveAttribs";
        if (option.Has(DiploTrait::DOW) && !Target.IsTribal() && !Sender.HasCBAgainst(Target))
            return "Skipped: Has DOW attribute and lacks CB";
        // A tribe that dislikes a nation fights without a declaration, and without a cause.
        if ((option.Has(DiploTrait::DOW) || option.Has(DiploTrait::CB)) && Sender.IsAtWarWith(&Target))
            return "Skipped: They are at war already.";
        if (ReturnsNobody(option, Sender, Target)) return "Skipped: There are no lent forces that it could send home.";
        return nullptr;
    }

    bool TargetIsSatelliteOfOthers() const {
        return Target.IsSubduedMinor() && !Sender.IsMilitaryAllyOf(Target) &&
               CountOf(Target.GetMilitaryAllies()) >= AlliancesOfSatellite;
    }

private:
    const char* FindPendingRequest(const TDiplomacyDef& option) const {
        if (Sender.Diplomacy.Outgoing->FindByTarget(Target, option.UID)) return "Skipped: Already sent this turn.";
        if (Target.Diplomacy.Incoming->FetchDiploObjectUniDir(Sender, Target, option.UID))
            return "Skipped: Already sent last turn - waiting for reply.";
        if (!option.Bidirectional && Sender.Diplomacy.Incoming->FetchDiploObjectUniDir(Target, Sender, option.UID))
            return "Skipped: Already in our list of reply-to-do this turn and one allowed per couple of faction.";
        return nullptr;
    }

    const char* FindUnfitSender(const TDiplomacyDef& option) const {
        if (Sender.GetRulerImperialism() < option.MinImperialism)
            return "Skipped: Imperialism of faction ruler too low.";
        if (Sender.GetRulerDiplomacy() < option.MinDiplomacy) return "Skipped: Diplomacy of faction ruler too low.";
        if (Sender.GetRulerAdministration() < option.MinAdministration)
            return "Skipped: Administration of faction ruler too low.";
        const std::string& tag = Sender.GetTag();
        if ((!option.MustBeThisFacTag.empty() && !ContainsStr(option.MustBeThisFacTag, tag)) ||
            ContainsStr(option.MustNotBeThisFacTag, tag))
            return "Skipped: The faction tag is not allowed.";
        return nullptr;
    }

    const TFaction& Sender;
    const TFaction& Target;
    const TDiploObject* War;
    TDiploObjects InEffect;
};

bool IsOffered(const TDiplomacyDef& option, int kind) {
    return option.Kind != DiploKind::NeverOffered && (option.Kind == DiploKind::AlwaysOffered || option.Kind == kind);
}

} // namespace

bool TDiplomacy::MeetsPrerequisites(const TFaction& first, const TFaction& second, const TDiplomacyDef& option) {
    const TDiploObjects inEffect = GameSim->DiploObjects->FetchDiploObjectsBiDir(first, second);
    auto isInEffect = [&](const TAttributes::TEntry& entry) {
        return std::any_of(inEffect.begin(), inEffect.end(), [&](const TDiploObject* object) {
            return object->GetDefinition()->GetAttributeLevel(entry.Tag) >= entry.Value;
        });
    };
    const auto& needed = option.MustHaveAttribs.Entries();
    const auto& excluded = option.MustNotHaveAttribs.Entries();
    return std::all_of(needed.begin(), needed.end(), isInEffect) &&
           std::none_of(excluded.begin(), excluded.end(), isInEffect);
}

std::vector<const TDiplomacyDef*> TFaction::GetAvailableDiploObjects(const TFaction& target, int kind) const {
    const TProposalTests tests(*this, target);
    const bool outOfReach = target.IsRebelOrNeutral() || tests.TargetIsSatelliteOfOthers();
    std::vector<const TDiplomacyDef*> available;
    for (const TDiplomacyDef* option : DiplomacyDefs) {
        if (!IsOffered(*option, kind) || tests.IsInEffect(*option)) continue;
        const char* refusal = tests.FindRefusal(*option);
        if (!refusal && outOfReach) continue;
        if (!refusal) available.push_back(option);
        TDiplomacy::Log({"GetAvailableDiploObjects:", "Sender:", GetName(), "Receiver:", target.GetName(),
                         "DD:", option->UID, option->Name, refusal ? refusal : "*** Adding DI ***"});
    }
    return available;
}

bool TFaction::IsSubduedMinor() const {
    return GetKind() == FactionKind::Minor && (diMinorAsSubdued || Diplomacy.PotentialSatellite == 1);
}
