// How the status at the capital of a colonial area spreads to its regions and crowds out rivals.
#include "factions/colonies/UColonialModule.h"

#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UNews.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/ULabels.h"
#include "game/UGameSim.h"
#include "script/UScriptEngine.h"
#include "settings/USettings.h"
#include "world/map/UArea.h"
#include "world/regions/URegionCommon.h"
#include "world/views/URegion.h"

#include <optional>

namespace {

/// What goes with being a protectorate, a colony or a dominion.
struct TStatusRules {
    std::string_view SeatAttribute; ///< of the structure at the capital
    int MinCP;                      ///< for the other regions to share the status
    int RivalShare;                 ///< percent of the points that the owner lacks, which a rival may keep
    int RivalDecay;
};

std::optional<TStatusRules> RulesOf(int status) {
    switch (status) {
    case ColonyStatus::Protectorate:
        return {{"*ColProtectorate*", colMinCPOtherProtec, colCPFractionKeepProt, colCPFracSpeedDecayProt}};
    case ColonyStatus::Colony:
        return {{"*ColColony*", colMinCPOtherColo, colCPFractionKeepCol, colCPFracSpeedDecayCol}};
    case ColonyStatus::Dominion:
        return {{"*ColDominion*", colMinCPOtherDomi, colCPFractionKeepDom, colCPFracSpeedDecayDom}};
    }
    return std::nullopt;
}

TStatusRules RulesForRivals(int status) {
    return RulesOf(status).value_or(*RulesOf(ColonyStatus::Dominion));
}

/// What a rival keeps in the end: all of it where the region is his own, or the area's capital his protectorate.
int GetInfluenceLeft(int status, const TRegion& ownersView, const TRegion& rival, int rivalsStatusAtCapital) {
    if (rival.ColonialCP == FullColonialCP || rivalsStatusAtCapital == ColonyStatus::Protectorate)
        return rival.ColonialCP;
    const int share = Round(RulesForRivals(status).RivalShare * (100 - ownersView.ColonialCP) / 100.0);
    return std::min(rival.ColonialCP, share);
}

void LowerStatusTo(TRegion& view, int status) {
    if (view.ColonialStatus > status) view.SetColonialStatus(status);
}

void ClearTribesStanding() {
    for (const TFaction* tribe : *GameSim->Factions) {
        if (!tribe->IsTribal()) continue;
        for (TRegion* view : tribe->Regions->Snapshot()) {
            if (view->ColonialCP <= 0 && view->ColonialStatus <= ColonyStatus::Influence) continue;
            view->SetColonialCP(0);
            LowerStatusTo(*view, ColonyStatus::Influence);
            GameSim->Regions->Update(view->UID);
        }
    }
}

/// Whoever holds open land in peace leaves it to its lawful owner little by little, but not a town. Our partners in war
/// hand over all of it at once.
bool PassesInPeace(const TRegionCmn& region, const TFaction& lawfulOwner) {
    return rulDiplomacyMode >= DiplomacyMode::ByTreaties && !region.Commons.GetStructureOwner(region.UID) &&
           lawfulOwner.IsAtPeaceWith(region.Owner) && !lawfulOwner.HasTreatyAttribWith(*region.Owner, "*Military*");
}

/// A pass over all areas comes each turn; one over a single area, when something has changed there.
enum class Pass : bool { OneArea, AllAreas };

class TAreaSettlement {
public:
    TAreaSettlement(const TColonialArea& colony, RivalDecay decay, Pass pass)
        : Colony(colony), Decay(decay), Passing(pass), Status(colony.GetStatus()), Owner(colony.GetOwner()) {}

    /// True when a region changed its legitimate owner.
    bool Run() {
        for (int region : *Colony.Area) {
            for (TFaction* faction : GameSim->Regions->GetFactionsInRegion(region))
                Settle(faction->Regions->At(region));
            GameSim->Regions->Update(region);
        }
        return TitleChanged;
    }

private:
    void Settle(TRegion& view) {
        if (view.ColonialCP == 0) {
            if (view.ColonialStatus != ColonyStatus::None) view.SetColonialStatus(ColonyStatus::None);
            return;
        }
        if (view.ColonialStatus < ColonyStatus::Influence) view.SetColonialStatus(ColonyStatus::Influence);

        TFaction& faction = view.GetFaction();
        const int atCapital = Owner ? faction.Regions->At(Colony.CapitalUID).ColonialStatus : ColonyStatus::None;
        if (&faction != Owner) {
            if (view.ColonialCP != FullColonialCP) CrowdOut(view, atCapital);
            return;
        }
        if (view.UID == Colony.CapitalUID) BuildSeat(atCapital);
        TakeTribalCity(view, atCapital);
        if (view.UID != Colony.CapitalUID) SpreadStatus(view);
    }

    void BuildSeat(int status) {
        const std::optional<TStatusRules> rules = RulesOf(status);
        const TStrucDef* seat = rules ? StrucDefs.FindByAttribute(rules->SeatAttribute) : nullptr;
        if (seat && !Owner->Regions->At(Colony.CapitalUID).FindStructureOfDef(seat->UID))
            Owner->BuildStructure(seat->UID, Colony.CapitalUID, GenName, BuildEffects::Run, CheckFirst::Yes, 100, 1);
    }

    void TakeTribalCity(const TRegion& view, int atCapital) {
        const TFaction* cityOwner = GameSim->Regions->GetCityOwner(view.UID);
        const bool rulesDirectly = atCapital == ColonyStatus::Protectorate || atCapital == ColonyStatus::Colony;
        // What warriors hold has to be taken from them, once they have lost it to the new status.
        if (Passing == Pass::AllAreas && cityOwner && cityOwner->IsEnemyOf(Owner)) return;
        // A script may be half-way through setting the area up.
        if (cityOwner && cityOwner->IsTribal() && !Owner->IsTribal() && rulesDirectly &&
            view.ColonialCP >= colMinCPOtherProtec && !GameSim->Script->Parsing) {
            GameSim->Regions->TransfertStruc(*Owner, view.UID, {.FromFaction = cityOwner->UID});
            view.GetCmn().TellOfNewOwner(cityOwner);
        }
    }

    void CrowdOut(TRegion& rival, int atCapital) {
        const bool sharesProtectorate = atCapital == ColonyStatus::Protectorate;
        LowerStatusTo(rival, sharesProtectorate ? ColonyStatus::Protectorate : ColonyStatus::Influence);
        if (Decay == RivalDecay::No || !Owner || Status < ColonyStatus::Protectorate) return;

        if (GetInfluenceLeft(Status, Owner->Regions->At(rival.UID), rival, atCapital) < rival.ColonialCP)
            rival.SetColonialCP(rival.ColonialCP + RulesForRivals(Status).RivalDecay);
    }

    void SpreadStatus(TRegion& view) {
        if (Status <= ColonyStatus::Influence) return LowerStatusTo(view, ColonyStatus::Influence);
        const int points = view.ColonialCP;
        if (points != FullColonialCP) LowerStatusTo(view, Status);

        const std::optional<TStatusRules> rules = RulesOf(Status);
        if (!rules && Status != ColonyStatus::National) return;
        if (rules && points < rules->MinCP) return view.SetColonialCP(points + 1);
        const bool isRaised = view.ColonialStatus < Status;
        view.SetColonialStatus(Status);
        if (isRaised) TColonialModule::TellOfLandHeldByOthers(view.GetCmn(), *Owner, Status);
        TitleChanged |= TColonialModule::GiveTitle(view.GetCmn(), *Owner, Status);
    }

    const TColonialArea& Colony;
    const RivalDecay Decay;
    const Pass Passing;
    const int Status;
    TFaction* const Owner;
    bool TitleChanged = false;
};

} // namespace

bool TColonialModule::GiveTitle(TRegionCmn& region, const TFaction& owner, int status) {
    const int before = std::exchange(region.LegitOwnerUID, owner.UID);
    if (before == owner.UID) return false;
    if (GameSim->Script->Parsing) return true; // a script tells its own story
    const bool isAreaCapital = GameSim->Colonies->IsAreaCapital(region.UID);
    for (const TFaction* faction : *GameSim->Factions) {
        const TRegion* view = faction->Regions->Find(region.UID);
        if (faction == &owner || !view) continue;
        if (faction->UID == before || faction == region.Owner)
            faction->Events->AddMessage(faction == region.Owner ? News::LandClaimedByOthers : News::TitleLostToOthers,
                                        region.UID, {owner.GetName(), region.Name, ColonialTypeLabel(status)});
        if (!isAreaCapital) continue;
        const int left = GetInfluenceLeft(status, owner.Regions->At(region.UID), *view, view->ColonialStatus);
        if (left < view->ColonialCP)
            faction->Events->AddMessage(News::InfluenceFades, region.UID,
                                        {owner.GetName(), region.Name, Concat(view->ColonialCP), Concat(left)});
    }
    return true;
}

void TColonialModule::TellOfLandHeldByOthers(const TRegionCmn& region, const TFaction& lawfulOwner, int status) {
    if (!region.Owner || region.Owner == &lawfulOwner || GameSim->Script->Parsing) return;
    lawfulOwner.Events->AddMessage(PassesInPeace(region, lawfulOwner) ? News::LandOursInTime : News::LandOursByRight,
                                   region.UID, {region.Name, region.Owner->GetName(), ColonialTypeLabel(status)});
}

void TColonialModule::SetColonyStatus(int areaUID, RivalDecay decay) {
    ClearTribesStanding();
    const Pass pass = areaUID == NoUID ? Pass::AllAreas : Pass::OneArea;
    for (const TColonialArea* colony : ColonialAreas)
        if ((areaUID == NoUID || colony->UID == areaUID) && TAreaSettlement(*colony, decay, pass).Run())
            GameSim->Regions->UpdateLegitOwners();
}
