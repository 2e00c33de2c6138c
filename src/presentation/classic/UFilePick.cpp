// The classic list of scenarios, saved games or replays, with a preview of the row under the mouse.
#include "commands/UPanelSlots.h"
#include "commands/UScreen.h"
#include "commands/game/UGameFolders.h"
#include "commands/game/UPickers.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "drawing/UPalette.h"
#include "foundation/display/UDisplay.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "foundation/files/UFiles.h"
#include "foundation/files/UPaths.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "game/UGameFile.h"
#include "game/UReplay.h"
#include "gui/UFrontEnd.h"
#include "host/UHost.h"
#include "presentation/UExport.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UEventPicture.h"
#include "rules/UFactionDef.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The places of the panel.
enum Place { Preview, FlagStep, Title, Picture, Advice, Landscape };
enum Number { LandscapeWidth = 1 };

struct TListedFile {
    std::string Path, Line;
    std::string Remark;         ///< below the line
    std::string Saved;          ///< when, and in which turn of the game
    TColor Color = colFileList; ///< of the nation whose game it is
    bool HasOrders = false;     ///< written for the turn that the file holds
    bool HasBackup = false;     ///< of the turn before
    TScenInfos Game;
    TReplayInfos Replay;
};

// --- What can be picked

struct TFileKind {
    std::string_view Purpose, Title, Advice;
    std::string (*GetMask)();
    Recurse Subfolders;
    /// False leaves the file out.
    bool (*Read)(TListedFile& file, int number);
};

bool ReadScenario(TListedFile& file, int number) {
    if (!GameSim->IsValidGameFile(file.Path)) return false;
    file.Game = GameSim->ReadScenInfos(file.Path);
    file.Line = Concat(number, ". ", file.Game.DisplayName);
    file.Remark = Concat(file.Game.StartDate, " \x96 ", file.Game.EndDate);
    return true;
}

/// Of the side whose file it is, or of any when one file is for all.
bool HasFreshOrders(const std::string& path, const TScenInfos& game) {
    const std::string owner = THost::GetFactionTagFromFileName(path);
    if (!owner.empty()) return HasOrders(path, owner, game.CurrentTurn);
    const std::string sides = Concat(game.Side1, "|", game.Side2);
    return std::ranges::any_of(SplitFields(sides), [&](std::string_view tag) {
        return !tag.empty() && HasOrders(path, tag, game.CurrentTurn);
    });
}

std::string TellTurn(const TScenInfos& game) {
    if (game.Length <= 0) return strGameEnded;
    const int turn = game.CurrentTurn - game.StartTurn + 1;
    return FormatLocal(GetLocalString("strGUILG_Turn"), {turn, turn - 1 + game.Length});
}

bool ReadSavedGame(TListedFile& file, int number) {
    if (!ReadScenario(file, number) || (!Screen.Pages.SeeAIFiles && GameSim->IsAiFile(file.Path))) return false;
    constexpr std::size_t toTheMinute = 16;
    // Two games of one scenario differ by their folders only, and those can be renamed. A folder may hold a file for
    // each side.
    const std::string side = THost::GetFactionTagFromFileName(file.Path);
    file.Line = Concat(number, ". ", TitleOfGame(file.Path, file.Game), side.empty() ? "" : "~", side);
    file.Remark = file.Game.StartDate;
    file.Saved = FormatLocal(GetLocalString("strGUILG_Saved"),
                             {TellTurn(file.Game), FileDateText(file.Path).substr(0, toTheMinute)});
    file.HasOrders = HasFreshOrders(file.Path, file.Game);
    file.HasBackup = HasBackup(file.Path);
    if (const TFactionDef* nation = FactionDefs.GetByTag(side)) file.Color = nation->Color;
    return true;
}

bool ReadReplay(TListedFile& file, int number) {
    TReplay replay;
    if (!replay.LoadInfos(file.Path)) return false;
    file.Replay = replay.Infos;
    // It is called as the game beside it.
    const Lines games = FindFiles(JoinPath(ExtractFileDir(file.Path), Concat("*.", TurnExt)));
    if (!games.empty()) file.Replay.ScenarioName = TitleOfGame(file.Path, GameSim->ReadScenInfos(games.front()));
    const TFactionDef* nation = FactionDefs.TryGet(file.Replay.FactionDefUID);
    if (nation) file.Color = nation->Color;
    file.Line = Concat(number, ". ", file.Replay.ScenarioName);
    file.Remark = Concat(nation ? nation->ShortName : "", ", ", TurnDateLabel(file.Replay.Turn, WithComma::No));
    return true;
}

const TFileKind Kinds[] = {
    {PickFor::NewGame, "$NewGame", "strNewGameAdvice", [] { return JoinPath(ScensFolder, Concat("*.", ScenarioExt)); },
     Recurse::No, ReadScenario},
    {PickFor::LoadGame, "$LoadGame", "strLoadGameAdvice",
     [] { return JoinPath(SavesFolder, Concat("*.", sysNFS ? HostExt : TurnExt)); }, Recurse::Yes, ReadSavedGame},
    {PickFor::Replay, "$Replay", "strReplayAdvice", [] { return JoinPath(SavesFolder, Concat("*.", ReplayExt)); },
     Recurse::Yes, ReadReplay},
};

// --- The list, which is read again when files have come or gone

class TFilePicker {
public:
    void Refresh(const TFileKind& kind) {
        constexpr int framesBetweenLooks = 20;
        const bool isNew = Kind != &kind || Screen.Files.Rows.size() != Files.size();
        if (!isNew && RenderInfos.FrameCounter % framesBetweenLooks != 0) return;
        Lines found = FindFiles(kind.GetMask(), kind.Subfolders);
        std::erase_if(found, IsInBackup);
        if (!isNew && found == Candidates) return;
        Kind = &kind;
        Candidates = std::move(found);
        Read();
    }

    std::vector<TListedFile> Files;
    Lines Damaged; ///< the names of saved games that are left out, since nobody can play them

private:
    void NoteIfDamaged(const std::string& path) {
        const std::string name = NameOfGame(path);
        if (Kind->Purpose == PickFor::LoadGame && !Contains(Damaged, name) && !GameSim->IsValidGameFile(path))
            Damaged.push_back(name);
    }
    void Read() {
        const TBusyCursor busy(curLoad);
        Files.clear();
        Damaged.clear();
        Screen.Files.Rows.clear();
        for (const std::string& path : Candidates) {
            TListedFile file{.Path = path};
            if (!Kind->Read(file, CountOf(Files) + 1)) {
                NoteIfDamaged(path);
                continue;
            }
            Screen.Files.Rows.push_back(
                {GetSlotUID(PanelSlot::ListRow, CountOf(Files)), path, TitleOfGame(path, file.Game)});
            Files.push_back(std::move(file));
        }
        // A folder may hold a file for each nation, of which another can be played.
        std::erase_if(Damaged, [&](const std::string& name) {
            return std::ranges::any_of(Files, [&](const TListedFile& file) { return NameOfGame(file.Path) == name; });
        });
    }

    const TFileKind* Kind = nullptr;
    Lines Candidates;
};

TFilePicker Picker;

// --- The preview

class TPreview {
public:
    /// Letters are larger where there is less to tell.
    TPreview(TListThings& list, TFrontEndElt& panel, std::string_view bodyFont = Font::Text)
        : List(list), Panel(panel), BodyFont(bodyFont) {
        panel.Layout->GetVariousCoo(Preview, Left, Y);
        panel.Layout->GetVariousCoo(FlagStep, FlagWidth, FlagHeight);
        FlagX = Left;
    }

    void AddFlags(std::string_view tags) {
        for (Fields fields(tags); !fields.AtEnd();)
            if (const TFactionDef* nation = FactionDefs.GetByTag(fields.Next())) AddFlag(nation->MiniFlagImage());
    }
    void MoveDownTo(int y) { Y = std::max(Y, y); }
    /// Between the flags, or beside one.
    void AddWord(const std::string& word, std::string_view font = Font::Text) {
        constexpr int gap = 6, down = 1;
        Panel.AddText(word, font, FlagX + gap, Y + down, InkColor);
        FlagX += TextWidthByFont(word, font) + 2 * gap;
    }
    void LeaveGap() {
        constexpr int gap = 6;
        Y += gap;
    }
    void AddFlag(const std::string& picture) {
        Panel.AddImage(picture, FlagX, Y);
        FlagX += FlagWidth;
    }
    void Write(const Lines& lines) { Write(lines, BodyFont); }
    void Write(const Lines& lines, std::string_view font) {
        constexpr int gap = 8, lineGap = 3, width = 460;
        if (FlagX != Left) {
            Y += FlagHeight;
            FlagX = Left;
        }
        const TTextBlock block = AddTextBlock(List, lines,
                                              {.X = Panel.X + Left,
                                               .Y = Panel.Y + Y,
                                               .Level = Panel.Level + 1,
                                               .FontID = font,
                                               .Color = InkColor,
                                               .Room = width});
        Y += block.LineCount * (FontHeightById(font) + lineGap) + gap;
    }

    struct TRuler {
        std::string Tag, Name, Remark; ///< the name and the remark stand below his portrait
    };
    /// Beside each other.
    void AddRulers(const std::vector<TRuler>& rulers, int left, int width) {
        constexpr int gap = 10, lineGap = 4;
        Y += gap;
        for (int index = 0; Media && index < CountOf(rulers); ++index) {
            const TRuler& ruler = rulers[index];
            const std::string portrait = Concat("NewGame_Portrait_", ruler.Tag, "_OFF.png");
            const int middle = left + width * (2 * index + 1) / (2 * CountOf(rulers));
            int y = Y;
            if (Media->HasImage(portrait)) {
                Panel.AddImage(portrait, middle - Media->GetImageWidth(portrait) / 2, y);
                y += Media->GetImageHeight(portrait) + gap;
            }
            for (const auto& [text, font] : {std::pair(ruler.Name, Font::Head), {ruler.Remark, Font::Text}}) {
                Panel.AddText(text, font, middle - TextWidthByFont(text, font) / 2, y, InkColor);
                y += FontHeightById(font) + lineGap;
            }
        }
    }

private:
    TListThings& List;
    TFrontEndElt& Panel;
    std::string_view BodyFont;
    int Left = 0, Y = 0, FlagX = 0, FlagWidth = 0, FlagHeight = 0;
};

void ShowSide(TPreview& preview, const std::string& side, const std::string& goals) {
    preview.LeaveGap(); // the name belongs to what follows
    preview.AddFlags(side);
    if (const TFactionDef* leader = FactionDefs.GetByTag(GetField(side, 1))) preview.AddWord(leader->Name, Font::Head);
    preview.Write({std::string(EmptyIfNull(goals))});
}

/// Each side with its own goals, or all nations in a line when these are the same. Tutorials are played by the first.
void ShowSides(TPreview& preview, const TScenInfos& game) {
    if (game.Tutorial) return ShowSide(preview, game.Side1, game.Side1Goals);
    if (game.Side2.empty() || !HasText(game.Side2Goals) || game.Side1Goals == game.Side2Goals) {
        preview.AddFlags(game.Side1);
        if (!game.Side1.empty() && !game.Side2.empty()) preview.AddWord(strVS);
        preview.AddFlags(game.Side2);
        return preview.Write({HasText(game.Side1Goals) ? game.Side1Goals : ""});
    }
    ShowSide(preview, game.Side1, game.Side1Goals);
    ShowSide(preview, game.Side2, game.Side2Goals);
}

/// The leader of each side that can be played, and how he fares.
std::vector<TPreview::TRuler> ListRulers(const TScenInfos& game) {
    const bool isSaved = GetPickPurpose() == PickFor::LoadGame; // else the goals have his name above them
    std::vector<TPreview::TRuler> rulers;
    for (const std::string& side : {game.Side1, game.Tutorial ? std::string() : game.Side2}) {
        const TFactionDef* leader = FactionDefs.GetByTag(GetField(side, 1));
        if (!leader) continue;
        const auto points = game.VictoryPoints.find(leader->UID);
        const bool isTold = isSaved && points != game.VictoryPoints.end();
        rulers.push_back({leader->DisplayTag, isSaved ? leader->Name : "",
                          isTold ? FormatLocal(GetLocalString("strGUILG_Points"), {points->second}) : ""});
    }
    return rulers;
}

/// Across the paper, where the panel tells how wide that is.
void ShowRulers(TPreview& preview, const TFrontEndElt& panel, const TFrontEndDef& def,
                const std::vector<TPreview::TRuler>& rulers) {
    const int width = def.GetParam(LandscapeWidth, false);
    int left = 0, top = 0;
    panel.Layout->GetVariousCoo(Landscape, left, top);
    if (width > 0) preview.AddRulers(rulers, left, width);
}

void ShowScenario(TPreview& preview, const TScenInfos& game) {
    preview.Write({game.DisplayName}, Font::Heading);
    preview.Write({TellPeriod(game)}, Font::Italic);
    preview.Write({game.Description});
    ShowSides(preview, game);
    if (HasText(game.Favored)) preview.Write({game.Favored});
    const bool hasChoice = !game.Tutorial && !game.Side1.empty() && !game.Side2.empty();
    if (hasChoice) preview.Write({GetLocalString("strNewGameNation")}, Font::Italic);
}

/// What the scenario is about has been read by who plays it.
void ShowSavedGame(TPreview& preview, const TListedFile& file) {
    preview.Write({TitleOfGame(file.Path, file.Game)}, Font::Heading);
    preview.Write({file.Game.StartDate}, Font::Strong);
    preview.Write({file.Saved}, Font::Italic);
    if (file.Game.Tutorial) preview.Write({std::string(EmptyIfNull(file.Game.Side1Goals))});
}

void ShowReplay(TPreview& preview, const TReplayInfos& replay) {
    preview.Write({replay.ScenarioName}, Font::Heading);
    if (const TFactionDef* nation = FactionDefs.TryGet(replay.FactionDefUID)) {
        preview.AddFlag(nation->MiniFlagImage());
        preview.AddWord(nation->Name, Font::Head);
    }
    preview.Write({Concat(strRpSave, ": ", replay.GetCreationDate()),
                   Concat(strRpDate, ": ", TurnDateLabel(replay.Turn, WithComma::Yes))});
}

constexpr int FramesPerPicture = 600; ///< where no picture belongs to the file

constexpr int BelowPicture = 16;

/// Returns where there is room again below it.
int ShowPicture(TFrontEndElt& panel, const std::string& picture) {
    if (!Media || !Media->HasImage(picture)) return 0;
    int middle = 0, y = 0;
    panel.Layout->GetVariousCoo(Picture, middle, y);
    const int x = middle - Media->GetImageWidth(picture) / 2;
    panel.AddRectangle(x - 1, y - 1, Media->GetImageWidth(picture) + 2, Media->GetImageHeight(picture) + 2, colBlack,
                       colTransparent);
    panel.AddImage(picture, x, y);
    return y + Media->GetImageHeight(picture) + BelowPicture;
}

/// Across the whole paper, where the panel tells how wide that is.
int ShowLandscape(TFrontEndElt& panel, const TFrontEndDef& def, const std::string& card) {
    const std::string picture = GetLandscapeOfCard(card);
    const int width = Media ? Media->GetImageWidth(picture) : 0, room = def.GetParam(LandscapeWidth, false);
    if (width == 0 || room <= 0) return ShowPicture(panel, card);
    int x = 0, y = 0;
    panel.Layout->GetVariousCoo(Landscape, x, y);
    const int scale = room * NaturalSize / width;
    panel.AddImage(picture, x, y, {.Scale = scale});
    return y + MulDiv(Media->GetImageHeight(picture), scale, NaturalSize) + BelowPicture;
}

std::string TellDamaged() {
    return FormatLocal(GetLocalString("strDamagedGames"), {Join(Picker.Damaged, ", ")});
}

/// Below the title.
void ShowAdvice(TListThings& list, TFrontEndElt& panel, const TFileKind& kind) {
    constexpr int width = 560; // as far as the head is dark
    int x = 0, y = 0;
    panel.Layout->GetVariousCoo(Advice, x, y);
    AddTextBlock(list, {Picker.Damaged.empty() ? GetLocalString(kind.Advice) : TellDamaged()},
                 {.X = panel.X + x,
                  .Y = panel.Y + y,
                  .Level = panel.Level + 1,
                  .FontID = Font::Italic,
                  .Color = MutedColor,
                  .Room = width});
}

void ShowEmptyList(TPreview& preview, TFrontEndElt& panel) {
    preview.MoveDownTo(ShowPicture(panel, GetEventPicture(FramesPerPicture)));
    preview.Write({Picker.Damaged.empty() ? GetLocalString("strNothingToPick") : TellDamaged()});
}

// --- The rows

/// On the row: the card of the scenario, and beside it the words with stars or buttons below them.
constexpr int CardLeft = 10, CardTop = 16, CardHeight = 84, RightOfCard = 178;

/// True while the mouse is on one of them.
bool AddFileButtons(TListThings& list, TGameElt& row, const TListedFile& file, int line) {
    struct TFileButton {
        SavedGameButton Button;
        const char *Name, *Hint;
    };
    constexpr TFileButton buttons[] = {{SavedGameButton::Rename, "strGUINS_Rename", "strGUINS_FileRename"},
                                       {SavedGameButton::Restore, "strGUINS_Restore", "strGUINS_FileRestore"},
                                       {SavedGameButton::Delete, "strGUINS_Delete", "strGUINS_FileDelete"}};
    constexpr int top = 76, width = 72, height = 24, step = 76, beforeDelete = 8;
    const int textDown = (height - FontHeightById(Font::Small)) / 2;
    bool isHovered = false;
    int x = RightOfCard;
    for (const TFileButton& each : buttons) {
        const int uid = GetSavedGameButton(line, each.Button);
        const bool isDelete = each.Button == SavedGameButton::Delete;
        const bool isPossible = each.Button != SavedGameButton::Restore || file.HasBackup;
        if (isDelete) x += beforeDelete;
        const bool isOver = RenderInfos.HoveredUID == uid;
        const std::string name = GetLocalString(each.Name);
        row.AddImage(isOver ? "SavedGame_Button_Over.png" : "SavedGame_Button.png", x, top,
                     {.HasEvent = true, .UID = uid});
        row.AddText(name, Font::Small, x + (width - TextWidthByFont(name, Font::Small)) / 2, top + textDown,
                    isDelete     ? BadTextColor
                    : isPossible ? PanelTextColor
                                 : MutedColor);
        if (isOver)
            ShowDelayedToolTip(list, {GetLocalString(isPossible ? each.Hint : "strGUINS_FileRestore_fail")}, false);
        isHovered |= isOver;
        x += step;
    }
    return isHovered;
}

/// How hard it is.
void AddStars(TGameElt& row, const TScenInfos& game) {
    constexpr int starsTop = 78, starStep = 18, starsWidth = 100; // the picture has them at its right end
    const int stars = game.Difficulty * starStep;
    if (game.Difficulty > 0)
        row.AddSprite(RightOfCard + stars - starsWidth, starsTop,
                      Concat("NewGame_difficulty_", game.Difficulty, ".png"));
}

/// That of the game whose preview is shown has a frame.
void AddCard(TGameElt& row, const TScenInfos& game, bool isShown) {
    const std::string card = Media && Media->HasImage(game.NormalImage) ? game.NormalImage : "Scenario_Off.png";
    const int width = Media ? Media->GetImageWidth(card) : 0, height = Media ? Media->GetImageHeight(card) : 0;
    if (height == 0) return;
    row.AddImage(card, CardLeft, CardTop, {.Scale = CardHeight * NaturalSize / height});
    if (!isShown) return;
    constexpr int rim = 2;
    const int right = CardLeft + CardHeight * width / height, bottom = CardTop + CardHeight;
    for (const TRect& side : {TRect{CardLeft - rim, CardTop - rim, right + rim, CardTop},
                              {CardLeft - rim, bottom, right + rim, bottom + rim},
                              {CardLeft - rim, CardTop, CardLeft, bottom},
                              {right, CardTop, right + rim, bottom}})
        row.AddRectangle(side.Left, side.Top, side.Right - side.Left, side.Bottom - side.Top, colTransparent,
                         GiltColor);
}

/// As is its whole row.
void LightUp(TGameElt& row) {
    constexpr int rim = 5, light = 34;
    if (Media)
        row.AddRectangle(rim, rim, Media->GetImageWidth(row.Picture) - 2 * rim,
                         Media->GetImageHeight(row.Picture) - 2 * rim, colTransparent, LimitAlpha(GiltColor, light));
}

/// The first until he points at one.
int GetShownLine() {
    return std::max(IndexOfSlot(PanelSlot::ListRow, Screen.Selection.ListedRow), 0);
}

/// True while the mouse is on it.
bool AddRow(TListThings& list, const TFrontEndElt& panel, const TCoo& place, const TListedFile& file, int line) {
    constexpr int indent = 24, top = 17, remarkTop = 45, lighter = 35, darkest = 190, right = 388;
    const int uid = Screen.Files.Rows[line].UID;
    const bool isGame = GetPickPurpose() == PickFor::LoadGame;
    TGameElt& row = AddPanelRow(list, panel, place, uid,
                                file.HasOrders ? "FilePicker Line attach.bmp" : "FilePicker Line.bmp", EltType::File);
    if (line == GetShownLine()) LightUp(row);
    const bool isHovered = (isGame && AddFileButtons(list, row, file, line)) || RenderInfos.HoveredUID == uid;
    if (GetPickPurpose() == PickFor::NewGame) AddStars(row, file.Game);
    AddCard(row, file.Game, line == GetShownLine());
    const int left = RightOfCard + (file.HasOrders ? indent : 0);
    row.AddFormattedText(FitTextToWidth(file.Line, Font::Name, right - left), Font::Name, left, top,
                         isHovered ? colWhite : ShadeColor(file.Color, lighter, darkest), {.Shadow = true});
    if (!file.Remark.empty()) row.AddText(file.Remark, Font::Text, RightOfCard, remarkTop, PanelTextColor);
    return isHovered;
}

void AddRows(TListThings& list, TFrontEndElt& panel, TFrontEndDef& def, const TFileKind& kind) {
    const int first = StartList(def, CountOf(Picker.Files));
    int& shown = Screen.Selection.ListedRow;
    for (int slot = 0; slot < std::min(panel.Capacity, panel.ElementCoords.Count()); ++slot) {
        const int line = first + slot;
        if (!IsIndexOf(line, Picker.Files)) break;
        if (AddRow(list, panel, panel.GetCooElt(slot), Picker.Files[line], line)) shown = Screen.Files.Rows[line].UID;
    }
    if (Picker.Files.empty()) {
        TPreview preview(list, panel);
        return ShowEmptyList(preview, panel);
    }
    ShowAdvice(list, panel, kind);
    const TListedFile& file = Picker.Files[std::min(GetShownLine(), CountOf(Picker.Files) - 1)];
    const bool isSaved = GetPickPurpose() == PickFor::LoadGame, isReplay = GetPickPurpose() == PickFor::Replay,
               hasRoom = isSaved || isReplay || file.Game.Tutorial;
    TPreview preview(list, panel, hasRoom ? Font::Large : Font::Text);
    if (isReplay) {
        preview.MoveDownTo(ShowPicture(panel, GetEventPicture(FramesPerPicture)));
        ShowReplay(preview, file.Replay);
        const TFactionDef* nation = FactionDefs.TryGet(file.Replay.FactionDefUID);
        if (nation) ShowRulers(preview, panel, def, {{nation->DisplayTag, "", ""}});
        return;
    }
    preview.MoveDownTo(ShowLandscape(panel, def, file.Game.NormalImage));
    isSaved ? ShowSavedGame(preview, file) : ShowScenario(preview, file.Game);
    if (hasRoom) ShowRulers(preview, panel, def, ListRulers(file.Game));
    if (RenderInfos.HoveredUID == shown && isSaved) ShowDelayedToolTip(list, {strSavePick}, false);
}

} // namespace

void ExportFilesList(TListThings& list) {
    const auto kind = std::ranges::find(Kinds, GetPickPurpose(), &TFileKind::Purpose);
    if (kind == std::end(Kinds)) return;
    TFrontEndElt* panel = FrontEnds.GetFEEByUID(FrontEndUID("FILEPICK"), true);
    TFrontEndDef* def = FrontEnds.GetFED("FILEPICK", false);
    if (!panel || !def) return;
    Picker.Refresh(*kind);
    panel->AddFEETextFormatted({.CooIndex = Title,
                                .Text = GetLocalString(kind->Title),
                                .FontID = Font::Title,
                                .Color = GiltColor,
                                .Shadow = true});
    AddRows(list, *panel, *def, *kind);
}
