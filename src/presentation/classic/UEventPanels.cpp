// The classic panels that show one message: events, the score, a question with its answers, and the lessons.
#include "commands/UScreen.h"
#include "commands/nation/ULedgerCommands.h"
#include "commands/nation/UShortfall.h"
#include "commands/states/LedgerPages.h"
#include "commands/states/UGameStates.h"
#include "drawing/UMediaLibrarian.h"
#include "factions/UFaction.h"
#include "factions/UFactions.h"
#include "factions/messages/UArrivals.h"
#include "factions/messages/UMessageTypes.h"
#include "factions/politics/UGameActors.h"
#include "foundation/display/UFontHandler.h"
#include "foundation/display/UFontNames.h"
#include "foundation/display/URenderInfos.h"
#include "foundation/files/UFileNames.h"
#include "foundation/texts/UFigures.h"
#include "foundation/texts/ULabels.h"
#include "foundation/texts/UScreenTexts.h"
#include "gui/UClearPlace.h"
#include "gui/UScreenVariants.h"
#include "presentation/USteps.h"
#include "presentation/classic/UPanelView.h"
#include "presentation/parts/UEventPage.h"
#include "presentation/parts/UEventPicture.h"
#include "presentation/parts/ULessonPointer.h"
#include "presentation/parts/UObjectiveTexts.h"
#include "presentation/parts/UOptionTerms.h"
#include "rules/UFactionMods.h"
#include "settings/UInterfaceSettings.h"

namespace {

/// The message on show. Without one the panel has nothing to say.
const TGameEvent* GetMessage(const char* asker) {
    const TGameEvent* message = Screen.Selection.Message;
    if (!message) LogOnce({asker, "No event selected"});
    return message;
}

// --- Events

namespace Event {
enum Place {
    Title = 0,
    ListTitle,
    Text,
    TextBesidePicture,
    TextBesideTallPicture,
    FirstRow,
    Picture,
    Date,
    Tailpiece,
    Flag,
    RowText,
    RowSign
};
enum Number {
    WrapWidth = 0,
    TallWrapWidth,
    LineHeight,
    RowWrapWidth,
    LongestForSmall, ///< letters of a story above a small tailpiece; the next two: above a larger one
    LongestForMedium,
    LongestForLarge,
    HasFlags,
    Rows,
    PaperEnd ///< where the ornament at its foot begins; the even paper above it can be shorter
};
} // namespace Event

/// A lesson has the arrow for the map in that field, which is no picture.
std::string GetPicture(const TGameEvent& message) {
    constexpr std::size_t lengthsPerPicture = 10, pictures = 10;
    const std::string own = GetPagePicture(message);
    if (HasText(own) && !ReadLessonPointer(own) && Media && Media->HasImage(own)) return own;
    return Concat("Event-img_CMN_NoImage", message.Body.size() / lengthsPerPicture % pictures, ".bmp");
}

/// Below a short story some panels have a picture, which is the larger the shorter it is.
void AddTailpiece(const TPanelView& panel, int letters) {
    const auto isBelow = [&](Event::Number limit) { return letters < panel.Def.GetParam(limit, false); };
    const std::string name = panel.Def.StrParams.empty() ? "" : panel.Def.GetStrParam(0);
    if (!isBelow(Event::LongestForSmall) || !HasText(name)) return;
    const std::string picture = FormatLocal(name, {isBelow(Event::LongestForLarge)    ? "Large"
                                                   : isBelow(Event::LongestForMedium) ? "Medium"
                                                                                      : "Small"});
    const int height = Media ? Media->GetImageHeight(picture) : 0;
    panel.AddPicture(picture, panel.Place(Event::Tailpiece) + TPoint{0, -height});
}

/// The paper is drawn without `spare` of its rows below `from`, where it is even, and stays in the middle of its place.
/// Wrapped texts are things of their own, and move with it.
void FoldPaper(const TPanelView& panel, int from, int spare, const std::vector<TGameElt*>& texts) {
    constexpr int fade = 48;
    if (spare <= 0) return;
    panel.Thing.Fold = {from, spare, fade};
    panel.Thing.Y += spare / 2;
    for (TGameElt* text : texts) text->Y += spare / 2;
}

void AddStory(const TPanelView& panel, const TGameEvent& message) {
    const std::string picture = GetPicture(message);
    const bool isTall = Media && Media->GetImageWidth(picture) < Media->GetImageHeight(picture);
    panel.AddPicture(picture, Event::Picture);
    panel.AddCentredText(GetPageTitle(message), Font::Heading, Event::Title, InkTitleColor);
    const std::string story = GetPageStory(message);
    AddTailpiece(panel, CountOf(story));
    constexpr int shortStory = 480; // letters
    const char* const font = CountOf(story) < shortStory ? Font::Large : Font::Text;
    const TPoint place = panel.Place(isTall ? Event::TextBesideTallPicture : Event::TextBesidePicture);
    const int width = panel.GetLineWidth(isTall ? Event::TallWrapWidth : Event::WrapWidth, Font::Large);
    const TTextBlock text = panel.AddBlock({story}, font, place, InkColor, width);
    // A few lines stand beside the middle of the picture, and the paper ends below whatever reaches further down.
    constexpr int gap = 24;
    const int height = text.LineCount * LineStepById(font), pictureHeight = Media ? Media->GetImageHeight(picture) : 0;
    text.Elt.Y += std::max(pictureHeight - height, 0) / 2;
    const int end = std::max(place.Y + height, panel.Place(Event::Picture).Y + pictureHeight) + gap;
    FoldPaper(panel, end, panel.Def.GetParam(Event::PaperEnd, false) - end, {&text.Elt});
}

void AddReinforcements(const TPanelView& panel, const TGameEvent& message) {
    const std::vector<TArrival> arrivals = ListArrivals(message);
    panel.AddCentredText(message.GetDisplayText(), Font::Heading, Event::ListTitle, InkTitleColor);
    panel.Def.Capacity = panel.Def.GetParam(Event::Rows, false);
    TPoint at = panel.Place(Event::FirstRow);
    const int first = StartList(panel.Def, CountOf(arrivals));
    for (int row = first; row < std::min(CountOf(arrivals), first + panel.Def.Capacity); ++row) {
        const TArrival& arrival = arrivals[row];
        const int uid = GetSlotUID(PanelSlot::EventRegion, row - first);
        const TFaction* owner = GameSim->Regions->GetOwner(arrival.Region);
        if (arrival.Unit) {
            panel.AddPicture("BR-OTANBack.bmp", at + panel.Place(Event::RowSign), uid).Color = arrival.Unit->Color;
            if (const TModel* model = arrival.Unit->GetFirstModel())
                panel.AddPicture(model->ImageID, at + panel.Place(Event::RowSign), uid);
        } else if (owner && panel.Def.GetParam(Event::HasFlags, false) == 1) {
            panel.AddPicture(owner->GetMiniFlagImage(), at + panel.Place(Event::Flag), uid);
        }
        panel.AddText(arrival.Name, arrival.Unit ? Font::Text : Font::Button, at + panel.Place(Event::RowText),
                      InkColor);
        panel.AddHint(uid, {strLedgerUnitListFocus});
        at.Y += panel.Def.GetParam(Event::LineHeight, false);
    }
}

// --- What a message only counts: the modifiers of the nation, and its chain of command

struct TReportRow {
    std::string Picture, Name, Remark, Hint;
};

std::vector<TReportRow> ListModifiers(const TFaction& player) {
    std::vector<TReportRow> rows;
    for (const int uid : player.GetFacModGroups())
        if (const TFactionMod* modifier = FactionMods.TryGet(uid))
            rows.push_back({modifier->ImageSmall, modifier->Name, modifier->Text, modifier->GetEffectText()});
    return rows;
}

/// Whoever obeys stands further to the right.
std::vector<TReportRow> ListChainOfCommand(const TFaction& player) {
    std::vector<TReportRow> rows;
    for (const TSubUnit* leader : player.ListCommanders()) {
        if (!leader->GetGroup() || !leader->GetUnit()) continue;
        const TGroup& group = *leader->GetGroup();
        const std::string name = leader->IsGHQCommander()  ? group.GetName()
                                 : leader->IsHQCommander() ? "   " + group.GetName()
                                                           : "      " + leader->GetUnit()->GetDisplayName();
        rows.push_back({leader->GetCounterImage(), name, Concat(leader->GetName(), ", ", group.GetStartRegionName())});
    }
    return rows;
}

void AddReport(const TPanelView& panel, const TGameEvent& message, const std::vector<TReportRow>& rows) {
    constexpr int remarkShift = 180, remarkWidth = 320;
    panel.AddCentredText(message.GetDisplayText(), Font::Heading, Event::ListTitle, InkTitleColor);
    panel.Def.Capacity = panel.Def.GetParam(Event::Rows, false);
    const int first = StartList(panel.Def, CountOf(rows));
    for (int row = first; row < std::min(CountOf(rows), first + panel.Def.Capacity); ++row) {
        const TPoint at = panel.Place(Event::FirstRow) +
                          (row - first) * TPoint{0, panel.Def.GetParam(Event::LineHeight, false)},
                     text = at + panel.Place(Event::RowText);
        const int uid = GetSlotUID(PanelSlot::EventRegion, row - first);
        panel.AddPicture(rows[row].Picture, at + panel.Place(Event::RowSign), uid);
        panel.AddText(rows[row].Name, Font::Button, text, InkColor);
        panel.AddText(FitTextToWidth(rows[row].Remark, Font::Text, remarkWidth), Font::Text,
                      text + TPoint{remarkShift, 0}, InkColor);
        panel.AddHint(uid, {rows[row].Remark, rows[row].Hint});
    }
}

// --- Questions

namespace Choice {
enum Place { Caption = 0, Picture, Text, Title, Seal };
enum Number { WrapWidth = 0, ResultWidth = 2 };
} // namespace Choice

struct TAnswerText {
    std::string Caption, Result;
    TColor Ink;
};

/// What the answer costs and brings, by the rules and by the words of the event; or what is lacking for the chosen one.
TAnswerText DescribeAnswer(const TAskedOption& asked, const TActorPoolRec& question, int answer, bool isChosen) {
    const std::string caption = GetLocalString(question.TextChoice[answer - 1]);
    const std::string lack = DescribeLackForAnswer(asked.ActorUID, asked.Name, answer);
    const TColor ink = lack.empty() ? InkColor : InkWarningColor;
    if (isChosen && !lack.empty()) return {caption, lack, ink};
    const std::string terms = DescribeAnswerTerms(*GameSim->PlayerFaction, asked.ActorUID, asked.Name, answer);
    const std::string& hint = question.ToolChoice[answer - 1];
    const std::string told = HasText(hint) ? GetLocalString(hint) : "";
    return {caption, Concat(terms, terms.empty() || told.empty() ? "" : ". ", told), ink};
}

/// Gives where it ends.
int AddAnswer(const TPanelView& panel, const TAnswerText& answer, TPoint place, int uid,
              std::vector<TGameElt*>& texts) {
    const auto& [caption, result, ink] = answer;
    constexpr TPoint belowAnswer{0, 49};
    const std::string button = panel.Def.GetStrParam(0);
    panel.AddPicture(button, place, uid);
    panel.AddText(caption, Font::Large, place + panel.Place(Choice::Caption) + ToMiddleOf(button, caption, Font::Large),
                  PanelTextColor);
    const int end = place.Y + (Media ? Media->GetImageHeight(button) : 0);
    if (result.empty()) return end;
    const TTextBlock words = panel.AddBlock({result}, Font::Text, place + belowAnswer, ink,
                                            panel.GetLineWidth(Choice::ResultWidth, Font::Text));
    texts.push_back(&words.Elt);
    panel.AddHint(uid, {result});
    return std::max(end, place.Y + belowAnswer.Y + words.LineCount * LineStepById(Font::Text));
}

void AddAnswers(const TPanelView& panel, const TAskedOption& asked) {
    constexpr int most = 4;
    const TFaction& player = *GameSim->PlayerFaction;
    const TActorPoolRec question = player.GetActorPool(asked.ActorUID, asked.Name);
    const int chosen = player.GetComplexActor(asked.ActorUID, asked.Name).Count;
    const std::string& image = HasText(question.SParam1) ? question.SParam1 : question.ImageID;
    panel.AddCentredText(GetLocalString(question.Title), Font::Heading, Choice::Title, InkTitleColor);
    const int picture = GetSlotUID(PanelSlot::EventChoice, 0);
    const std::string shown = Media && Media->HasImage(image) ? image : "Event-img_CMN_NoImage1.bmp";
    panel.AddPicture(shown, Choice::Picture, picture);
    if (HasText(question.ToolString)) panel.AddHint(picture, {GetLocalString(question.ToolString)});
    const TTextBlock text = panel.AddBlock({GetLocalString(question.MsgString)}, Font::Large, panel.Place(Choice::Text),
                                           InkColor, panel.GetLineWidth(Choice::WrapWidth, Font::Large));
    std::vector texts{&text.Elt};
    // The answers follow a long text, and one another.
    constexpr int belowText = 16, belowAnswer = 8;
    int free = panel.Place(Choice::Text).Y + text.LineCount * LineStepById(Font::Large) + belowText;
    TPoint shift{0, 0};
    int end = panel.Place(Choice::Picture).Y + (Media ? Media->GetImageHeight(shown) : 0);
    for (int answer = 1; answer <= std::min(question.MaxChoices, most) && panel.Row(answer - 1); ++answer) {
        const TPoint row = *panel.Row(answer - 1);
        shift.Y = std::max(shift.Y, free - row.Y);
        const TPoint place = row + shift;
        const int uid = GetSlotUID(PanelSlot::EventChoice, answer);
        const int answerEnd =
            AddAnswer(panel, DescribeAnswer(asked, question, answer, answer == chosen), place, uid, texts);
        free = answerEnd + belowAnswer;
        end = std::max(end, answerEnd);
        if (answer == chosen) panel.AddPicture(player.GetSignatureSmallImage(), place + panel.Place(Choice::Seal), uid);
    }
    // Above the text: towards its foot the paper is darker.
    constexpr int margin = 44;
    FoldPaper(panel, panel.Place(Choice::Text).Y, panel.Thing.GetHeight() - margin - end, texts);
}

// --- Lessons

namespace Lesson {
enum Place { Title = 0, Text };
enum Number { WrapWidth = 1, TextHeight };
} // namespace Lesson

bool IsLesson(const TGameEvent& message) {
    return message.SubType == MessageType::PopUpText || message.SubType == MessageType::PopUpAdvText;
}

/// The arrows of the panel turn over the lessons; a message that was opened brings its own.
const TGameEvent* TurnLessons(TFrontEndDef& panel, const TGameEvent* selected) {
    std::vector<const TGameEvent*> lessons;
    for (const TGameEvent* message : *GameSim->PlayerFaction->Events)
        if (IsLesson(*message)) lessons.push_back(message);
    panel.ItemCount = CountOf(lessons);
    panel.Capacity = 1;
    const auto found = std::ranges::find(lessons, selected);
    if (panel.ScrollPos == Screen.Pages.Lesson && found != lessons.end())
        panel.SetScrollPos(int(found - lessons.begin()));
    Screen.Pages.Lesson = panel.ScrollPos;
    return IsIndexOf(panel.ScrollPos, lessons) ? lessons[panel.ScrollPos] : nullptr;
}

constexpr int AbovePanels = 212; ///< those at the foot of the screen

/// The corner or edge of the screen that the lesson asks for, clockwise: 1 is the upper left corner. It steps aside for
/// what it points at, or else for the lands that it speaks of.
TPoint FindPlaceOf(const TGameEvent& lesson, const TFrontEndDef& panel) {
    constexpr int top = 2, left = 8, belowBars = 96, belowFlag = 136;
    const auto onPanel = [&](int pixels) { return MulDiv(pixels, NaturalSize, panel.Zoom); };
    const auto onScreen = [&](int pixels) { return MulDiv(pixels, panel.Zoom, NaturalSize); };
    const int anchor = StrToIntDef(lesson.Name3, 0), width = onScreen(panel.GetWidth()),
              height = onScreen(panel.GetHeight());
    const int right = RenderInfos.ScreenWidth - width, bottom = RenderInfos.ScreenHeight - height;
    const bool isRight = anchor >= 3 && anchor <= 5, isBottom = anchor >= 5 && anchor <= 7;
    const int x = isRight ? right : anchor == top || anchor == 6 ? right / 2 : 0;
    const int y = isBottom                        ? bottom - AbovePanels
                  : anchor == 4 || anchor == left ? bottom / 2
                  : x == 0                        ? belowFlag
                                                  : belowBars;
    std::vector<TRect> others = FindNamedLands(GetLocalString(lesson.Body));
    if (const auto goal = FindPointedPlace(lesson.Name1)) {
        others = ListCounters();
        others.push_back(*goal);
    }
    const TRect place =
        FindClearPlace({x, y, x + width, y + height},
                       {0, belowFlag, RenderInfos.ScreenWidth, RenderInfos.ScreenHeight - AbovePanels}, others);
    return {onPanel(place.Left), onPanel(place.Top)};
}

/// Once it is there it stays, whatever the map does.
void PutInPlace(TFrontEndDef& panel, const TGameEvent& lesson) {
    constexpr int framesToSettle = 5;
    static std::string placed;
    static int frames = 0;
    static TPoint place;
    const std::string wanted = Concat(lesson.Body, RenderInfos.ScreenWidth, "x", RenderInfos.ScreenHeight);
    if (std::exchange(placed, wanted) != wanted) {
        frames = 0;
        ScrollToPointedPlace(lesson.Name1, AbovePanels);
    }
    panel.Zoom =
        GetWindowZoom({RenderInfos.ScreenWidth, RenderInfos.ScreenHeight}, {panel.GetWidth(), panel.GetHeight()});
    if (frames < framesToSettle) {
        place = FindPlaceOf(lesson, panel);
        ++frames;
    }
    panel.X = place.X;
    panel.Y = place.Y;
}

/// Leaves out the empty paper between a short lesson and the buttons, which move up.
void FoldBelowText(const TPanelView& panel, int height) {
    const int spare = panel.Def.GetParam(Lesson::TextHeight, false) - height;
    if (spare > 0) panel.Thing.Fold = {panel.Place(Lesson::Text).Y, spare};
}

/// With the date below it.
void AddTitleOnPicture(const TPanelView& panel, const std::string& title, TPoint place, TPoint picture) {
    constexpr TPoint below{2, 62}, rim{2, 2};
    panel.AddPicture(GetTitleVeil(place.X - picture.X, title), picture + rim);
    panel.AddText(title, Font::Grand, place, GiltColor, {.Shadow = true});
    panel.AddText(TellDateAndTurns(", "), Font::Italic, place + below, PanelTextColor);
}

/// The first paragraph is the heading of the others, of what has decided the game and of our goals. A tutorial has only
/// the story, which is long. Returns where it ends.
int AddOutcome(const TPanelView& panel, const std::string& story, TPoint place, int width) {
    constexpr int belowHeading = 6;
    const auto add = [&](const std::string& text, std::string_view font, TColor color) {
        place.Y += panel.AddBlock({text}, font, place, color, width).LineCount * LineStepById(font);
    };
    if (GameSim->IsTutorial) {
        add(story, Font::Large, InkColor);
        return place.Y;
    }
    const std::size_t end = std::min(story.find('\xA7'), story.size());
    const std::size_t next = std::min(story.find_first_not_of('\xA7', end), story.size());
    add(story.substr(0, end), Font::Heading, InkTitleColor);
    place.Y += belowHeading;
    const std::string reason = TellWhoWon();
    Lines texts = TellGoals();
    texts.insert(texts.begin(), Concat(reason, reason.empty() ? "" : ". ", story.substr(next)));
    for (const std::string& text : texts)
        if (!text.empty()) add(ReplaceEach(text, "\xA7", " "), Font::Large, InkColor);
    return place.Y;
}

/// How we stand among the nations, and our points beside those of the best rival.
void AddScores(const TPanelView& panel, TPoint place, TPoint step) {
    struct TField {
        const char* Name;
        TRanking::Field Field;
    };
    constexpr TField fields[] = {{"strScoreMilitary", TRanking::Military},
                                 {"strScoreEconomy", TRanking::Industry},
                                 {"strScoreDiplomacy", TRanking::Victory},
                                 {"strScoreSocial", TRanking::Society}};
    constexpr TPoint barDown{0, 24}, pointsDown{0, 40};
    constexpr TSize bar{140, 12};
    constexpr int flagAndGap = 38;
    constexpr TColor behind = MakeRGBA(111, 165, 196, 255), theirs = MakeRGBA(185, 138, 74, 255);
    const TFaction& player = *GameSim->PlayerFaction;
    for (const TField& field : fields) {
        if (GameSim->IsTutorial && field.Field == TRanking::Victory) continue; // it is won by its goal alone
        const TFaction* rival = FindBestRival(player, field.Field);
        const int own = GetScore(player, field.Field), other = rival ? GetScore(*rival, field.Field) : 0;
        panel.AddText(GetLocalString(field.Name), Font::Button, place, InkTitleColor);
        if (own + other > 0)
            panel.AddBoxes(PaintShares(bar, own + other, {{own, own >= other ? GoodColor : behind}, {other, theirs}}),
                           place + barDown);
        const auto addToTheRight = [&](std::string_view text, TPoint at) {
            const int left = bar.Width - TextWidthByFont(text, Font::Text);
            panel.AddText(text, Font::Text, at + TPoint{left, 0}, InkColor);
            return left;
        };
        addToTheRight(Trim(NumberedName(player.GetRanking().Ranks[field.Field], "")), place + TPoint{0, 1});
        panel.AddText(Concat(GetLocalString("strScoreHeadOurs"), " ", WriteFigure(own)), Font::Text, place + pointsDown,
                      InkColor);
        if (rival) {
            const int left = addToTheRight(WriteFigure(other), place + pointsDown);
            panel.AddPicture(rival->GetMiniFlagImage(), place + pointsDown + TPoint{left - flagAndGap, -1});
        }
        place = place + step;
    }
}

void AddPointer(TListThings& list, const std::string& text) {
    const ScopedValue zoom(list.Zoom, NaturalSize); // it points at the map, below all panels, or at the bars
    if (const auto pointer = ReadLessonPointer(text))
        AddPlainGameElt(list, pointer->OnMap ? Level::Window : Level::ToolTip, pointer->X, pointer->Y,
                        pointer->Picture);
}

} // namespace

void ExportEventWindow(TListThings& list) {
    if (!GameStates.IsInState(stEvtWindow)) return;
    const auto panel = TPanelView::Find(list, "EVENTWINDOW");
    if (!panel) return;
    if (GameStates.IsInState(stTutorWin)) GameStates.Show(stTutorWin, false);
    const TGameEvent* message = GetMessage("TGameSim.ExportEventWindow");
    if (!message) return;
    panel->Def.ItemCount = 0; // of the message before
    if (const std::string paper = GameSim->PlayerFaction->GetEventBackImage(); !paper.empty())
        panel->Thing.Picture = paper; // and so the mouse does not reach the map through it
    panel->AddText(TurnDateLabel(GameSim->CurrentTurn, WithComma::Yes), Font::Text, panel->Place(Event::Date),
                   InkColor);
    if (HasText(message->Body))
        AddStory(*panel, *message);
    else if (message->SubType == MessageType::Reinforcements)
        AddReinforcements(*panel, *message);
    else if (message->SubType == MessageType::FMSummary)
        AddReport(*panel, *message, ListModifiers(*GameSim->PlayerFaction));
    else if (message->SubType == MessageType::ArmyHierarchySummary)
        AddReport(*panel, *message, ListChainOfCommand(*GameSim->PlayerFaction));
    else
        panel->AddCentredText(message->GetDisplayText(), Font::Heading, Event::Title, InkTitleColor);
}

void ExportScoreWindow(TListThings& list) {
    enum Place { Title = 0, Text, Picture, Result, Scores, ScoreStep, Remark };
    enum Number { WrapWidth = 0, TitleOnPicture };
    if (!GameStates.IsInState(stScoreWin) || IsHosting() || (HasWindowForEachPage() && inoNewScoreWindow)) return;
    const auto panel = TPanelView::Find(list, "SCOREWIN");
    const TGameEvent* message = panel ? GetMessage("TGameSim.ExportScoreWindow") : nullptr;
    if (!message) return;
    const TFaction& player = *GameSim->PlayerFaction;
    const TFaction* enemy = player.FindStrongestEnemy(-1);
    const std::string story = FormatLocal(GetLocalString(message->Body), {player.GetVP(), enemy ? enemy->GetVP() : 0});
    const int textEnd = AddOutcome(*panel, story, panel->Place(Text), panel->GetLineWidth(WrapWidth, Font::Large));
    if (HasText(message->Name1))
        panel->AddPicture(GetWidePicture(FileNameNoExt(message->Name1), message->Name1), Picture);
    if (const std::string title = GetLocalString(message->Title); panel->Def.GetParam(TitleOnPicture, false) > 0)
        AddTitleOnPicture(*panel, title, panel->Place(Title), panel->Place(Picture));
    else
        panel->AddCentredText(title, Font::Heading, Title, InkTitleColor);
    panel->AddPicture(message->SubType == MessageType::Victory ? "scores_victory.png" : "scores_defeat.png", Result);
    if (panel->HasPlace(Remark))
        panel->AddText(GetLocalString("strScoreAfter"), Font::Text, panel->Place(Remark), InkColor);
    if (!panel->HasPlace(Scores)) return;
    // Below a short text they move up, and have as much room above as below.
    constexpr int aboveButtons = 22;
    const TPoint place = panel->Place(Scores);
    const int above = std::max(place.Y - textEnd - aboveButtons, 0) / 2;
    AddScores(*panel, {place.X, place.Y - above}, panel->Place(ScoreStep));
}

void ExportMultiChEvent(TListThings& list) {
    if (!GameStates.IsInState(stMultiChEvt) || inoMultiChoiceGUI) return;
    const auto panel = TPanelView::Find(list, "MULTICHOICEEVENT");
    if (!panel) return;
    if (GameStates.IsInState(stTutorWin)) GameStates.Show(stTutorWin, false);
    if (const TAskedOption asked = GetAskedOption(); !asked.Name.empty())
        AddAnswers(*panel, asked);
    else
        LogOnce({"TGameSim.ExportMultiChEvent", "No event selected"});
}

void ExportTutorWindow(TListThings& list) {
    if (inoUseNewWindowsCW || !GameStates.IsInState(stTutorWin) || GameStates.IsInState(stEvtWindow) ||
        GameStates.IsInState(stScoreWin))
        return;
    const auto panel = TPanelView::Find(list, "TUTORWIN");
    if (!panel || !GameSim->PlayerFaction) return;
    const TGameEvent* message = Screen.Selection.Message = TurnLessons(panel->Def, Screen.Selection.Message);
    if (!message) return GameStates.Show(stTutorWin, false);
    AddPointer(list, message->Name1);
    PutInPlace(panel->Def, *message);
    panel->AddText(GetLocalString(message->Title), Font::Heading,
                   {panel->Place(Lesson::Text).X, panel->Place(Lesson::Title).Y}, colTutorWinTitle);
    constexpr int shortLesson = 280; // letters
    const std::string lesson = GetLocalString(message->Body);
    const std::string_view font = CountOf(lesson) < shortLesson ? Font::Large : Font::Text;
    const TTextBlock text = panel->AddBlock({lesson}, font, panel->Place(Lesson::Text), InkColor,
                                            panel->GetLineWidth(Lesson::WrapWidth, Font::Large));
    FoldBelowText(*panel, text.LineCount * LineStepById(font));
}
