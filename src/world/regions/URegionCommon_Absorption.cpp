// One faction hands over to another: a region, or a share of all that it has; and who owns regions by right.
#include "factions/UFactions.h"
#include "factions/diplomacy/UDiploObject.h"
#include "factions/messages/UNews.h"
#include "foundation/UGuard.h"
#include "foundation/maths/UDice.h"
#include "foundation/maths/UNumbers.h"
#include "foundation/texts/UText.h"
#include "game/UGameSim.h"
#include "host/UHost.h"
#include "rules/UMerchandise.h"
#include "settings/USettings.h"
#include "world/UGroupTests.h"
#include "world/map/UArea.h"
#include "world/views/URegion.h"

namespace {

constexpr int MostLoyaltyCeded = 5;

bool IsAsset(int merchandise, std::initializer_list<int> assets) {
    return std::any_of(assets.begin(), assets.end(), [&](int asset) { return AssetMerchandise[asset] == merchandise; });
}

class TAbsorber {
public:
    TAbsorber(TRegionCmns& records, TFaction& beneficiary, TFaction& subjected, const TAbsorption& shares)
        : Records(records), Beneficiary(beneficiary), Subjected(subjected), Shares(shares),
          Area(shares.AreaUID == NoUID ? nullptr : &Need(Areas.Get(shares.AreaUID), "area")) {}

    void Run() {
        Announce();
        TakeAssets();
        TakeForces();
        if (rulDiplomacyMode == DiplomacyMode::ByTreaties) TakeLegitRegions();
        for (TRegion* view : Subjected.Regions->Snapshot()) TakeStanding(*view);
        for (TGroup* group : GroupsToShelter)
            if (!group->Killed && group->pStartRegion()->FindCityScape()) group->SetInStructure(true);
        if (rulDiplomacyMode == DiplomacyMode::ByTreaties && !LivesOn()) EndTreaties();
    }

private:
    bool TakesPart(int region) const { return !Area || Area->ContainsRegion(region); }

    void Tell(const TNewsKind& news, const TMessageArgs& texts) const {
        Beneficiary.Events->AddMessage(news, MessageRegion, texts);
    }

    void Announce() {
        for (const TFaction* faction : {&Beneficiary, &Subjected})
            if (const TRegion* capital = faction->GetCapitalRegion()) MessageRegion = capital->UID;

        const std::string &taker = Beneficiary.GetName(), &taken = Subjected.GetName();
        if (Subjected.GetKind() == FactionKind::Tribal)
            TGameEvents::AddMessageToAll(News::TribeAbsorbed, MessageRegion,
                                         {taker, taken, Beneficiary.GetNameField4()});
        else if (!Area)
            TGameEvents::AddMessageToAll(News::NationAbsorbed, MessageRegion, {taker, taken});
        else
            TGameEvents::AddMessageToAll(News::AreaAbsorbed, MessageRegion, {taker, taken, Area->Name});
    }

    void TakeAssets() const {
        int manpower = 0, prestige = 0, money = 0, material = 0;
        for (const TMerchandise* merchandise : Merchandises) {
            const int uid = merchandise->UID, stock = Subjected.GetResource(uid);
            if (stock <= 0 || IsAsset(uid, {Asset::Inflation, Asset::Morale, Asset::FE, Asset::Day})) continue;

            int moved = 0;
            if (IsAsset(uid, {Asset::Conscript, Asset::Officer})) {
                manpower += moved = PercentOf(stock, Shares.PercLand);
            } else if (IsAsset(uid, {Asset::VP, Asset::EP})) {
                prestige += moved = PercentOf(stock, Shares.PercLoy);
            } else if (merchandise->Immaterial) {
                moved = PercentOf(stock, Shares.PercImmatAssets);
                if (IsAsset(uid, {Asset::Money, Asset::Capital})) money += moved;
            } else {
                material += moved = PercentOf(stock, Shares.PercMatAssets);
            }
            if (moved <= 0) continue;
            Beneficiary.ChangeResource(uid, moved);
            Subjected.ChangeResource(uid, -moved);
        }
        if (manpower + prestige + money + material > 0)
            Tell(News::AbsorbedAssets, {Concat(manpower), Concat(prestige), Concat(money), Concat(material)});
    }

    bool RollChangesSides(const TGroup& group) const {
        if (group.IsLand()) return Dice(100) <= Shares.PercLand;
        return !group.IsNaval() || Dice(100) <= Shares.PercNav;
    }

    void TakeGroup(TGroup& old) {
        TGroup& group = Need(Beneficiary.CreateGroup(Beneficiary.Regions->At(old.StartSubSpace), NewUID,
                                                     Posture::Defensive, Shelter::No, 0, old.GetKind(), GenName),
                             "new group");
        Beneficiary.SetRegionKnown(old.StartSubSpace); // whoever has troops there knows the land
        if (old.IsSheltered()) GroupsToShelter.push_back(&group);
        group.AddGroup(old, FreeEmpty::Yes, TakeOver::Yes);
        group.UpdateName();
    }

    /// Gives the number taken.
    int TakeReplacements() const {
        std::vector<TReplacementEntry> entries(Subjected.CountReplacementEntries(ReplacementList::Current));
        for (int index = 0; index < CountOf(entries); ++index)
            entries[index] = Subjected.GetReplacementEntry(index, ReplacementList::Current);

        int total = 0;
        for (const TReplacementEntry& entry : entries) {
            const int moved = PercentOf(entry.Count, Shares.PercLand);
            Beneficiary.ChangeRemplNumber(entry.Name, entry.Slot, ReplacementList::Current, moved);
            Subjected.ChangeRemplNumber(entry.Name, entry.Slot, ReplacementList::Current, -moved);
            total += moved;
        }
        return total;
    }

    void TakeForces() {
        int landElements = 0, navalElements = 0;
        for (TGroup* place : LastToFirst(Subjected.Groups)) {
            TGroup& group = *place;
            if (group.Killed || !TakesPart(group.StartSubSpace)) continue;
            if (!RollChangesSides(group) || group.IsEmpty()) {
                Subjected.KillGroup(group, KillWhen::Always);
                continue;
            }
            (group.IsLand() ? landElements : navalElements) += group.GetSubUnitCount();
            TakeGroup(group);
        }
        landElements += TakeReplacements();
        if (landElements + navalElements > 0)
            Tell(News::AbsorbedUnits, {Concat(landElements), Subjected.GetName(), Concat(navalElements)});
    }

    void TakeLegitRegions() const {
        int held = 0;
        for (const int region : LastToFirst(Subjected.GetLegitRegions())) {
            if (!TakesPart(region)) continue;
            const TRegion& view = Subjected.Regions->At(region);
            held += view.Control > 0 || view.GetLoyalty() > 0;
            Records.TransferRegion(Beneficiary, Subjected, region, {.WithStructures = true});
        }
        if (held > 0) Tell(News::AbsorbedTitles, {Concat(held)});
    }

    void TakeColonialStanding(TRegion& from, TRegion& to) const {
        const bool wasWhollyHeld = from.ColonialCP == FullColonialCP;
        if (wasWhollyHeld)
            to.SetColonialCP(FullColonialCP);
        else
            to.GainColonialCP(PercentOf(from.ColonialCP, Shares.PercColPen));
        from.SetColonialCP(wasWhollyHeld ? 0 : PercentOf(from.ColonialCP, 100 - Shares.PercColPen));
        to.SetColonialStatus(std::max(to.ColonialStatus, from.ColonialStatus));
        from.SetColonialStatus(wasWhollyHeld ? ColonyStatus::Influence
                                             : std::min(ColonyStatus::Influence, from.ColonialStatus));
    }

    void TakeStanding(TRegion& from) const {
        TRegion& to = Beneficiary.Regions->At(from.UID);
        if (!TakesPart(from.UID)) return;
        if (from.HasStructures())
            Records.TransfertStruc(Beneficiary, from.UID, {.Day = GameSim->Host->Day, .FromFaction = Subjected.UID});

        to.SetControl(to.Control + PercentOf(from.Control, Shares.PercMC));
        from.SetControl(PercentOf(from.Control, 100 - Shares.PercMC));
        to.SetLoyalty(to.GetLoyalty() + PercentOf(from.GetLoyalty(), Shares.PercLoy));
        from.SetLoyalty(PercentOf(from.GetLoyalty(), 100 - Shares.PercLoy));
        if (Shares.PercColPen > 0) TakeColonialStanding(from, to);
        Records.Update(from.UID);
    }

    bool LivesOn() const { return Area && (Subjected.OwnsAnyRegion() || !Subjected.GetLegitRegions().empty()); }

    void EndTreaties() const {
        for (const TDiploObject* object : LastToFirst(GameSim->DiploObjects->FetchAllDiploObjects(Subjected)))
            GameSim->DiploObjects->Remove(object);
    }

    TRegionCmns& Records;
    TFaction& Beneficiary;
    TFaction& Subjected;
    const TAbsorption& Shares;
    const TArea* Area;
    int MessageRegion = NoUID;
    TListGroups GroupsToShelter;
};

} // namespace

void TRegionCmns::AbsorbFaction(TFaction& beneficiary, TFaction& subjected, const TAbsorption& shares) {
    if (&beneficiary == &subjected) return;
    Guarded("TRegionCmns.AbsorbFaction", [&] { TAbsorber(*this, beneficiary, subjected, shares).Run(); });
}

void TRegionCmns::TransferRegion(TFaction& beneficiary, TFaction& previous, int region, TRegionTransfer transfer) {
    if (&beneficiary == &previous) return;
    TRegion& to = beneficiary.Regions->At(region);
    TRegion& from = previous.Regions->At(region);

    if (const int loyalty = from.GetLoyalty(); loyalty > 0) {
        const int moved = transfer.FullLoyalty ? loyalty : std::min(MostLoyaltyCeded, loyalty);
        to.SetLoyalty(to.GetLoyalty() + moved);
        from.SetLoyalty(loyalty - moved);
    }
    to.SetControl(to.Control + from.Control);
    from.SetControl(0);
    if (from.ColonialCP == FullColonialCP)
        to.SetColonialCP(FullColonialCP);
    else
        to.GainColonialCP(from.ColonialCP);
    from.SetColonialCP(0);
    to.SetColonialStatus(std::max(to.ColonialStatus, from.ColonialStatus));
    from.GiveUpClaim();

    if (TRegionCmn& record = GetItem(region); record.LegitOwnerUID == previous.UID) {
        record.LegitOwnerUID = beneficiary.UID;
        UpdateLegitOwners();
    }
    if (transfer.WithStructures)
        TransfertStruc(beneficiary, region,
                       {.Day = GameSim->Host->Day, .FromFaction = previous.UID, .WithMessages = true});
    Update(region);
}

void TRegionCmns::UpdateLegitOwners() {
    for (TFaction* faction : *GameSim->Factions) faction->Territory.LegitRgns.Clear();
    for (TRegionCmn* record : Items) {
        record->LegitOwner =
            record->LegitOwnerUID >= 1 ? GameSim->Factions->GetFactionByUID(record->LegitOwnerUID) : nullptr;
        if (record->LegitOwner)
            record->LegitOwner->Territory.LegitRgns.AddInt(record->UID);
        else
            record->LegitOwnerUID = NoUID;
    }
}

void TRegionCmns::SetLegitOwnersFromOwners() {
    for (TRegionCmn* record : Items)
        if (record->Owner) record->LegitOwnerUID = record->Owner->UID;
    UpdateLegitOwners();
}
