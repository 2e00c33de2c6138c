// The table of pictures: its patterns, its slips, what is painted again, and that nothing is asked for in vain.
#include "support/Support.h"

#include "makegame/Modules.h"
#include "makegame/pictures/OwnImages.h"
#include "makegame/pictures/Painting.h"
#include "makegame/pictures/kit/Colours.h"
#include "makegame/pictures/kit/Pen.h"

using namespace makegame;
using testing::HasSubstr;

namespace {

const std::string Nation = "@folder GameData/Factions\n@extension fac\n@alias fac\n"
                           "== RED\nFactionTag = RED\nColor = 200|10|10|255\nSecondary Color = 250|240|200|255\n";

TPictureList ListOf(const std::string& table) {
    TempFolder data;
    data.Write("lists/Factions.txt", Nation);
    data.Write("pictures/Table.txt", table);
    return MakeGame(data.Path()).Pictures;
}

TEST(Pictures, PatternsBecomeRows) {
    const TPictureList list =
        ListOf("@set states = OFF:off|ON:down\n"
               "# A comment\n"
               "Plate_{n=40..80/20}.png ; flat ; {n}x20 ; ivory\n"
               "Order{k=01..02}_{states}.png ; button ; 30x30 ; {states} flag round ; Frame = 2, Pace = {k}\n"
               "Flag_{tag}.png ; flag ; 18x14 ; {tag}\n");
    EXPECT_EQ(list.Orders().size(), 3 + 4 + 1);
    EXPECT_EQ(list.Find("plate_60")->Width, 60);
    const TPictureOrder& order = *list.Find("Order02_ON.png");
    EXPECT_EQ(order.Arguments, (std::vector<std::string>{"down", "flag", "round"}));
    EXPECT_EQ(order.Keys, (std::vector<std::string>{"Frame = 2", "Pace = 02"}));
    EXPECT_EQ(list.Find("Flag_RED.bmp")->Arguments.at(0), "RED");
}

TEST(Pictures, ASlipInTheTableStopsTheGenerator) {
    const struct {
        const char* Row;
        const char* Message;
    } cases[] = {
        {"A.png ; flat", "Table.txt:2: expected"},
        {"A.png ; flat ; 20x ; ivory", "Table.txt:2: \"\" is no number"},
        {"A{what}.png ; flat ; 20x20 ; ivory", "Table.txt:2: nothing says what {what} runs over"},
        {"A{n=1..3.png ; flat ; 20x20 ; ivory", "Table.txt:2: a \"{\" is not closed"},
        {"first.bmp ; flat ; 20x20 ; ivory", "Table.txt:2: the picture first.bmp is already given at"},
        {"@flag BLU = lion bars crown", "Table.txt:2: no nation has the tag BLU"},
        {"@flag RED = lion spots", "Table.txt:2: expected a sign"},
        {"@flag RED = lion spots crown", "Table.txt:2: no flag is parted \"spots\""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Row);
        EXPECT_THAT([&] { ListOf("First.png ; flat ; 10x10 ; ink\n" + std::string(c.Row)); },
                    testing::ThrowsMessage<TSlip>(HasSubstr(c.Message)));
    }
}

TEST(Pictures, ASlipOfAPainterNamesItsRow) {
    const struct {
        const char* Row;
        const char* Message;
    } cases[] = {
        {"A.png ; fresco ; 9x9", "no function is called \"fresco\""},
        {"A.png ; flat ; 9x9 ; mauve", "no colour is called \"mauve\""},
        {"A.png ; icon ; 9x9 ; gremlin", "no sign is called \"gremlin\""},
        {"A.png ; flat ; 9x9 ; ink + figure 0 0 9x9 windmill ink", "no figure is called \"windmill\"; there are "},
        {"A.png ; icon ; 9x9 ; U+F8FFF", "no sign is called"},
        {"A.png ; flat ; 9x9 ; ink thick", "it does not know the word \"thick\""},
        {"A.png ; flat ; 9x9 ; ink + frame 0 0 9", "a size looks like 120x30"},
        {"A.png ; flag ; 9x9 ; BLU", "no nation has the tag \"BLU\""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Row);
        TempFolder graphics;
        EXPECT_THAT([&] { PaintPictures(ListOf(c.Row), graphics.Path(), "1"); },
                    testing::ThrowsMessage<std::runtime_error>(
                        testing::AllOf(HasSubstr("Table.txt:1: A.png: "), HasSubstr(c.Message))));
    }
}

TEST(Pictures, OnlyWhatHasChangedIsPaintedAgain) {
    TempFolder graphics;
    const auto paint = [&](const std::string& table, const char* painters = "1") {
        for (const auto& entry : std::filesystem::directory_iterator(graphics.Path()))
            if (entry.path().extension() == ".png") graphics.Write(entry.path().filename().string(), "old");
        PaintPictures(ListOf(table), graphics.Path(), painters);
    };
    const auto isNew = [&](const char* name) { return graphics.Has(name) && graphics.Read(name) != "old"; };
    paint("A.png ; flat ; 9x9 ; ink ; Frame = 3\nB.png ; flat ; 9x9 ; RED\nC.png ; clear ; 9x9");
    EXPECT_EQ(graphics.Read("A.ini"), "Frame = 3\r\n");

    paint("A.png ; flat ; 9x9 ; ink\nB.png ; flat ; 9x9 ; RED");
    EXPECT_TRUE(isNew("A.png")) << "its keys have changed";
    EXPECT_FALSE(isNew("B.png"));
    EXPECT_FALSE(graphics.Has("A.ini") || graphics.Has("C.png"));

    paint("A.png ; flat ; 9x9 ; ink\nB.png ; flat ; 9x9 ; RED", "2");
    EXPECT_TRUE(isNew("A.png") && isNew("B.png")) << "the painters have changed";
}

TEST(Pictures, OnesOwnDrawingFillsItsArea) {
    TempFolder drawn, graphics;
    const auto paint = [&](const std::string& colour) {
        PaintPictures(ListOf("Mine.png ; flat ; 4x4 ; " + colour), drawn.Path(), "1");
        TakeImagesFrom(drawn.Path());
        PaintPictures(ListOf("Face.png ; image ; 20x10 ; Mine.png"), graphics.Path(), "1");
        return graphics.Read("Face.png");
    };
    const std::string before = paint("ink");
    EXPECT_NE(paint("ivory"), before) << "the drawing has changed";
    drawn.Write("Photo.png", "\xFF\xD8\xFF\xE0, a JPEG under another name");
    for (const auto& [file, slip] : {std::pair("His.png", "there is no file "), {"Photo.png", "is no PNG file"}}) {
        const TPictureList list = ListOf(std::string("Face.png ; image ; 9x9 ; ") + file);
        EXPECT_THAT([&] { PaintPictures(list, graphics.Path(), "1"); },
                    testing::ThrowsMessage<std::runtime_error>(HasSubstr(slip)));
    }
}

TEST(Pictures, ALongTitleFitsIntoItsLogo) {
    TempFolder graphics;
    PaintPictures(ListOf("Logo.png ; logo ; 230x152 ; RIVERLANDS HALF-FORGOTTEN-WARS"), graphics.Path(), "1");
    const std::shared_ptr<cairo_surface_t> logo(
        cairo_image_surface_create_from_png((graphics.Path() / "Logo.png").c_str()), cairo_surface_destroy);
    const unsigned char* const pixels = cairo_image_surface_get_data(logo.get());
    ASSERT_TRUE(pixels);
    for (int y = 0; y < 152; ++y) {
        const unsigned char* const row = pixels + y * cairo_image_surface_get_stride(logo.get());
        EXPECT_EQ(row[3] + row[229 * 4 + 3], 0) << "a letter touches the edge in row " << y;
    }
}

TEST(Pictures, WhatTheSampleAndTheCodeNameExists) {
    const TGameFolder game = MakeGame(SourceDir() / "data");
    const auto expect = [&](const std::string& picture, const std::string& where) {
        EXPECT_TRUE(game.Pictures.Fits(picture)) << "There is no picture " << picture << " for " << where;
    };
    for (const auto& [name, bytes] : game.Files())
        if (name != PictureListName)
            for (const std::string& picture : NamedPictures(bytes)) expect(picture, name);
    // The display shows test pictures and a timed splash to who has put them there, and has a second choice for its
    // splash; the names of region pictures are put together.
    const std::set<std::string> unlisted{"testpng.png", "testbmp.bmp", "TimedSplash.png", "TimedSplash.bmp",
                                         "Splash.png",  "Splash.bmp",  "Region.bmp"};
    for (const Path& file : ListSources(SourceDir() / "src")) {
        if (file.extension() == ".h") continue;
        std::string text = ReadBytes(file);
        for (std::size_t at; (at = text.find("\\xA4")) != std::string::npos;) text.replace(at, 4, "\xA4");
        for (const std::string& picture : NamedPictures(text, "\"\n|=@"))
            if (picture.find_first_of("_.*") != 0 && !unlisted.contains(picture))
                expect(picture, file.filename().string());
    }
}

} // namespace
