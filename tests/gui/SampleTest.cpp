// The windows and panels of the sample game, as the generator writes them.
#include "foundation/files/UFiles.h"
#include "gui/Fixture.h"
#include "gui/UFrontEnd.h"
#include "settings/UInterfaceSettings.h"

TEST_F(GuiTest, TheSamplesWindowsAreReadWithoutAWarning) {
    const std::filesystem::path game = BuildDir() / "sample";
    // Name ; function ; width ; height ...
    const Lines pictures = ReadLines((game / ".pictures").string()).value();
    for (const std::string& line : pictures)
        if (ContainsStr(line, "_Back"))
            Paint(TextBefore(GetField(line, 1, ';'), "."), GetIntField(line, 3, ';'), GetIntField(line, 4, ';'));
    Temp.Write("Forms/None.txt", "");
    LoadFolder("Forms");

    inoUseNewWindowsCW = true;
    for (const int width : {1024, 1366, 1920}) {
        Buttons.Load((game / "FrontEnd").string(), width);
        FrontEnds.Load((game / "FrontEnd").string(), width, 768);
        EXPECT_TRUE(FrontEnds.GetFED("MAINMAP"));
        const auto* no = Widgets.Get<TZekGraphicButton>("GUIQuitDialog.btnNo");
        ASSERT_TRUE(no);
        EXPECT_EQ(no->GetFormUID(), FrontEndUID("MAINMAP") + 169);
    }
    inoUseNewWindowsCW = false;
}
