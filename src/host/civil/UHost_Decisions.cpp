// The life of regional decisions: their chance, their price, their effects and their end.
#include "factions/colonies/UAdvRevolts.h"
#include "factions/colonies/UColonialModule.h"
#include "factions/diplomacy/UDiploMessages.h"
#include "factions/diplomacy/UDiplomacy.h"
#include "factions/politics/UDecisionRefusals.h"
#include "host/civil/UPeoplePhase.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "world/map/UArea.h"

namespace {

constexpr std::string_view Failed = "rgd_Msg_NoSuccess", FailedUnpaid = "strDecisionFailedUnpaid";
constexpr int UsualRevoltWeight = 100;
constexpr int JustStarted = 0; ///< percent built
/// What passes from the natives of a new colony to its owner.
constexpr TAbsorption NativeShares{75, 75, 50, 100, 50, 75, 50};

bool GoesToAll(std::string_view key) {
    return ContainsStr(key, FactionTag::Common);
}

/// A cap holds a gain back, but takes nothing from what stands above it already.
int ChangeUpTo(int value, int change, int cap) {
    const int capped = std::min(cap, value + change);
    return change > 0 ? std::max(value, capped) : capped;
}

/// One turn of one taken decision.
class TDecisionTurn {
public:
    TDecisionTurn(TFaction& faction, const TTakenDecision& taken, const TRgnDecisionDef& def)
        : Faction(faction), Def(def), Region(GameSim->Regions->GetItem(taken.RegionUID)),
          View(faction.Regions->At(taken.RegionUID)), Colony(GameSim->Colonies->GetAreaOfRegion(taken.RegionUID)),
          StartTurn(taken.Turn), IsNew(taken.Turn == GameSim->CurrentTurn) {}

    void Run() {
        if (!MayGoOn() || (IsNew && !Begin())) return;
        if (Def.TakesEffectIn(GameSim->CurrentTurn, StartTurn)) {
            if (!TakeEffect()) return;
        } else if (Def.Effect_PostponeEnd) {
            return TellOfRegion(Def.Effect_Str_Ongoing);
        } else if (RollChance(Def.BaseDecay)) {
            Remove();
            return Report("rgd_Msg_Decay");
        }
        if (Check(GameSim->CurrentTurn + 1) != DecisionCode::Valid) Remove();
    }

private:
    // --- Messages

    MessageCategory GetCategory() const {
        return Def.Kind >= DecisionKind::Colonial && Def.Kind <= DecisionKind::Social ? MessageCategory::Politics
                                                                                      : MessageCategory::Supply;
    }

    void Tell(std::string_view key, const TMessageArgs& args, MessageCategory category) const {
        if (GoesToAll(key))
            TGameEvents::AddMessageToAll(key, Region.UID, category, args);
        else if (!key.empty())
            Faction.Events->AddMessage(key, Region.UID, category, args);
    }
    void Tell(std::string_view key, const TMessageArgs& args) const { Tell(key, args, GetCategory()); }

    void TellOfRegion(std::string_view key) const {
        GoesToAll(key) ? Tell(key, {Faction.GetName(), Region.Name}) : Tell(key, {Region.Name});
    }
    void TellResult(std::string_view key, std::string_view result) const { Tell(key, {Region.Name, result}); }
    void Report(std::string_view key) const { Tell(key, {Def.Name, Region.Name}); }

    // --- Beginning and end

    DecisionCode Check(int turn) const {
        return Faction.CanTakeRegionDecision(Region.UID, Def.UID, turn, DecisionCheck::Continuation);
    }

    void Remove() { Faction.RemoveTakenDecision(Region.UID, Def.UID); }

    void UseUp() {
        if (Def.Effect_RemoveFromFP) Faction.ChangeDecisionLimit(Def.UID, -1);
    }

    void UseUpInVain() {
        UseUp();
        if (Def.Effect_RemoveFromFP) Tell("strDecisionUsedUp", {Def.Name, Concat(Faction.GetDecisionsLeft(Def.UID))});
    }

    void Refuse(DecisionCode code) {
        Remove();
        const auto [key, details] = GetRefusalText(Faction, Region.UID, Def, code);
        // The orders read these texts beside the region that they speak of. In the news it needs its name.
        Tell(key, {Concat(Def.Name, " (", Region.Name, ")"), details[0], details[1]});
        if (!IsNew && Def.Effect_PostponeEnd) Report("strDecisionPriceLost");
    }

    bool Fail(std::string_view news = Failed) {
        Remove();
        Report(news);
        UseUpInVain();
        return false;
    }

    bool MayGoOn() {
        if (const DecisionCode code = Check(GameSim->CurrentTurn); code != DecisionCode::Valid) {
            Refuse(code);
            THost::Log({Faction.GetName(), Def.Name, "on", Region.Name, "was removed because it is invalid, code",
                        static_cast<int>(code)});
            return false;
        }
        if (Faction.CheckHostileRemoval(Region.UID, Def.UID) == DecisionCode::Valid) return true;
        Refuse(DecisionCode::HostileNatives);
        UseUpInVain();
        THost::Log({Faction.GetName(), Def.Name, "was removed on", Region.Name, " because of hostile natives"});
        return false;
    }

    bool Begin() {
        const TCosts cost = Faction.GetDecisionInputCost(Region.UID, Def.UID);
        if (!Faction.CanChangeAssets(cost)) {
            Refuse(DecisionCode::CannotPay);
            return false;
        }
        if (!RollChance(Def.GetSuccessChance())) return Fail(FailedUnpaid);
        Faction.PayAssets(cost);
        TellOfRegion(Def.Effect_Str_Initiate);
        WarnOfClaim();
        return true;
    }

    /// Who holds land there, or has influence enough for a crisis, is told while he can still stop it.
    void WarnOfClaim() const {
        if (!IsColonyStatus(Def.Effect_RiseOwnColStatusTo) || !IsColonialCapital()) return;
        for (const TFaction* other : *GameSim->Factions) {
            if (other == &Faction || other->IsTribal() || !HasStake(*other)) continue;
            other->Events->AddMessage(News::ClaimBegun, Region.UID, {Faction.GetName(), Region.Name})
                ->ShowAsPage("strClaimBegunPage");
        }
    }

    bool HasStake(const TFaction& other) const {
        const TRegion* view = other.Regions->Find(Region.UID);
        return (view && view->ColonialCP > 0 && RivalsUs(view->ColonialCP)) ||
               std::ranges::any_of(*Colony->Area,
                                   [&](int region) { return GameSim->Regions->GetOwner(region) == &other; });
    }

    /// False when the decision has ended over it.
    bool TakeEffect() {
        Faction.ApplyDecisionSpecialInputCost(Region.UID, Def.UID);
        if (ProvokesRevolt()) return Fail();

        const bool scripted = !Def.Effect_ScriptFileName.empty() && !Def.Effect_ScriptName.empty();
        const bool scriptRan =
            !scripted || Def.TriggerScript(Def.Effect_ScriptFileName, Def.Effect_ScriptName, Region.UID, Faction);
        if (!Faction.IsDecisionTaken(Region.UID, Def.UID)) return false; // its script has removed it

        if (Def.Effect_IsOneShot || IsNew) {
            if (Def.HasAttribute(ContestStake))
                AnnounceStake();
            else if (!scriptRan && Def.Effect_ScriptFailIsFail)
                return Fail();
            else
                TellOfRegion(Def.Effect_Str_Success);
        }
        if (Def.Effect_IsOneShot) UseUp();

        Colonize();
        Explore();
        ChangeRevoltRisk();
        ChangeLand();
        RaiseOwnStatus();
        LowerOtherStatus();
        Provoke();
        ChangeSociety();
        UndoOthersDecisions();
        AffectForces();
        Faction.AddAssets(Faction.GetDecisionOutputGain(Region.UID, Def.UID));
        Faction.ApplyDecisionSpecialOutputGain(Region.UID, Def.UID);
        return true;
    }

    // --- Effects on the natives

    bool ProvokesRevolt() {
        const int chance = Def.Effect_RevoltTriggerChance;
        if (chance <= 0 || !RollChance(chance)) return false;
        TFaction* natives = GameSim->Colonies->GetRevoltCandidate(Region.UID);
        TFaction* rebels = natives == &Faction ? GameSim->Factions->GetRebelFaction() : natives;
        const RevoltType type = natives == &Faction  ? RevoltType::Tertiary
                                : RollChance(chance) ? RevoltType::Primary
                                                     : RevoltType::Secondary;
        if (!rebels) return false;
        Tell(Def.Effect_Str_RevoltTrigger, {Region.Name});
        rebels->TriggerAdvRevolt(*natives->Diplomacy.Revolts, Region.UID, type);
        return true;
    }

    void ChangeRevoltRisk() {
        const TFaction* natives = GameSim->Colonies->GetRevoltCandidate(Region.UID);
        if (Def.Effect_RevoltRiskMod == 0 || !natives) return;
        TDoubleList& weights = natives->Diplomacy.Revolts->Locations;
        const int before = weights.GetValue(Region.UID, UsualRevoltWeight);
        const int changed = before + Def.Effect_RevoltRiskMod;
        weights.SetValue(Region.UID, changed >= Def.Effect_RevoltRiskModMin ? changed : before);
    }

    // --- Effects on the region

    void Explore() {
        if (Def.Effect_RevealUnknownRgn && rulExploration >= ExplorationMode::Shared &&
            !Faction.IsRegionKnown(Region.UID)) {
            for (TFaction* faction : *GameSim->Factions)
                if (faction == &Faction || rulExploration == ExplorationMode::Shared)
                    faction->SetRegionKnown(Region.UID);
            TellResult(Def.Effect_Str_RevealUnknown, Faction.GetNameField4());
        }
        TRegionCmns& regions = *GameSim->Regions;
        if (Def.Effect_ResDiscoverChance > 0 && regions.HasUndiscoveredResources(Region.UID)) {
            if (!RollChance(Def.Effect_ResDiscoverChance)) return Report(Failed);
            const TMerchandise& found = Need(Merchandises.TryGet(regions.GetRandomUndiscoveredResource(Region.UID)),
                                             "merchandise of a deposit");
            regions.DiscoverResource(Region.UID, found.UID);
            Tell(Def.Effect_Str_ResDiscover, {Faction.GetNameField4(), found.Name, Region.Name},
                 MessageCategory::Economy);
        }
    }

    void ChangeLand() {
        if (Def.Effect_DevLevelMod != 0) {
            const int development = Region.Development + Def.Effect_DevLevelMod;
            if (development <= std::min(100, Def.DevLevelCap)) Region.SetDevelopment(development);
            TellResult(Def.Effect_Str_DevLevelChg, Concat(Region.Development));
        }
        if (Def.Effect_TrsptLevelMod > 0) {
            Region.TransportLvl = ChangeUpTo(Region.TransportLvl, Def.Effect_TrsptLevelMod, Def.Effect_TrsptLevelCap);
            TellResult(Def.Effect_Str_TrsptLevelChg, NetworkLabel(Region.TransportLvl));
        }
        if (Def.Effect_ChangeLocalPop != 0) {
            Region.ChangePop(Def.Effect_ChangeLocalPop);
            TellResult(Def.Effect_Str_LocalPopChg, Concat(Region.GetPopTotal()));
        }
        if (Def.Effect_ChangePopAsNat != 0) {
            Region.ChangePopWithShares(Def.Effect_ChangePopAsNat, Faction.GetNationality(),
                                       Faction.GetCapitalReligion());
            TellResult(Def.Effect_Str_PopAsNatChg, Concat(Region.GetPopTotal()));
        }
        if (Def.Effect_StartStructure != NoUID &&
            Faction.BuildStructure(Def.Effect_StartStructure, Region.UID, GenName, BuildEffects::Run, CheckFirst::No,
                                   JustStarted, 1))
            Tell(Def.Effect_Str_StartStructure, {Region.Name});
    }

    void ChangeSociety() {
        if (Def.Effect_EduMod != 0)
            Region.SetEducation(ChangeUpTo(Region.Education, Def.Effect_EduMod, Def.Effect_EduCap));
        if (Def.Effect_Pillage) Region.SetForage(1);
    }

    void UndoOthersDecisions() {
        if (Def.Effect_RemoveOtherThisAttrib.empty()) return;
        for (TFaction* other : *GameSim->Factions) {
            if (other == &Faction || !other->Regions->Find(Region.UID)) continue;
            for (int uid : other->ListTakenDecisions(Region.UID, AnyKind, TakenWhen::EarlierTurn))
                if (RgnDecisionDefs.Get(uid)->HasAttribute(Def.Effect_RemoveOtherThisAttrib)) {
                    other->RemoveTakenDecision(Region.UID, uid);
                    break;
                }
        }
    }

    void AffectForces() {
        if ((Def.Effect_HideModSelf != 0 || Def.Effect_HideModReconSelf != 0) &&
            View.AddToGroupsValue1(Def.Effect_HideModSelf, Def.Effect_HideModReconSelf) > 0)
            TellResult(Def.Effect_Str_HideModSelf, Faction.GetName());
        if ((Def.Effect_HideModOther != 0 || Def.Effect_HideModReconOther != 0) &&
            View.AddToEnemyHiding(Def.Effect_HideModOther, Def.Effect_HideModReconOther) > 0)
            TellResult(Def.Effect_Str_HideModOther, Faction.GetName());
        View.AddToGroupsValue2(Def.Effect_CbtToHitCoeffOwn);
        View.AddToEnemyHitChance(Def.Effect_CbtToHitCoeffOpp);
        View.AddToGroupsValue3(Def.Effect_CbtRetPercCoeffOwn);
        View.AddToEnemyRetreatChance(Def.Effect_CbtRetPercCoeffOpp);
    }

    // --- Effects on colonies

    void Colonize() {
        if (Def.Effect_CPChange <= 0 || View.ColonialCP >= Def.Effect_CPCap ||
            !GameSim->Regions->IsColonialRegion(Region.UID))
            return;
        View.GainColonialCP(Def.Effect_CPChange, Def.Effect_CPCap);
        Region.Update(Refresh::Structures);
        TellResult(Def.Effect_Str_CPChange, Concat(View.ColonialCP));
    }

    void AnnounceStake() const {
        if (!Colony) return TellOfRegion(Def.Effect_Str_Success);
        const TFaction* owner = GoesToAll(Def.Effect_Str_Success) ? Colony->GetOwner() : nullptr;
        Tell(Def.Effect_Str_Success, {Faction.GetName(), ColonialTypeLabel(Colony->GetStatus()), Colony->Name,
                                      owner ? std::string_view(owner->GetName()) : ""});
    }

    bool IsColonialCapital() const { return Colony && Colony->CapitalUID == Region.UID; }

    void RaiseOwnStatus() {
        const int status = Def.Effect_RiseOwnColStatusTo;
        if (status == -1 || !IsColonialCapital() || Colony->GetStatus() >= status || Colony->GetOwner() != &Faction)
            return;
        View.SetColonialStatus(status);
        Region.Update(Refresh::Structures);
        TellResult(Def.Effect_Str_RiseOwnStatus, ColonialTypeLabel(status));
        if (IsColonyStatus(status) && TColonialModule::GiveTitle(Region, Faction, status))
            GameSim->Regions->UpdateLegitOwners();
        if (status >= ColonyStatus::Colony && status < ColonyStatus::Dominion) AbsorbNatives();
        AlarmRival();
        GameSim->Colonies->SetColonyStatus(Colony->UID, RivalDecay::No);
        if (IsColonyStatus(status)) TColonialModule::TellOfLandHeldByOthers(Region, Faction, status);
    }

    void AbsorbNatives() {
        for (TFaction* natives : *GameSim->Factions) {
            // They may have lost the town in it to the protectorate before.
            const TRegion* capital = natives->GetCapitalRegion();
            if (natives == &Faction || !capital || !Colony->Area->ContainsRegion(capital->UID)) continue;
            GameSim->Regions->AbsorbFaction(Faction, *natives, NativeShares);
            if (Faction.GetRelationship(*natives) < 0) Faction.AlterRelationship(*natives, 0, RelationChange::Set);
        }
    }

    bool RivalsUs(int points) const { return points >= View.ColonialCP / 2; }

    void AlarmRival() {
        TFaction* rival = GameSim->Regions->GetTopColonialRival(Region.UID, &Faction);
        const int points = rival ? rival->Regions->At(Region.UID).ColonialCP : 0;
        if (RivalsUs(points) && RollChance(points)) GameSim->Diplomacy->GenerateNewCrisis(rival, &Faction, Region.UID);
    }

    void LowerOtherStatus() {
        const int status = Def.Effect_LowerOthColStatusTo;
        if (status == -1 || !IsColonialCapital() || Colony->GetStatus() <= status) return;
        const TFaction* owner = Colony->GetOwner();
        if (!owner || owner == &Faction) return;
        owner->Regions->At(Region.UID).SetColonialStatus(status);
        Region.Update(Refresh::Structures);
        GameSim->Colonies->SetColonyStatus(Colony->UID, RivalDecay::No);
        Tell(Def.Effect_Str_LowerOthStatus,
             {Region.Name, Faction.GetName(), owner->GetName(), ColonialTypeLabel(status)});
    }

    /// The nation that owns the region, or else the one with the most influence there, may take offence.
    void Provoke() {
        if (Def.Effect_Crisis == 0) return;
        const bool isForeign =
            Region.Owner && Region.Owner != &Faction && Region.Owner->GetKind() <= FactionKind::Minor;
        TFaction* rival = isForeign ? Region.Owner : GameSim->Regions->GetTopColonialRival(Region.UID, &Faction);
        if (rival && GameSim->Diplomacy->GenerateNewCrisis(&Faction, rival, Region.UID))
            TellResult(Def.Effect_Str_Crisis, rival->GetName());
    }

    TFaction& Faction;
    const TRgnDecisionDef& Def;
    TRegionCmn& Region;
    TRegion& View;
    const TColonialArea* Colony;
    const int StartTurn;
    const bool IsNew;
};

void RunDecisions(TFaction& faction) {
    // Those that undo the decisions of others come first.
    for (const bool undoing : {true, false})
        for (const TTakenDecision& taken : LastToFirst(faction.GetTakenDecisions())) {
            const TRgnDecisionDef* def = RgnDecisionDefs.TryGet(taken.DecisionUID);
            if (!def || !RegionDefs.IsRegion(taken.RegionUID))
                faction.RemoveTakenDecision(taken.RegionUID, taken.DecisionUID);
            else if (def->Effect_RemoveOtherThisAttrib.empty() != undoing &&
                     faction.IsDecisionTaken(taken.RegionUID, def->UID))
                TDecisionTurn(faction, taken, *def).Run();
        }
}

constexpr TAssetBook DecisionBooks[] = {
    {Stat::VPDecisions, Asset::VP},       {Stat::MoraleDecisions, Asset::Morale},
    {Stat::MoneyDecisions, Asset::Money}, {Stat::ConscriptsDecisions, Asset::Conscript},
    {Stat::WSUDecisions, Asset::WSU},     {Stat::EPDecisions, Asset::EP},
    {Stat::MfgDecisions, Asset::Mfg}};

} // namespace

bool THost::CheckRegionalDecisions() {
    return Phase("CheckRegionalDecisions", [] {
        for (TFaction* faction : SnapshotOf(*GameSim->Factions)) {
            BookAssets(*faction, DecisionBooks, -1);
            {
                const ScopedValue booked(faction->History->InOneSum, true);
                RunDecisions(*faction);
            }
            BookAssets(*faction, DecisionBooks, +1);
        }
    });
}
