// Reading widget files: names, variants for widths, and what is wrong in them.
#include "gui/Fixture.h"

using WidgetFiles = GuiTest;

TEST_F(WidgetFiles, FindsWidgetsInAnyLetterCase) {
    Load("object Btn1: TZekButtonD\n  Left = 7\n  Caption = 'Save ''all'''\nend\n"
         "object lbTime: TZekLabelD\n  Caption = 'Time: 10'\n  Left = 9\nend\n"
         "object MainList: TZekImageD\nend\n"
         "object Strange: TButton\n  Left = 3\nend");
    const auto* button = Widgets.Get<TZekGraphicButton>("MAIN.BTN1");
    ASSERT_TRUE(button);
    EXPECT_EQ(button->Name, "Main.Btn1");
    EXPECT_EQ(button->GetCaption(), "Save all");
    EXPECT_EQ(button->GetFormUID(), FormUID);
    // A colon ends the block, even in a value.
    EXPECT_EQ(Get<TZekLabel>("lbTime").Left, 0);
    EXPECT_TRUE(Widgets.GetComponentByName("MainList"));
    EXPECT_FALSE(Widgets.Get<TZekLabel>("Main.Btn1")) << "of another kind";
    EXPECT_FALSE(Widgets.GetComponentByName("Main.Strange", Missing::Ignore));
    ExpectLog("Main.Btn2 is missing.");
    for (int time = 0; time < 5; ++time) EXPECT_FALSE(Widgets.GetComponentByName("Main.Btn2"));
    EXPECT_EQ(CountLogged("Main.Btn2"), 1) << "a window that lacks widgets works on, and doesn't fill the log";
}

TEST_F(WidgetFiles, ReadsTheVariantForTheScreen) {
    const auto form = [](std::string_view name) {
        return Concat("object F: TMainForm\n  Caption = '", name, "'\nobject Data: TZekDxFormDataD\nend\n");
    };
    for (const char* folder : {"name@domain", "plain"}) {
        SCOPED_TRACE(folder);
        const std::string path = std::string(folder) + "/Sub/Win";
        Temp.Write(path + ".dfm", form("Plain"));
        Temp.Write(path + "@1280.dfm", form("Wide"));
        for (const auto& [width, name] : {std::pair(1000, "Plain"), {1366, "Wide"}, {1920, "Plain"}}) {
            Widgets.Clear();
            LoadFolder(folder, width);
            EXPECT_EQ(Widgets.Count(), 1);
            EXPECT_TRUE(Widgets.GetComponentByName(name)) << width;
        }
    }
}

TEST_F(WidgetFiles, OneBadFileCostsOnlyItself) {
    Temp.Write("Forms/Empty.dfm", "");
    Temp.Write("Forms/Noise.dfm", std::string("\0:\xFF=object", 10));
    ExpectLog("TZekDxComponentList.dfmLoadFrontEnd Incorrect File:");
    ExpectLog("frontend definitions loaded, from 3");
    ExpectLog("No columns");
    Load("object rg: TZekRadioGroupD\n  Columns = 0\n  Items.Strings = (\n    'A')\nend\n"
         "object Btn1: TZekButtonD\nend");
    EXPECT_TRUE(Widgets.GetComponentByName("Main.Btn1"));
}

TEST_F(WidgetFiles, SurvivesDamagedValues) {
    struct {
        const char *Class, *Keys;
    } classes[] = {
        {"TZekImageD", "Color Image CannotMove"},
        {"TZekLabelD", "FontID FontColor Caption Alignment Font.Height Font.Name MultiLines AdvText"},
        {"TZekButtonD", "ModalResult FontID FontColor Caption DefaultImage DisaImage TwoStates"},
        {"TZekComboBoxD", "Style FontID FontColor"},
        {"TZekGripBarD", ""},
        {"TZekCheckBoxD", "CbDefaultImg Caption FontID"},
        {"TZekEditBoxD", "Image Text FontID EditBoxType MaxLength PasswordChar"},
        {"TZekScrollBarD", "Kind ScrollBarBgImage UpArrowDefaultImage CursorDefaultImage Max Min Position"},
        {"TZekStringGridD", "BgTexture Text ColCount RowCount DefaultColWidth DefaultRowHeight GridLineWidth"},
        {"TZekChartD", "EdgeColor TrianglesCount EdgeWidth"},
        {"TZekRadioGroupD", "RbDefaultImg RbCheckedImg Columns TitleOffset TitleSize ItemIndex"},
        {"TZekTrackBarD", "TrackBarImage CursorDefaultImage LineSize Min Max Frequency PageSize"},
    };
    constexpr std::string_view Common = "Top Left Width Height DatasetIdx LevelOffset Hint ZekAnchors ";
    constexpr std::string_view FormKeys = "OffsetX OffsetY Layer BackImage LinkedForms UID ZA_StorageVal1";
    Paint("Box", 20, 20);
    AllowLog("");
    for (const char* value : {"", "-1", "0", "1", "2048", "2147483647", "-2147483648", "99999999999", "1|2|3|", "word",
                              "'@", "'@color=", "$", "Box"}) {
        SCOPED_TRACE(value);
        const auto fill = [&](std::string_view keys) {
            std::string lines;
            for (std::string_view key : Fields(keys, ' ')) lines += Concat("  ", key, " = ", value, "\n");
            return lines;
        };
        std::string widgets;
        for (const auto& [name, keys] : classes)
            widgets += Concat("object w", name, ": ", name, "\n", fill(Concat(Common, keys)),
                              "  Items.Strings = (\n    'A'\n    'B')\nend\n");
        Widgets.Clear();
        Load(widgets, fill(FormKeys));
        EXPECT_GE(Widgets.Count(), 12);
        if (auto* bar = Widgets.Get<TZekTrackBar>("Main.wTZekTrackBarD")) bar->SetPosition(bar->GetMax());
        for (const int place : {-FormX, 0, 1, 10, 30}) Click(place, place);
    }
}
