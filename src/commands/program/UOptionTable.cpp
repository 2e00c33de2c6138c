// The options, page by page.
#include "commands/program/UOptionTable.h"

#include "commands/UNotice.h"
#include "commands/UScreen.h"
#include "commands/program/UMusic.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "foundation/files/UFileParser.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/UFields.h"
#include "foundation/texts/ULocalize.h"
#include "foundation/texts/UText.h"
#include "settings/UInterfaceSettings.h"
#include "settings/UPictureSettings.h"
#include "settings/URuleModes.h"
#include "settings/USettings.h"

#include <algorithm>

namespace {

void FollowMusic() {
    const bool wasOn = std::exchange(MusicOn, MusicDelay >= 1);
    if (!MusicOn && Media) Media->StopAllMusic();
    if (MusicOn && !wasOn) StartMusic(); // so that he hears what he has switched on
}

/// The counters go back to their places at once, not only after the next turn.
void TidyCounters() {
    if (GameSim->PlayerFaction) GameSim->PlayerFaction->RegroupArmies();
}

/// Its page has rows for what the window leaves to the files.
bool IsClassic() {
    return !inoUseNewEntryMenus;
}

bool HasThirdLanguage() {
    return !LanguageLacksAccents() && ThirdLanguage != -1;
}

std::string_view GetThirdLanguageHint() {
    return ThirdLanguage == LanguageId::Spanish  ? "strOptSpanishHint"
           : ThirdLanguage == LanguageId::German ? "strOptGermanHint"
                                                 : "strOptToEnglishHint";
}

std::span<const TMenuOption> GetGeneral() {
    static const TMenuOption options[] = {
        {"MusicDelay", "strMusicDelay", MusicDelay, 1, 4, {"strMusicDelayHint"}, nullptr, {}, false, FollowMusic},
        {"LoadSounds", "strSounds", LoadSounds, 1, 2, {"strSoundsHint"}},
        {"Language",
         "strLanguage",
         Language,
         0,
         3,
         {"strOptEnglishHint", "strOptFrenchHint", GetThirdLanguageHint()},
         HasThirdLanguage,
         {LanguageId::English, LanguageId::French, ThirdLanguage}},
        {"PauseAfterBattle", "strPauseAfterBattle", PauseAfterBattle, 1, 2, {"strPauseAfterBattleHint"}},
        {"RegroupArmies",
         "strRegroupArmies",
         RegroupArmies,
         0,
         2,
         {"strRegroupArmiesHint"},
         nullptr,
         {},
         false,
         TidyCounters},
        {"ToolTipDelay", "strToolTipDelay", ToolTipDelay, 0, 4, {"strToolTipDelayHint"}},
        {"HostScaleDelay", "strHostScaleDelay", HostScaleDelay, 1, 4, {"strHostScaleDelayHint"}},
        {"FocusDelay", "strFocusOnMoveDelay", FocusDelay, 1, 4, {"strFocusOnMoveDelayHint"}},
        {"Use3D", "strUse3DModels", Use3D, 0, 2, {"strUse3DModelsHint"}, [] { return inoCanUse3DStuff; }},
        {"UseZip", "strUseZip", UseZip, 0, 2, {"strUseZipHint"}},
        {"inoReplay", "SaveReplayOpt", inoReplay, 1, 2, {"SaveReplayOptHint"}, [] { return inoCanUseReplay; }},
        {"inoFlatUI", "FlatUIOpt", inoFlatUI, 1, 2, {"FlatUIOptHint"}, [] { return inoUseNewWindowsCW; }, {}, true},
    };
    return options;
}

std::span<const TMenuOption> GetRules() {
    static const TMenuOption options[] = {
        {"FoWActivated", "strFogOfWar", FoWActivated, 1, 2, {"strFogOfWarHint"}},
        {"ActivationLevel",
         "strActivationRule",
         rulActivationLevel,
         1,
         4,
         {"strActivationAlwaysHint", "strActivationNormalHint", "strActivationHardHint", "strActivationUnkwnHint"}},
        {"DelayedCommit",
         "strDelayedCommit",
         DelayedCommit,
         1,
         4,
         {"strDelayedCommitHintNone", "strDelayedCommitHintLow", "strDelayedCommitHintMed",
          "strDelayedCommitHintHigh"}},
        {"RandomGenerals",
         "strRndLeaders",
         rulRandomGenerals,
         0,
         4,
         {"strRndLeadersHintStd", "strRndLeadersHintWeak", "strRndLeadersHintMed", "strRndLeadersHintStrong"}},
        {"ForeignEntry",
         "strForeignEntry",
         rulForeignEntry,
         1,
         4,
         {"strForeignEntryHintEasy", "strForeignEntryHintStd", "strForeignEntryHintHard", "strForeignEntryHintDisa"},
         [] { return inoShowForeignEntryOption; }},
        {"OMBHandling",
         "strOMBHandling",
         OMBHandling,
         0,
         4,
         {"strOMBHandlingHintStd", "strOMBHandlingHintEasy75", "strOMBHandlingHintEasy66", "strOMBHandlingHintEasy50"},
         [] { return rulCommerceMode < RuleMode::Advanced; }},
        {"HardAttrition",
         "strHardenedAttrition",
         HardAttrition,
         0,
         3,
         {"strAttritionNormHint", "strAttritionPlayerHint", "strAttritionBothHint"}},
        {"rulUIExtForcePool",
         "strExtendedFP",
         rulUIExtForcePool,
         0,
         4,
         {"strExtendedFP0", "strExtendedFP1", "strExtendedFP2", "strExtendedFP3"},
         [] { return rulRegionalBuild; }},
        {"rulUIExtStrucPool",
         "strExtendedStrucPool",
         rulUIExtStrucPool,
         0,
         4,
         {"strExtendedStrucPool0", "strExtendedStrucPool1", "strExtendedStrucPool2", "strExtendedStrucPool3"},
         [] { return rulEconomyMode > RuleMode::Simple; }},
        {"rulUIExtSOI",
         "strExtendedSOI",
         rulUIExtSOI,
         0,
         2,
         {"strExtendedSOI0", "strExtendedSOI1"},
         [] { return rulColonialMode > RuleMode::Simple; }},
        {"rulUIExtClaims",
         "strExtendedClaims",
         rulUIExtClaims,
         0,
         2,
         {"strExtendedClaims0", "strExtendedClaims1"},
         [] { return IsClassic() && rulDiplomacyMode > RuleMode::Simple; }},
        {"rulUIHelpReplace",
         "strUIHelpReplace",
         rulUIHelpReplace,
         3,
         4,
         {"strUIHelpReplace0", "strUIHelpReplace1", "strUIHelpReplace2", "strUIHelpReplace3"},
         [] { return rulEconomyMode == RuleMode::Simple; }},
        {"rulEasySupply", "strUIEasySupply", rulEasySupply, 0, 2, {"strUIEasySupplyHint"}},
        {"rulUseBattlePlanner",
         "strUIBattlePlanner",
         rulUseBattlePlanner,
         1,
         2,
         {"strUIBattlePlannerHint"},
         [] { return inoUIBattlePlanner; }},
        {"rulTraffic", "strUITraffic", rulTraffic, 0, 5, {"strUITrafficHint"}},
    };
    return options;
}

std::span<const TMenuOption> GetComputer() {
    static const TMenuOption options[] = {
        {"AIActivated", "strActivateAI", AIActivated, 1, 2, {"strActivateAIHint"}},
        {"AIDetectBonus", "strAIDetectBonus", AIDetectBonus, 1, 5, {"strAIDetectBonusHint"}},
        {"AIDiffLevel",
         "strDiffLevel",
         AIDiffLevel,
         2,
         4,
         {"strDiffLevelHintEasy", "strDiffLevelHintNormal", "strDiffLevelHintHard", "strDiffLevelHintVHard"},
         nullptr,
         {1, 2, 3, 4}},
        {"AIAgressivity",
         "strAIAgressivity",
         AIAgressivity,
         1,
         3,
         {"strAIAgrLowHint", "strAIAgrMedHint", "strAIAgrHighHint"}},
        {"AIFullLib", "strFullLib", AIFullLib, 1, 2, {"strFullLibHint"}},
        {"AIExtendTime", "strExtendTime", AIExtendTime, 0, 2, {"strExtendTimeHint"}},
        {"AIActiveLevel",
         "strActivLevel",
         AIActiveLevel,
         1,
         4,
         {"strActivLevelHintEasy", "strActivLevelHintNormal", "strActivLevelHintHard", "strActivLevelHintVHard"}},
    };
    return options;
}

std::span<const TMenuOption> GetSystem() {
    static const TMenuOption options[] = {
        {"FullDebug",
         "strFullDebug",
         FullDebug,
         0,
         2,
         {"strFullDebugHint"},
         nullptr,
         {},
         false,
         [] { ApplyFullDebugToLogs(FullDebug); }},
        {"NoWinterBitmaps", "strDisableWinterImages", NoWinterBitmaps, 0, 2, {"strDisableWinterImagesHint"}},
        {"CPUSleepMode", "strSleepMode", CPUSleepMode, 1, 2, {"strSleepModeHint"}},
        {"sysBackupNum",
         "strBackupNum",
         sysBackupNum,
         12,
         4,
         {"strBackupNumHint3", "strBackupNumHint6", "strBackupNumHint9", "strBackupNumHint12"},
         nullptr,
         {3, 6, 9, 12}},
        {"MemUsage",
         "strHighMem",
         MemUsage,
         75,
         4,
         {"strMemoryPercent10Hint", "strMemoryPercent25Hint", "strMemoryPercent50Hint", "strMemoryPercent75Hint"},
         nullptr,
         {10, 25, 50, 75}},
        {"TexAtStart", "strTexAtStart", TexAtStart, 0, 2, {"strTexAtStartHint"}},
        {"TextureLevel", "strTexSize", TextureLevel, 3, 4, {"strTexSizeHint"}},
        {"fntUse120DPI", "120DPIOpt", fntUse120DPI, 0, 2, {"120DPIOptHint"}, nullptr, {}, true},
        {"RegionsBorders",
         "DynBordersOpt",
         RegionsBorders,
         1,
         2,
         {"DynBordersOptHint"},
         IsClassic,
         {},
         false,
         [] { GameSim->ExportedRegions.clear(); }}, // they are collected again, with their borders
    };
    return options;
}

constexpr OptionPage Pages[] = {OptionPage::General, OptionPage::Rules, OptionPage::Computer, OptionPage::System};

} // namespace

int TMenuOption::GetStep() const {
    const int value = Value.Get();
    if (StepValues.empty()) return value;
    // A value between two steps belongs to the lower one.
    const auto above = std::ranges::upper_bound(StepValues, value);
    return static_cast<int>(above - StepValues.begin()) - 1;
}

void TMenuOption::SetStep(int step) const {
    Value.Set(StepValues.empty() ? step : StepValues.at(step));
    if (Changed) Changed();
}

void TMenuOption::Restore() const {
    if (Value.Get() == Default) return;
    Value.Set(Default);
    if (Changed) Changed();
}

std::string TMenuOption::GetHint() const {
    const int step = Hints.size() == 1 ? 0 : GetStep();
    return step >= 0 && step < static_cast<int>(Hints.size()) ? GetLocalString(Hints[step]) : std::string();
}

std::string TMenuOption::GetNameOfStep(int step) const {
    if (Steps == 2) return NameOfSwitch(step != 0);
    const std::string names = GetLocalString(Concat(Label, "Steps"));
    return std::string(GetField(names, step + 1));
}

std::string NameOfSwitch(bool on) {
    return GetLocalString(on ? "strGUIMO_On" : "strGUIMO_Off");
}

std::span<const TMenuOption> GetOptions(OptionPage page) {
    switch (page) {
    case OptionPage::General: return GetGeneral();
    case OptionPage::Rules: return GetRules();
    case OptionPage::Computer: return GetComputer();
    case OptionPage::System: return GetSystem();
    default: return {}; // those of scripts are a list of their own
    }
}

std::vector<const TMenuOption*> GetShownOptions(OptionPage page) {
    std::vector<const TMenuOption*> shown;
    for (const TMenuOption& option : GetOptions(page))
        if (!option.Applies || option.Applies()) shown.push_back(&option);
    return shown;
}

void RestoreOptions(OptionPage page) {
    for (const TMenuOption& option : GetOptions(page)) option.Restore();
}

bool SaveOptions() {
    std::vector<std::pair<std::string, std::string>> general, display;
    for (const OptionPage page : Pages)
        for (const TMenuOption& option : GetOptions(page))
            (option.InDisplayFile ? display : general)
                .push_back({std::string(option.Key), std::to_string(option.Value.Get())});
    for (int index = 0; index < CountOf(inoScriptOption); ++index)
        general.push_back({Concat("inoScriptOption", index), inoScriptOption[index] ? "1" : "0"});
    const bool generalSaved = TFileParser::WriteValues(JoinPath(SettingsFolder, "General.opt"), general);
    return TFileParser::WriteValues(JoinPath(SettingsFolder, "Display.opt"), display) && generalSaved;
}

void KeepOptions() {
    if (!SaveOptions()) ShowNotice(GetLocalString("$strGUIMO_NotSaved"));
}
