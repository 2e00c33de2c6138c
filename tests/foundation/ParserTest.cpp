// Data files: keys, records, aliases and includes.
#include "foundation/Fixture.h"
#include "foundation/UGuard.h"
#include "foundation/files/UFileParser.h"
#include "platform/FileSystem.h"

using testing::ElementsAre;
using Parser = FoundationTest;

TEST_F(Parser, KeyLines) {
    struct {
        const char *Line, *Plain, *Stripped;
    } cases[] = {
        {"\t speed=12", "12", "12"},
        {"SPEED\t = = 1 2 // fast ", "1 2 // fast", "1 2"},
        {"Speed =", "", ""},
        {"Speed = // none", "// none", ""},
        {"// Speed = 3", "later", "later"},
        {"SpeedMax = 4", "later", "later"},
        {"Speed", "later", "later"},
    };
    for (const auto& c : cases) {
        const DataFile file = DataFile::FromLines({c.Line, "Speed = later"});
        EXPECT_EQ(file.Text("Speed", "absent"), c.Plain);
        EXPECT_EQ(file.Text("Speed", "absent", StripComments::Yes), c.Stripped);
    }
    EXPECT_EQ(TFileParser::GetValueFromList(Lines{"Speedy = 1", " speed = 2 // c"}, "Speed"), "2 // c");
    EXPECT_EQ(TFileParser::GetIntFromLine("UID", "uid=7"), 7);
}

TEST_F(Parser, AFileFromWindowsReadsLikeOurs) {
    Temp.Write("ours/a.ter", "Name = For\xEAt\nCost = 3\n");
    Temp.Write("THEIRS/A.TER", "Name = For\xEAt\r\nCost = 3");
    const DataFile ours(Temp.GamePath("ours/a.ter")), theirs(Temp.GamePath("theirs/a.ter"));
    EXPECT_EQ(theirs.GetLines(), ours.GetLines());
    EXPECT_EQ(theirs.Text("name"), "For\xEAt");
    EXPECT_EQ(theirs.Int("Name", 1, 2), 2);
    EXPECT_EQ(theirs.Int("Cost"), 3);
}

TEST_F(Parser, MissingEmptyAndBinaryFilesGiveDefaults) {
    std::string binary;
    for (int count = 0; count < 20000; ++count) binary += static_cast<char>(count * count % 251);
    const std::string good = Temp.Write("good", "Key = 1");
    ExpectLog("TFileParser.PreLoad File not found: ");
    for (const std::string& file :
         {Temp.GamePath("missing"), Temp.GamePath(), Temp.Write("empty", ""), Temp.Write("bin", binary)}) {
        EXPECT_EQ(TFileParser::GetValue(good, "Key"), "1");
        EXPECT_EQ(TFileParser::GetValue(file, "Key", "default"), "default");
    }
}

TEST_F(Parser, AKeyIsFoundAsItIsWritten) {
    const std::string file = Temp.Write("keys", " Speed = 1");
    EXPECT_TRUE(TFileParser::HasKey(file, "speed"));
    EXPECT_FALSE(TFileParser::HasKey(file, " Speed"));
}

TEST_F(Parser, TheCacheHoldsOneFile) {
    const std::string a = Temp.Write("a", "Key = 1");
    EXPECT_TRUE(TFileParser::PreLoad(a));
    Temp.Write("a", "Key = 2");
    EXPECT_EQ(TFileParser::GetValue(a, "Key"), "1");
    const ScopedValue reload(TFileParser::ForceReload, true);
    EXPECT_EQ(TFileParser::GetValue(a, "Key"), "2");
}

TEST_F(Parser, WritingChangesOneLineOnly) {
    const std::string file = Temp.Write("General.opt", " // costs $5\nA = $Blue\nb = 1\nB = 2\n");
    EXPECT_EQ(TFileParser::GetValue(file, "B"), "1");
    EXPECT_EQ(TFileParser::WriteValue(file, "B", "3"), 2);
    EXPECT_EQ(TFileParser::WriteValue(file, "C", "x\nD = 1", Indent::Yes), 4);
    const std::string written =
        " // costs $5\r\nA = $Blue\r\nB                = 3\r\nB = 2\r\n  C                = x D = 1\r\n";
    EXPECT_EQ(Temp.Read("General.opt"), written);
    EXPECT_EQ(TFileParser::GetValue(file, "B"), "3");
    EXPECT_EQ(TFileParser::WriteValue(Temp.GamePath("New.opt"), "A", "1"), 0);

    const platform::FullDisk full;
    ExpectLog("TFileParser.WriteValue");
    EXPECT_EQ(TFileParser::WriteValue(file, "B", "4"), -1);
    EXPECT_EQ(Temp.Read("General.opt"), written);
}

TEST_F(Parser, Records) {
    const Lines source{"{A}", "x = 1", "{/A}", "between", "  {a} second", "x = 2", "{/A}", "{A}", "cut off"};
    Lines record;
    EXPECT_TRUE(TFileParser::ReadRecord(source, "{A}", "{/A}", 1, record));
    EXPECT_THAT(record, ElementsAre("  {a} second", "x = 2", "{/A}"));
    EXPECT_FALSE(TFileParser::ReadRecord(source, "{A}", "{/A}", 2, record));
    EXPECT_THAT(record, ElementsAre("{A}", "cut off"));
    EXPECT_FALSE(TFileParser::ReadRecord(source, "{A}", "{/A}", 3, record));
    EXPECT_THAT(record, ElementsAre());

    const std::vector<DataFile> records = DataFile::FromLines(source).Records("{A}", "{/A}");
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records[1].Int("x"), 2);
}

TEST_F(Parser, AliasFilesAreReadInOrder) {
    Temp.Write("b.ini", "$Red = later\n$Pink = $Red|9 // pale\n$Early = $Late\n$Late = 1");
    Temp.Write("A.INI", " $red = 255|0 // pure\nGreen = 1\n$Empty =\n");
    EXPECT_EQ(TFileParser::MakeAliases(Temp.GamePath()), 5);
    EXPECT_EQ(TFileParser::GetAlias("$PINK"), "255|0|9");
    EXPECT_EQ(TFileParser::GetAlias("Early"), "LATE");
    EXPECT_EQ(TFileParser::GetAlias("$Green"), "Green");
    EXPECT_EQ(TFileParser::GetParseVar("$Nope"), "$NOPE");
    EXPECT_EQ(DataFile(Temp.Write("file", "Color = $pink|1")).Text("Color"), "255|0|9|1");
}

TEST_F(Parser, WhereAnAliasNameEnds) {
    struct {
        std::string Line;
        bool Blanks;
        const char* Want;
    } cases[] = {
        {"$Key = $A|$a", true, "$Key             = 1|1"},
        {"$Dark Blue|x", true, "2|x"},
        {"$A;x", true, "1;x"},
        {"$A;x|y", true, "A;X|y"},
        {"$A // why", true, "1"},
        {"$nothing$", true, "NOTHING"},
        {"$A rest", false, "1 rest"},
        {"$Dark Blue // why", false, "2"},
        {"*Tag* $A low|*Other* $A $A", false, "*Tag* 1 low|*Other* 1 1"},
        {"$Twice|$Twice", true, "1|1|1|1"},
    };
    TFileParser::AddAlias("A", "1");
    TFileParser::AddAlias("$Dark Blue", "2");
    TFileParser::AddAlias("Twice", "$A|$A");
    for (auto& c : cases) {
        TFileParser::NamesMayContainBlanks = c.Blanks;
        EXPECT_TRUE(TFileParser::ParseLine(c.Line));
        EXPECT_EQ(c.Line, c.Want);
    }
}

TEST_F(Parser, AnAliasThatLeadsToItselfEnds) {
    TFileParser::AddAlias("Ping", "a|$Pong|$Ping");
    TFileParser::AddAlias("Pong", "b|$Ping");
    ExpectLog("Alias leads back to itself: PING");
    EXPECT_EQ(TFileParser::ResolveAlias("Ping"), "a|b|PING|PING");
    EXPECT_EQ(CountLogged("leads back"), 1);
}

TEST_F(Parser, AliasesThatDoubleEachOtherEnd) {
    for (int level = 0; level < 60; ++level)
        TFileParser::AddAlias(Concat("A", level), Concat("$A", level + 1, "|$A", level + 1));
    ExpectLog("Aliases make the line too long");
    EXPECT_LT(TFileParser::ResolveAlias("A0").size(), 100'000u);
}

TEST_F(Parser, IncludesNestButMustBeUnambiguous) {
    Temp.Write("outer.inc", "1\n inner.inc\n");
    Temp.Write("sub/inner.inc", " 2 ");
    Temp.Write("a/twice.inc", "");
    Temp.Write("b/twice.inc", "");
    Lines lines{"twice.inc", " outer.inc ", "end"};
    EXPECT_EQ(TFileParser::ParseForIncludes(lines, Temp.GamePath(), ".inc", Recurse::Yes), 2);
    EXPECT_THAT(lines, ElementsAre("twice.inc", "1", "2", "", "", "end"));

    Temp.Write("self.inc", "self.inc");
    lines = {"self.inc"};
    ExpectLog("maximum number of includes allowed: 128");
    EXPECT_EQ(TFileParser::ParseForIncludes(lines, Temp.GamePath(), ".inc", Recurse::No), 128);
}
