// Treaties that come about without a request, and the partners and opponents that treaties make.
#include "factions/UFaction.h"

#include "factions/UFactions.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "settings/USettings.h"
#include "world/regions/URegionRecord.h"
#include "world/views/URegion.h"

namespace {

struct TGrantTexts {
    const char* Operation;
    const char* NoOption;
    const char* Preposition;
};

bool PutInEffect(const TFaction& from, const TFaction& to, std::string_view attribute, const TGrantTexts& texts) {
    const TDiplomacyDef* option = DiplomacyDefs.GetByAttribute(attribute);
    if (!option) {
        LogMsg({texts.Operation, texts.NoOption}, Error);
        return false;
    }
    GameSim->DiploObjects->AddFromStruc(TDiploObjectStruc::Starting(from, to, *option, DiploState::InEffect));
    THost::Log({texts.Operation, "Adding", option->Name, ":", from.GetName(), texts.Preposition, to.GetName()});
    return true;
}

std::vector<TFaction*> PartnersBy(const TFaction& faction, std::string_view attribute) {
    std::vector<TFaction*> partners;
    for (const TDiploObject* object : faction.GetTreatyAttribWithAny(attribute))
        partners.push_back(object->GetOtherSide(faction));
    return partners;
}

TBlocPower SumPower(const std::vector<TFaction*>& factions) {
    TBlocPower sum{.Factions = CountOf(factions)};
    for (const TFaction* faction : factions) {
        sum.LandAir += faction->Power.LandAir;
        sum.Naval += faction->Power.Naval;
    }
    return sum;
}

} // namespace

bool TFaction::DeclareWarTo(TFaction& other) {
    if (!GetWarObject(other)) return false;
    const TDiplomacyDef* peace = DiplomacyDefs.GetByAttribute("*PeaceIE*");
    if (!peace) {
        LogMsg({"TFaction.DeclareWarTo", "Unable to find a Peace in effect item in DB."}, Error);
        return false;
    }
    // It binds nobody afterwards, but while towns go back it is in effect: nobody plunders them.
    TDiploObjectList& inEffect = *GameSim->DiploObjects;
    TDiploObject& treaty =
        inEffect.AddFromStruc(TDiploObjectStruc::Starting(*this, other, *peace, DiploState::InEffect));
    treaty.ApplyGameEffects(inEffect);
    inEffect.Remove(&treaty);
    return true;
}

bool TFaction::GiveCBAgainst(const TFaction& other, std::string_view optionAttribute) {
    return !HasCBAgainst(other) &&
           PutInEffect(*this, other, optionAttribute,
                       {"TFaction.GiveCBAgainst", "Unable to find the Auto CB item in DB.", "against"});
}

bool TFaction::GiveDefTreatyWith(const TFaction& other, std::string_view optionAttribute) {
    return !IsMilitaryAllyOf(other) &&
           PutInEffect(*this, other, optionAttribute,
                       {"TFaction.GiveDefTreatyWith", "Unable to find the basic defensive treaty item in DB.", "with"});
}

TDiploObject* TFaction::GetWarObject(const TFaction& other) const {
    TDiploObjects wars = GetTreatyAttribWith(other, "*War*");
    if (wars.size() > 1)
        LogMsg({"TFaction.GetWarObject", "At least two wars exist between these factions:", GetName(), other.GetName()},
               FullDebug ? Error : Reporting);
    while (wars.size() > 1) {
        GameSim->DiploObjects->Remove(wars.front());
        wars = GetTreatyAttribWith(other, "*War*");
    }
    return wars.empty() ? nullptr : wars.front();
}

std::vector<TFaction*> TFaction::GetDipSupporters() const {
    std::vector<TFaction*> supporters;
    for (const TDiploObject* support : GetTreatyAttribWithAny("*DipSupport*"))
        if (support->ToFactionUID == UID) supporters.push_back(support->GetFromFaction());
    return supporters;
}

std::vector<TFaction*> TFaction::GetMilitaryAllies() const {
    return PartnersBy(*this, "*Military*");
}

std::vector<TFaction*> TFaction::GetWarOpponents() const {
    return PartnersBy(*this, "*War*");
}

std::vector<TFaction*> TFaction::GetWarEnemies(WarSide side, int minLevel) const {
    std::vector<TFaction*> enemies;
    for (const TDiploObject* war : GetTreatyAttribWithAny("*War*", minLevel)) {
        const WarSide ours = war->FromFactionUID == UID ? WarSide::DeclaredByUs : WarSide::DeclaredOnUs;
        if (side == WarSide::Either || side == ours) enemies.push_back(war->GetOtherSide(*this));
    }
    return enemies;
}

int TFaction::SumSupportersPower() const {
    return SumPower(GetDipSupporters()).LandAir;
}

int TFaction::SumMilitaryAlliesPower() const {
    return SumPower(GetMilitaryAllies()).LandAir;
}

TBlocPower TFaction::SumWarOpponentsPower() const {
    return SumPower(GetWarOpponents());
}

TBlocPower TFaction::SumAlliancePower(IncludeSelf self) const {
    TBlocPower sum = SumPower(GetMilitaryAllies());
    if (self == IncludeSelf::Yes) {
        sum.LandAir += Power.LandAir;
        sum.Naval += Power.Naval;
    }
    return sum;
}

int TFaction::CountExtraMilitaryTreaties() const {
    return CountOf(GetTreatyAttribWithAny("*Military*")) - 1;
}

int TFaction::CountNonWarObjectsWith(const TFaction& other) const {
    TDiploObjects objects = GameSim->DiploObjects->FetchDiploObjectsBiDir(*this, other);
    std::erase_if(objects, [](const TDiploObject* object) { return object->Has(DiploTrait::War); });
    return CountOf(objects);
}

TDiploObjects TFaction::GetSentRequests() const {
    TDiploObjects sent = Diplomacy.Outgoing->Snapshot();
    for (const TFaction* other : *GameSim->Factions) {
        if (other->UID == UID) continue;
        for (TDiploObject* request : *other->Diplomacy.Incoming)
            if (request->FromFactionUID == UID) sent.push_back(request);
    }
    // Our moves in a crisis wait among them, and are no request.
    std::erase_if(sent, [](const TDiploObject* object) { return object->State == DiploState::CrisisPlan; });
    return sent;
}

TDiploObject& TFaction::CreatePlanObject(const TFaction& other, int optionUID) {
    TDiploObjectStruc record;
    record.FromFactionUID = UID;
    record.ToFactionUID = other.UID;
    record.DefUID = optionUID;
    record.State = DiploState::New;
    return Diplomacy.Outgoing->AddFromStruc(record);
}

bool TFaction::IsDeclaringWarOn(const TFaction* other) const {
    return other && Diplomacy.Outgoing->Holds(UID, other->UID, DiploTrait::DOW);
}

bool TFaction::OwnsAnyRegion() const {
    return std::any_of(Regions->begin(), Regions->end(),
                       [&](const TRegion* view) { return view->GetCmn().Owner == this; });
}

TFaction* TFaction::FindStrongestEnemy(int strengthKind) const {
    TFaction* strongest = nullptr;
    int best = -1;
    for (TFaction* other : *GameSim->Factions) {
        if (!other->IsEnemyOfUID(UID)) continue;
        if (const int strength = other->Power.Of(strengthKind, "TFaction.FindStrongestEnemy"); strength > best) {
            best = strength;
            strongest = other;
        }
    }
    return strongest;
}
