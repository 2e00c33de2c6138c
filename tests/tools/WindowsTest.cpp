// The sources of windows: what the game gets of them, and which slips stop the generator.
#include "support/Support.h"

#include "makegame/Modules.h"

using namespace makegame;
using testing::HasSubstr;

namespace {

const std::string Styles = "colour Ivory 242|234|211|255\n"
                           "font Text \"Some Face\" 11\n"
                           "font Button \"Some Face\" 12 bold\n"
                           "font Narrow \"Some Face\" 9 tight\n"
                           "style Label font=Text color=Ivory valign=center\n"
                           "style Button paint=button font=Button color=Ivory\n"
                           "style Edit paint=well font=Text color=Ivory\n"
                           "style Track paint=well\n"
                           "style Panel paint=panel\n"
                           "style Sheet paint=leaf\n"
                           "style TableHead paint=table-head\n"
                           "style Rule paint=rule\n"
                           "style InkHead font=Text color=Ivory\n"
                           "style ColumnHead font=Text color=Ivory\n"
                           "style Scroll paint=well\n"
                           "block Pair left= right=btnRight\n"
                           "  row\n"
                           "    button {left} 50x20\n"
                           "    content\n"
                           "    button {right} 50x20\n";

struct TMade {
    std::map<std::string, std::string> Files;
    TPictureList Pictures;
};

TMade Make(const std::string& window) {
    TempFolder data;
    data.Write("Styles.txt", Styles);
    data.Write("Window.txt", window);
    TGameFolder game;
    game.AddText("strYes");
    TMade made;
    TNotedSlips::Take();
    AddWindows(data.Path(), game);
    if (const std::string slips = TNotedSlips::Take(); !slips.empty()) throw TSlip(slips);
    made.Files = game.Files();
    made.Pictures = game.Pictures;
    return made;
}

/// The lines of one widget, without its indentation.
std::string Widget(const TMade& made, const std::string& window, const std::string& name) {
    const std::string& file = made.Files.at("FrontEnd/" + window + ".dfm");
    const std::size_t start = file.find("  object " + name + ":");
    return start == std::string::npos ? "" : file.substr(start, file.find("  end\r\n", start) - start);
}

TEST(Windows, ADialogBecomesItsWidgetsWithTheDataLast) {
    const TMade made = Make("== GUIQuitDialog layer=170 anchor=CenterCenter\n"
                            "column style=Panel pad=20 gap=16\n"
                            "  label lbTitle 260x24 align=center text=$strYes\n"
                            "  row gap=20\n"
                            "    button btnYes 120x32 text=$strYes\n"
                            "    button btnNo 120x32 closes\n");
    const std::string& file = made.Files.at("FrontEnd/GUIQuitDialog.dfm");
    EXPECT_THAT(file, testing::StartsWith("object GUIQuitDialog: TMainForm\r\n  Caption = 'GUIQuitDialog'\r\n"
                                          "  ClientWidth = 300\r\n  ClientHeight = 112\r\n"));
    EXPECT_THAT(file, testing::EndsWith("  object Data: TZekDxFormDataD\r\n"
                                        "    BackImage = 'GUIQuitDialog_Back.png'\r\n"
                                        "    GameState = stGUIQuitDialog\r\n"
                                        "    ZekAnchors = aaCenterCenter\r\n"
                                        "    Layer = 170\r\n"
                                        "    UID = 50170\r\n"
                                        "  end\r\nend\r\n"));
    EXPECT_EQ(Widget(made, "GUIQuitDialog", "btnNo"), "  object btnNo: TZekButtonD\r\n"
                                                      "    Left = 160\r\n"
                                                      "    Top = 60\r\n"
                                                      "    DefaultImage = 'Button_120x32.png'\r\n"
                                                      "    OverImage = 'Button_120x32_Over.png'\r\n"
                                                      "    DownImage = 'Button_120x32_Down.png'\r\n"
                                                      "    DisaImage = 'Button_120x32_Off.png'\r\n"
                                                      "    FontID = 1\r\n"
                                                      "    FontColor = '242|234|211|255'\r\n"
                                                      "    ModalResult = 2\r\n");
    EXPECT_TRUE(made.Pictures.Find("Button_120x32_Over.png"));
    EXPECT_TRUE(made.Pictures.Find("GUIQuitDialog_Back.png"));
    EXPECT_EQ(made.Files.at("GameData/Fonts.ini"), "{Font}\r\nSome Face\r\n\r\n11\r\n0\r\n0\r\n{/Font}\r\n"
                                                   "{Font}\r\nSome Face\r\n\r\n12\r\n1\r\n0\r\n{/Font}\r\n"
                                                   "{Font}\r\nSome Face\r\n\r\n9\r\n0\r\n0\r\n{/Font}\r\n");
    const std::string& larger = made.Files.at("GameData/Fonts120.ini");
    EXPECT_THAT(larger, HasSubstr("Some Face\r\n\r\n13\r\n1\r\n"));
    EXPECT_THAT(larger, HasSubstr("Some Face\r\n\r\n9\r\n0\r\n")) << "a tight one stays as it is";
}

TEST(Windows, RepeatsCountAndBlocksTakeTheirPlace) {
    const TMade made = Make("== GUITutorWin\n"
                            "use Pair left=btnLeft\n"
                            "  repeat 2 down gap=10\n"
                            "    repeat 2 from=1 image imgAbies##_# 30x20\n");
    EXPECT_THAT(Widget(made, "GUITutorWin", "imgAbies01_2"), HasSubstr("Left = 80\r\n    Top = 30\r\n"));
    EXPECT_THAT(Widget(made, "GUITutorWin", "btnRight"), HasSubstr("Left = 110\r\n    Top = 15\r\n"));
}

TEST(Windows, ATableHasHeadsAboveItsCellsAndAScrollBar) {
    const TMade made = Make("== GUITutorWin\n"
                            "table 3 row=20 head=30\n"
                            "  col 40\n"
                            "    image imgFlag# 20x10\n"
                            "  col 60 btnHeadPower slot=-1 text=$strYes align=right\n"
                            "    label lbPower# *x20\n");
    EXPECT_THAT(Widget(made, "GUITutorWin", "btnHeadPower"), HasSubstr("Left = 40\r\n    Top = 0\r\n"));
    EXPECT_THAT(Widget(made, "GUITutorWin", "btnHeadPower"), HasSubstr("DatasetIdx = -1\r\n"));
    EXPECT_THAT(Widget(made, "GUITutorWin", "lbTextbtnHeadPower"), HasSubstr("Alignment = taRightJustify\r\n"));
    EXPECT_THAT(Widget(made, "GUITutorWin", "lbPower3"), HasSubstr("Left = 48\r\n    Top = 70\r\n    Width = 44\r\n"));
    EXPECT_THAT(Widget(made, "GUITutorWin", "sbRows"),
                HasSubstr("Left = 102\r\n    Top = 30\r\n    Width = 16\r\n    Height = 60\r\n"));
}

TEST(Windows, WhatLiesOnTopIsDrawnAndClickedFirst) {
    const TMade made = Make("== GUITutorWin\n"
                            "over\n"
                            "  image imgBack 100x50\n"
                            "  row\n"
                            "    button btnAccept 50x20 text=$strYes\n"
                            "    space 10\n"
                            "  label lbName 40x20\n"
                            "at 0,60 track tbTax 100x16\n");
    EXPECT_THAT(Widget(made, "GUITutorWin", "btnAccept"), HasSubstr("LevelOffset = 1\r\n"));
    EXPECT_THAT(Widget(made, "GUITutorWin", "imgBack"), Not(HasSubstr("LevelOffset")));
    EXPECT_THAT(Widget(made, "GUITutorWin", "lbName"), Not(HasSubstr("LevelOffset")));
    EXPECT_THAT(Widget(made, "GUITutorWin", "tbTax"), HasSubstr("LevelOffset = 1\r\n"));
}

TEST(Windows, APanelThatGrowsShowsWhatFitsAndKeepsItsEdges) {
    const TMade made = Make("== GUIStackPanel anchor=DownLeft widths=400|500|550|600|700|800 store1=@btnUnit\n"
                            "row style=Panel *x60\n"
                            "  button btnLeft 30x20\n"
                            "  repeat 7 *x gap=10 button btnUnit# 90x20\n"
                            "  button btnRight 30x20\n");
    EXPECT_THAT(made.Files.at("FrontEnd/GUIStackPanel.dfm"), HasSubstr("ZA_StorageVal1 = '3|4|5|6|7'"));
    EXPECT_THAT(Widget(made, "GUIStackPanel", "btnLeft"), HasSubstr("Left = 0\r\n    Top = 20\r\n    Default"));
    EXPECT_THAT(Widget(made, "GUIStackPanel", "btnRight"),
                HasSubstr("Left = 0\r\n    Top = 20\r\n    ZekAnchors = aaTopRight"));
    EXPECT_EQ(made.Pictures.Orders().at("GUISTACKPANEL_BACK1280").Width, 500);
    EXPECT_EQ(made.Pictures.Orders().at("GUISTACKPANEL_BACK1366").Width, 550) << "with as many units as at 1280";
    EXPECT_THAT(made.Files.at("FrontEnd/GUIStackPanel.dfm"), HasSubstr("BG1920 = 'GUIStackPanel_Back1920.png'"));
}

TEST(Windows, APanelHasNumberedPlacesAndCommands) {
    const TMade made = Make("== MINIMAP panel layer=91 anchor=DownRight at=8,4\n"
                            "column pad=10\n"
                            "  command btnMap 40x30 does=MiniMapClick style=Button\n"
                            "  at 5,6 place 1 level=2\n"
                            "  at 7,8 text 1\n"
                            "  number 0 value=3\n");
    EXPECT_EQ(made.Files.at("FrontEnd/MINIMAP.fte"),
              "UID = 50006\r\nBitmap = NothingBitmap.bmp\r\nx = 8\r\ny = 4\r\nz = 91\r\nCapacity = 2\r\n"
              "Anchor = RightBottom\r\nCoo1 = 0|0|0\r\nCoo2 = 15|16|2\r\nBtn1 = btnMap|10|10\r\n"
              "Various0 = 0|0\r\nVarious1 = 17|18\r\nParam0 = 3\r\n{ButtonDef}\r\nImage = Button_40x30.png\r\n"
              "OverImage = Button_40x30_Over.png\r\nDownImage = Button_40x30_Down.png\r\n"
              "DisaImage = Button_40x30_Off.png\r\nUpAction = MiniMapClick\r\nFontID = 1\r\n"
              "CapColor = 242|234|211|255\r\n{/ButtonDef}\r\n");
}

TEST(Windows, AStyleDropsWhatItLeavesEmpty) {
    const TMade made = Make("style Bare : Panel paint=\n"
                            "== GUIQuitDialog\n"
                            "column style=Bare\n"
                            "  label lbA 20x20\n");
    EXPECT_THAT(made.Files.at("FrontEnd/GUIQuitDialog.dfm"), testing::Not(HasSubstr("BackImage")));
}

TEST(Windows, ASlipNamesItsFileAndLine) {
    const std::string head = "== GUIQuitDialog\n";
    std::string manyUses = head;
    for (int use = 0; use < 21; ++use) manyUses += "use Nothing\n";
    const struct {
        std::string Text;
        const char* Message;
    } cases[] = {
        {head + "button btnA 9x9 hint=\"Time: 10\"", "Window.txt:2: a text in a window cannot hold a colon"},
        {head + "button guiquitdialogA 9x9", ":2: guiquitdialogA must not hold the name of its window"},
        {head + "button btnA 9x9 slot=7\nbutton btnB 9x9 slot=7", ":3: the slot 7 is already given at"},
        {head + "== GUIMsgBar uid=50170", ":2: the UID 50170 is already given at"},
        {head + "row 20x20\n  button btnA 30x9", ":3: btnA is outside its window"},
        {head + "button btnA 30x20\nat 20,10 button btnB 30x20", ":3: btnB lies on btnA"},
        {head + "button btnA 30x20 text=$strYes level=3", ":2: btnA would cover its own text"},
        {"== GUIQuitDialog layer=92", ":1: a layer is 90, 95"},
        {"== Nowhere", ":1: no state is called like the window"},
        {"== Nowhere state=stGUIQuitDialgo", ":1: there is no state stGUIQuitDialgo (perhaps stGUIQuitDialog)"},
        {head + "button btnA 9x9\nbutton BTNA 9x9", ":3: the widget BTNA is already given"},
        {head + "label lbA x20", ":2: lbA needs a width"},
        {head + "label lbA 20x20 text=$strNowhere", ":2: there is no text $strNowhere"},
        {head + "label lbA 20x20 colour=Red", ":2: a label has no \"colour\""},
        {head + "label lbA 20x20 color=Red", ":2: there is no colour Red"},
        {head + "label lbA 20x20 align=middle", ":2: \"middle\" is no align of a label; it can be left, center, right"},
        {head + "button btnA 9x9 slot=3000\nbutton btnB 9x9 slot=3000", ":3: slots go up to 2047"},
        {"== GUIQuitDialog style=Paper\nlable lbA 20x20", ":1: there is no style Paper"},
        {"== GUIQuitDialog style=Paper\nlable lbA 20x20", ":2: there is no \"lable\""},
        {head + "label lbA 20x20 big", ":2: \"big\" is neither"},
        {head + "art 20x20 paint=icon", ":2: this art has neither icon= nor another paint="},
        {head + "art 20x20 figure=infantry", ":2: an art has no \"figure\""},
        {head + "lable lbA 20x20", ":2: there is no \"lable\""},
        {head + "table 3\n  row 30", ":3: a table holds"},
        {head + "use Nothing", ":2: there is no block Nothing"},
        {manyUses, ":22: there is no block Nothing"},
        {"block Me\n  use Me\n  use Me\n" + head + "use Me", ":3: the block Me uses itself"},
        {head + "use Pair middle=btnA", ":2: the block Pair has no \"middle\""},
        {head + "button btn# 9x9", ":2: nothing takes the place of #"},
        {head + "button btnA 9x9\n  label lbB 9x9", ":3: a button holds nothing"},
        {head + "command btnA 9x9", ":2: only a panel has a command"},
        {"== MINIMAP panel\ncommand btnA 9x9 looks=off|over", ":2: expected four looks"},
        {"== MINIMAB panel", ":1: the game knows no panel MINIMAB"},
        {"button btnA 9x9", ":1: a window begins with"},
    };
    for (const auto& c : cases)
        EXPECT_THAT([&] { Make(c.Text); }, testing::ThrowsMessage<TSlip>(HasSubstr(c.Message))) << c.Text;
}

} // namespace
