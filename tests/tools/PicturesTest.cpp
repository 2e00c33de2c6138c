// The table of pictures: its patterns, its slips, what is painted again, and that nothing is asked for in vain.
#include "support/Support.h"

#include "makegame/Modules.h"
#include "makegame/pictures/Painting.h"
#include "makegame/pictures/kit/Colours.h"

#include <regex>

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
        {"@flag RED = lion spots crown", "Table.txt:2: expected a sign"},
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

/// What ends in ".png" or ".bmp", from the last of the given characters on.
std::vector<std::string> NamedPictures(const std::string& text, std::string_view before) {
    std::vector<std::string> names;
    for (const std::string extension : {".png", ".bmp"})
        for (std::size_t at = text.find(extension); at != std::string::npos; at = text.find(extension, at + 1)) {
            const std::size_t start = text.find_last_of(before, at) + 1;
            if (start < at) names.push_back(Trimmed(text.substr(start, at + extension.size() - start)));
        }
    return names;
}

class TAsked {
public:
    explicit TAsked(const TPictureList& list) : List(list) {
        for (const auto& [key, order] : list.Orders()) Known += key + "\n";
    }

    /// A name may hold the placeholders that the game fills: then one that fits is enough. The switch of a policy has
    /// a picture for each of its two states.
    void Expect(std::string name, const std::string& where) const {
        constexpr char placeholder = '\xA4';
        if (name.find(placeholder) == std::string::npos) {
            const std::string stem = name.substr(0, name.rfind('.'));
            EXPECT_TRUE(List.Find(name) || (List.Find(stem + "_ON") && List.Find(stem + "_OFF")))
                << "There is no picture " << name << " for " << where;
            return;
        }
        std::string pattern = "\n";
        for (const char character : UpperCased(name.substr(0, name.rfind('.'))))
            pattern +=
                character == placeholder ? "[^\n]*" : std::string(std::isalnum(character) ? "" : "\\") + character;
        EXPECT_TRUE(std::regex_search("\n" + Known, std::regex(pattern + "\n")))
            << "No picture fits " << name << " for " << where;
    }

private:
    const TPictureList& List;
    std::string Known;
};

TEST(Pictures, WhatTheSampleAndTheCodeNameExists) {
    const TGameFolder game = MakeGame(SourceDir() / "data");
    const TAsked asked(game.Pictures);
    for (const auto& [name, bytes] : game.Files()) {
        if (name == PictureListName) continue;
        for (const std::string& picture : NamedPictures(bytes, "*|=;,'\"/\\\n")) {
            // Attributes of structures part their names with blanks.
            const std::size_t last = picture.rfind(".png ");
            asked.Expect(last == std::string::npos ? picture : picture.substr(last + 5), name);
        }
    }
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
                asked.Expect(picture, file.filename().string());
    }
}

} // namespace
