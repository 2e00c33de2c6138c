// The frame that all lists share, tried with broken files on each of them.
#include "RulesFixture.h"
#include "rules/UAIAgentDef.h"
#include "rules/UAbilityDef.h"
#include "rules/UDoodadDef.h"
#include "rules/UEthnic.h"
#include "rules/UFacAttribDef.h"
#include "rules/UFactionDef.h"
#include "rules/UFactionMods.h"
#include "rules/UMapAleaDef.h"
#include "rules/UMerchandise.h"
#include "rules/URegionDecisionsDef.h"
#include "rules/URulerDef.h"
#include "rules/UStrucDef.h"
#include "rules/UTerrainDef.h"

using DefList = RulesTest;

namespace {

using UIDs = std::vector<int>;

struct TListCase {
    const char* Extension;
    UIDs (*Load)(const std::string& folder);
    /// The UID of what Get gives, or NoUID.
    int (*Get)(int index);
    const char *BadUID, *Gap, *OutOfRange;
    bool SkipsBadUID = false, FallsBack = true;
};

template <auto& List>
UIDs LoadList(const std::string& folder) {
    List.LoadFromFile(folder);
    UIDs uids;
    for (const auto* def : List) uids.push_back(def->UID);
    return uids;
}

template <auto& List>
int GetFrom(int index) {
    const auto* def = List.Get(index);
    return def ? def->UID : NoUID;
}

#define LIST(list) LoadList<list>, GetFrom<list>
constexpr const char* Incorrect = "Incorrect Value for database object in file";
constexpr const char* IncorrectUID = "Incorrect Value for database object (UID) in file";

const TListCase Lists[] = {
    {"ter", LIST(TerrainDefs), "Terrain UID is not a numeric", nullptr, "Terrain UID 9 too high", true, false},
    {"abi", LIST(AbilityDefs), "Ability UID is not a numeric", nullptr, "Ability UID 9 too high", true, false},
    {"str", LIST(StrucDefs), "StrucDef UID is not a numeric", "Item 2 UID: 3", "StrucDefs Index out", true, false},
    {"fac", LIST(FactionDefs), "FactionDef UID is not a numeric", "FactionDef definitions have",
     "FactionDefs Index out", true},
    {"aia", LIST(AIAgentDefs), Incorrect, "Index: 2 Definitions structure", "AIAgentDef Index out"},
    {"rul", LIST(RulerDefs), IncorrectUID, "Index 2 Ruler definitions", "TRulerDefList.Get Index out"},
    {"mer", LIST(Merchandises), Incorrect, "Index: 2 Merchandises definitions", "Merchandises Index out"},
    {"eth", LIST(Ethnics), Incorrect, "Index: 2 Ethnics definitions", "Ethnics Index out"},
    {"rel", LIST(Religions), Incorrect, "Index: 2 Definitions structure", "Religion Index out"},
    {"att", LIST(FacAttribDefs), IncorrectUID, "Index 2 Faction Attributes", "TFacAttribDefs.Get Index out"},
    {"fao", LIST(FacAttribsOverrides), IncorrectUID, "Overrides.LoadFromFile Index 2 F.A.", "Overrides.Get Index out"},
    {"ale", LIST(MapAleaDefs), Incorrect, "Index: 2 Definitions structure", "xxxx Index out"},
    {"rgd", LIST(RgnDecisionDefs), Incorrect, "Index: 2 Region Decisions", "Region Decisions Index out"},
    {"fmd", LIST(FactionMods), Incorrect, "Index: 2 Faction Modifiers", "TFactionMods Index out"},
};

/// Keys without which some list would complain or refuse the file.
constexpr std::string_view Body = "\nKind = 0\nPrice = 1\n";

UIDs LoadFiles(const TListCase& list, const Lines& files) {
    const TempFolder folder;
    for (int index = 0; index < CountOf(files); ++index)
        folder.Write(Concat("f", index, ".", list.Extension), files[index].empty() ? "" : Concat(files[index], Body));
    return list.Load(folder.GamePath());
}

/// How often the text was logged while the action ran.
template <class Action>
int TimesLogged(std::string_view text, Action action) {
    const int before = CountLogged(text);
    action();
    return CountLogged(text) - before;
}

} // namespace

TEST_F(DefList, BrokenFilesAreReportedAndLeaveAUsableList) {
    AllowLog("");
    for (const TListCase& list : Lists) {
        const UIDs afterBadUID = list.SkipsBadUID ? UIDs{0} : UIDs{NotANumber, 0};
        const struct {
            const char* Case;
            Lines Files;
            UIDs Want;
            const char* Line;
        } cases[] = {
            {"no UID", {"UID = 0", "Name = Nameless"}, afterBadUID, list.BadUID},
            {"a bad number", {"UID = 0", "UID = 1x"}, afterBadUID, list.BadUID},
            {"an unknown alias", {"UID = 0", "UID = $nowhere"}, afterBadUID, list.BadUID},
            {"an empty file", {"UID = 0", ""}, afterBadUID, list.BadUID},
            {"a UID twice", {"UID = 1", "UID = 0", "UID = 1"}, {0, 1}, "IsRedundant on UID 1"},
            {"a gap", {"UID = 3", "UID = 0", "UID = 1"}, {0, 1, 3}, list.Gap},
        };
        for (const auto& c : cases) {
            SCOPED_TRACE(Concat(list.Extension, ": ", c.Case));
            UIDs loaded;
            const int times =
                TimesLogged(c.Line ? c.Line : "discrepancies", [&] { loaded = LoadFiles(list, c.Files); });
            EXPECT_EQ(times > 0, c.Line != nullptr);
            EXPECT_EQ(loaded, c.Want);
            EXPECT_EQ(TimesLogged(list.OutOfRange, [&] { EXPECT_EQ(list.Get(9), list.FallsBack ? c.Want[0] : NoUID); }),
                      1);
        }
        EXPECT_EQ(LoadFiles(list, {}), UIDs{});
        EXPECT_EQ(list.Get(0), NoUID);
    }
}

TEST_F(DefList, TheFirstOfTwoFilesWinsAndSubfoldersCount) {
    Folder.Write("a.rel", "UID = 1\nName = First");
    Folder.Write("b/deep.rel", "UID = 0\nName = Deep\nColor = 255|0|0|255");
    Folder.Write("c.rel", "UID = 1\nName = Second");
    Folder.Write("d.eth", "UID = 2");
    ExpectLog("2  Religions loaded, from  3  Religions files.");
    Religions.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(Religions.Get(0)->Color, 0xFF0000FFu);
    EXPECT_EQ(Religions.Get(1)->Name, "First");
}

TEST_F(DefList, AnAbilityWithoutKindLeavesItsUIDFreeAndAGapShowsOnAccess) {
    Folder.Write("a.abi", "UID = 0\nName = Kindless");
    Folder.Write("b.abi", "UID = 0\nKind = 1\nName = Good");
    Folder.Write("c.abi", "UID = 2\nKind = 1");
    ExpectLog("Ability type is not a numeric in file");
    AbilityDefs.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(AbilityDefs.Get(0)->Name, "Good");
    EXPECT_EQ(AbilityDefs.Get(-1), nullptr);
    ExpectLog("has some discrepancies, for UID 1");
    EXPECT_EQ(AbilityDefs.Get(1), nullptr);
}

TEST_F(DefList, DecorationsAreKeptWhateverTheyLackAndFoundByUID) {
    Folder.Write("a.dod", "UID = 7\nz = 2\nImageID = Oak.png");
    Folder.Write("b.dod", "Name = Bare");
    Folder.Write("c.dod", "UID = 3\nz = 1\nImageID = A.png\nAltImageID = B.png");
    for (const char* fault : {"Invalid UID", "no layer specified", "Invalid image"})
        ExpectLog(Concat(fault, " for DoodadDef  Bare"));
    DoodadDefs.LoadFromFile(Folder.GamePath());
    EXPECT_EQ(DoodadDefs.Count(), 3);
    EXPECT_EQ(DoodadDefs.Fetch(7)->AltImageID, "Oak.png");
    EXPECT_EQ(TDoodad(3, 0, 0).Def->Name, "Doodad2");
    ExpectLog("DoodadDef UID 1 not found");
    EXPECT_EQ(DoodadDefs.Fetch(1), nullptr);
    ExpectLog("Undefined doodad");
    EXPECT_EQ(DoodadDefs.Fetch(-1), nullptr);
}
