// Regions tinted by where the player can carry out what he plans.
#include "commands/USelection.h"
#include "commands/nation/URegionOrders.h"
#include "commands/nation/UShortfall.h"
#include "commands/nation/UStructureCommands.h"
#include "commands/states/UGameStates.h"
#include "drawing/UPalette.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/texts/ULocalize.h"
#include "presentation/map/UMapView.h"
#include "presentation/map/URegionOverlay.h"
#include "rules/URegionDecisionsDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

enum Answer { Possible, TooDear, Impossible, Abroad };

/// Green where it can be, yellow where only the means are lacking.
TMaybeFill FillPlan(const TShownRegion& shown, bool isPossible, const TCosts& cost) {
    if (!isPossible) return Plain(colEco_CanNotBeB).As(Impossible);
    return shown.Player.HasResourcesFor(cost) ? Plain(colEco_CanBeBuild).As(Possible)
                                              : Plain(colEco_CanBuildNoMoney).As(TooDear);
}

/// Striped, which everybody tells from a colour.
TMaybeFill FillOrdered() {
    constexpr TColor clear = MakeRGBA(255, 255, 255, 0);
    return TFill{colEco_Ordered, clear, true};
}

TMaybeFill FillByRecruit(const TShownRegion& shown) {
    const int def = Screen.Selection.Recruit->UID;
    if (!shown.IsLand) return {};
    return FillPlan(shown, shown.Player.CanRecruitUnitIn(shown.Def.UID, def) == 0, shown.Player.GetUnitDefCost(def));
}

TMaybeFill FillByBuilding(const TShownRegion& shown) {
    const TStrucDef& def = *Screen.Selection.Building;
    const int region = shown.Def.UID;
    if (!shown.IsLand) return {};
    const TMaybeFill fill = FillPlan(shown, shown.Player.CanBuildStructure(region, def) == BuildCode::Allowed,
                                     shown.Player.GetStructureCost(def.UID, region, CountNewOne::Yes));
    if (fill->Meaning == Impossible && FindOrderedStructure(region)) return FillOrdered();
    const bool isAbroad = shown.Region.Owner && shown.Region.Owner != &shown.Player;
    constexpr int pale = 45;
    return isAbroad && fill->Meaning == Possible ? Plain(fill->Color, pale).As(Abroad) : fill;
}

/// Never so pale that it could be a meadow, nor denser than the green of other plans.
TColor PulsingGreen() {
    constexpr int palest = 100;
    return LimitAlpha(colEco_CanBeBuild, PulseAbove(palest));
}

/// The test is costly for decisions that look at the lands around: then each region is asked in a frame of its own, and
/// keeps its answer until the next time.
TMaybeFill FillByDecision(const TShownRegion& shown) {
    const TRgnDecisionDef& def = *Screen.Selection.Decision;
    if (IsOrdered(def, shown.Def.UID)) return FillOrdered();
    static int lastDef = NoUID, lastSweep = 0;
    const int frame = RenderInfos.FrameCounter, interval = 3 * def.MustBeWithinRange + 1;
    if (std::exchange(lastDef, def.UID) != def.UID) lastSweep = frame;
    TColor& kept = shown.Region.KeptOverlayColour;
    if (lastSweep == frame || kept == 0 || (shown.Def.UID + frame) % interval == 0) {
        kept = CheckDecision(def, shown.Def.UID) == DecisionCode::Valid ? colEco_CanBeBuild : colEco_CanNotBeB;
    }
    if (kept == colEco_CanBeBuild) return Plain(PulsingGreen()).As(Possible).InKeyAs(kept);
    // Hardly any decision is for the sea, and a red one would draw all eyes.
    return shown.IsLand ? TMaybeFill(Plain(kept).As(Impossible)) : std::nullopt;
}

constexpr std::string_view Answers = "strMapKeyPlan", Ordered = "strMapKeyOrdered";

/// What is too dear says what it lacks.
std::string NameAnswer(int answer, const TCosts& price) {
    const std::string lacking = answer == TooDear ? ListLacking(price) : "";
    return lacking.empty() ? GetLocalString(Concat(Answers, answer))
                           : FormatLocal(GetLocalString("strMapKeyLacking"), {lacking});
}

std::string NameForRecruit(int answer) {
    return NameAnswer(answer, GameSim->PlayerFaction->GetUnitDefCost(Screen.Selection.Recruit->UID));
}

/// At the price of most lands.
std::string NameForBuilding(int answer) {
    return NameAnswer(
        answer, GameSim->PlayerFaction->GetStructureCost(Screen.Selection.Building->UID, NoUID, CountNewOne::Yes));
}

constexpr TTheme RecruitTheme{FillByRecruit, NameForRecruit},
    BuildingTheme{FillByBuilding, NameForBuilding, {}, Ordered},
    // Some are for lands that nobody knows.
    DecisionTheme{FillByDecision, nullptr, Answers, Ordered, true};

template <class Def>
TPlan MakePlan(const TTheme& theme, const Def* chosen) {
    return chosen ? TPlan{&theme, chosen->Name} : TPlan();
}

} // namespace

TPlan FindPlan() {
    const TSelection& selection = Screen.Selection;
    switch (GameStates.GetPlanning()) {
    case TGameStatesHandler::Planning::Recruits: return MakePlan(RecruitTheme, selection.Recruit);
    case TGameStatesHandler::Planning::Buildings: return MakePlan(BuildingTheme, selection.Building);
    case TGameStatesHandler::Planning::Decisions: return MakePlan(DecisionTheme, selection.Decision);
    case TGameStatesHandler::Planning::Nothing: break;
    }
    return {};
}
