// Who has made the game, and what is being done before it can go on.
#include "commands/UScreen.h"
#include "commands/game/UTurnCommands.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontNames.h"
#include "foundation/files/UFileNames.h"
#include "foundation/maths/UDice.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "settings/UInterfaceSettings.h"

namespace {

// --- The pictures of the regions, loaded before the map opens

void LoadPictureOf(int region) {
    if (Media) Media->GetTexture(RegionDefs.GetMapImageName(region));
}

/// In percent. A few of them in each frame.
int LoadSomePictures(TPreload& preload) {
    constexpr int perFrame = 10;
    const int count = CountOf(preload.Regions), last = std::min(preload.Next + perFrame, count);
    for (; preload.Next < last; ++preload.Next) LoadPictureOf(preload.Regions[preload.Next]);
    return count == 0 ? 100 : preload.Next * 100 / count;
}

/// That of the scenario, or one of the panel's. It stays to the end.
const std::string& ChoosePicture(TPreload& preload, const TFrontEndDef& panel) {
    constexpr int picture = 1, variants = 0;
    std::string& shown = preload.Shown;
    if (!shown.empty()) return shown;
    shown = GameSim->Scenario.LoadingPicture;
    if (Media && Media->HasImage(shown)) return shown;
    shown = panel.GetStrParam(picture);
    const bool isComplete = SameText(ExtractFileExt(shown), ".png") || SameText(ExtractFileExt(shown), ".jpg");
    if (!isComplete) shown += Concat(ShowDice(std::max(panel.GetParam(variants, false), 1)), ".png");
    return shown;
}

void DrawProgress(const TPanelView& panel, const std::string& picture, int percent) {
    enum Place { Text = 0, Bar, Picture };
    const std::string piece = panel.Def.GetStrParam(0);
    const int width = Media ? Media->GetImageWidth(piece) : 0;
    panel.AddPicture(picture, Picture);
    for (int i = 0; i < percent; ++i) panel.AddPicture(piece, panel.Place(Bar) + TPoint{i * width, 0});
    panel.AddCentredText(Concat(GetLocalString("strLoadingProgress"), "  ", percent, "%"), Font::Strong, Text,
                         PanelTextColor);
}

} // namespace

void ExportCredits(TListThings& list) {
    if (!GameStates.IsInState(stCredits)) return;
    const auto panel = TPanelView::Find(list, "CREDITS");
    if (!panel) return;
    const std::string* const logos[] = {&inoCredits0, &inoCredits1, &inoCredits2, &inoCredits3,
                                        &inoCredits4, &inoCredits5, &inoCredits6};
    constexpr int wordsPlace = 2, firstLogo = 12, nameBelowRole = 20;
    panel->AddCentredText(GetLocalString("strCredits0"), Font::Title, 0, InkTitleColor);
    panel->AddCentredText(DescribeGame(), Font::Large, 1, InkColor);
    const TPoint words = panel->Place(wordsPlace);
    for (int logo = 0; logo < CountOf(logos); ++logo) {
        const auto [role, name] = GetCredit(logo);
        const int place = firstLogo + logo, uid = GetSlotUID(PanelSlot::CreditLogo, logo);
        // Some panels have room for the words. On others they are hints.
        const bool hasWords = words != TPoint{};
        if (hasWords && role.empty()) {
            panel->AddCentredText(name, Font::Italic, place, InkColor);
            continue;
        }
        panel->AddPicture(*logos[logo], place, uid);
        if (hasWords) {
            panel->AddText(role, Font::Italic, panel->Place(place) + words, InkTitleColor);
            panel->AddText(name, Font::Strong, panel->Place(place) + words + TPoint{0, nameBelowRole}, InkColor);
        } else {
            panel->AddHint(uid, {role.empty() ? name : Concat(role, ": ", name)});
        }
    }
}

void ExportProgressBar(TListThings& list) {
    TPreload& preload = Screen.Preload;
    if (!preload.IsWaiting) return;
    const int percent = LoadSomePictures(preload);
    if (const auto panel = TPanelView::Find(list, "PROGRESS"))
        DrawProgress(*panel, ChoosePicture(preload, panel->Def), percent);
    if (preload.Next < CountOf(preload.Regions)) return;
    GameStates.Show(stProgress, false);
    preload = {.IsDone = true};
    Display().Notify(GameMoment::MapOpened);
}

bool StartPreloading() {
    const TGameSim::MapExtent& bounds = GameSim->MapBounds;
    if (std::exchange(Screen.Preload.IsDone, false) || !TexAtStart || GameSim->DefaultMapBounds) return false;
    Screen.Preload = {.IsWaiting = true};
    for (const TRegionDef* region : RegionDefs)
        if (region->XC >= bounds.Left && region->XC <= bounds.Right && region->YC >= bounds.Top &&
            region->YC <= bounds.Bottom)
            Screen.Preload.Regions.push_back(region->UID);
    PickTip();
    GameStates.Show(stProgress, true);
    return true;
}
