// Badges beside a counter: the posture of the group, and what it has been ordered to do.
#include "commands/UMapForces.h"
#include "commands/states/UGameStates.h"
#include "gui/UFrontEnd.h"
#include "presentation/map/UCounters.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UPictureSettings.h"

namespace {

template <int... Orders>
bool Has(const TGroup& group) {
    return (group.HasSpecOrder(Orders) || ...);
}

template <int Order>
bool HasAtSea(const TGroup& group) {
    return group.IsNaval() && group.HasSpecOrder(Order);
}

template <bool OnLand, auto IsShown>
bool OnlyOf(const TGroup& group) {
    return group.IsLand() == OnLand && IsShown(group);
}

bool IsIntercepting(const TGroup& group) {
    return group.HasInterceptTarget();
}

bool IsLoading(const TGroup& group) {
    return group.LinkedGroupUID != NoUID && group.IsBeingLoaded();
}

enum class Look { Both, Flat, Models };

struct TOrderBadge {
    const std::string& Picture; ///< of the flat counters; see ForModels
    bool (*IsShown)(const TGroup&);
    Look In = Look::Both;
};

using namespace SpecialOrder;

const std::string InTown = "GrpInd_InCS.bmp", InHarbor = "FleetInHarbor.png";

/// In the order in which they are drawn.
const TOrderBadge OrderBadges[] = {
    {gxEnterGrpIndic, Has<EnterStructure>},
    {gxMarchGrpIndic, Has<ForcedMarch>},
    {gxRailMoveGrpIndic, Has<RailMove>},
    {gxRiverMoveGrpIndic, Has<RiverTransport>},
    {gxInterGrpIndic, IsIntercepting},
    {gxSortieGrpIndic, Has<Sortie>},
    {InTown, OnlyOf<true, IsGroupInside>},
    {InHarbor, OnlyOf<false, IsGroupInside>},
    {gxAmbuGrpIndic, Has<Ambush>},
    {gxLoadGrpIndic, IsLoading},
    {gxBuildGrpIndic, Has<BuildFort, BuildDepot, RebuildRail>},
    {gxDestroyGrpIndic, Has<DestroyFort, DestroyDepot, DestroyRail>},
    {gxGrpBombardIndic, HasAtSea<Bombard>},
    {gxGrpNavInterceptIndic, HasAtSea<NavalIntercept>, Look::Flat},
    {gxEvadeLandIndic, OnlyOf<true, Has<EvadeCombat>>},
    {gxEvadeNavIndic, OnlyOf<false, Has<EvadeCombat>>},
    {gxSynchMoveIndic, Has<SynchMove>},
    {gxDestrGrpIndic, Has<Destruct>, Look::Flat},
    {gxSurrGrpIndic, Has<Surrender>, Look::Flat},
    {gxDistUlGrpIndic, Has<DistantUnload>, Look::Flat},
    {gxShuttleGrpIndic, Has<ShuttleMove>, Look::Flat},
    {gxGrpNavInterceptIndic, Has<NavalIntercept>, Look::Models},
};

std::string_view GetPostureBadge(const TGroup& group) {
    if (group.HasSpecOrder(Assault)) return gxAsltGrpIndic;
    switch (group.Posture) {
    case Posture::Offensive: return gxOffGrpIndic;
    case Posture::Defensive: return gxDefGrpIndic;
    default: return gxPassGrpIndic;
    }
}

std::vector<std::string_view> ListBadges(const TGroup& group, Look look) {
    std::vector<std::string_view> badges;
    if (IsOwn(group)) badges.push_back(GetPostureBadge(group));
    if (GameSim->PlayerFaction && !GameSim->SeeAll && !IsOwn(group)) return badges;
    if (look == Look::Models && group.Entrenchment > 0)
        badges.push_back(group.Entrenchment <= cbtMaxEntrenchNotArt ? gxEntrGrpIndic : gxEntrArtyGrpIndic);
    for (const TOrderBadge& badge : OrderBadges)
        if ((badge.In == Look::Both || badge.In == look) && badge.IsShown(group)) badges.push_back(badge.Picture);
    return badges;
}

/// "GrpInd_Build.png" has its fellow in "GrpInd_Build_3D.png".
std::string ForModels(std::string_view badge) {
    return Concat(badge.substr(0, badge.rfind('.')), "_3D.png");
}

} // namespace

void ExportGroupIndicatorsOnMap(const TGroup& group, const TCounterElt& counter) {
    constexpr int first = 0, firstOfWide = 1, step = 2;
    const TFrontEndDef* panel = FrontEnds.GetFED("MAINMAP", false);
    if (!panel || !counter.Elt || !GameStates.IsInState(stMilitary)) return;
    TPoint place, next;
    panel->GetVariousCoo(counter.Wide || group.IsNaval() ? firstOfWide : first, place.X, place.Y);
    panel->GetVariousCoo(step, next.X, next.Y);
    if (place.X == Unset || next.X == Unset) return;
    for (const std::string_view badge : ListBadges(group, Look::Flat)) {
        counter.Elt->AddSprite(place.X, place.Y, badge);
        place = {place.X + next.X, place.Y + next.Y};
    }
}

void ExportGroupIndicatorsOnMap3D(const TGroup& group, const TCounterElt& counter) {
    constexpr int firstSlot = 20, lastSlot = 25;
    const TFrontEndDef* panel = FrontEnds.GetFED("MAINMAP", false);
    if (!panel || !counter.Elt) return;
    int slot = firstSlot;
    for (const std::string_view badge : ListBadges(group, Look::Models)) {
        TPoint place;
        panel->GetVariousCoo(slot, place.X, place.Y);
        if (slot++ > lastSlot || place.X == Unset) return;
        counter.Elt->AddSprite(place.X, place.Y, ForModels(badge));
    }
}
