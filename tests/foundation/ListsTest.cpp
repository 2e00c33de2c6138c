// The lists, matrices and records, and their text forms.
#include "foundation/URecords.h"
#include "foundation/lists/ULists.h"
#include "foundation/lists/USymMatrix.h"
#include "foundation/lists/UUIDObject.h"
#include "support/Support.h"

using testing::ElementsAre;

TEST(IntList, ItsTwoReadersDiffer) {
    struct {
        const char *Text, *FromStr, *ReadFrmStr;
    } cases[] = {
        {"", "", ""},
        {"3|-1|7|", "3|-1|7|", "3|-1|7|"},
        {"1||2|", "1|2|0|", "1|2|"},
        {"x|$10", "0|16|", "0|0|"},
        {"1|1-2|3", "1|0|3|", "1|"},
    };
    ExpectLog("TIntList.ReadFrmStr Unable to convert 1|1-2|3 in a numeric");
    for (const auto& c : cases) {
        TIntList list{9};
        list.FromStr(c.Text);
        EXPECT_EQ(list.ToStr(), c.FromStr);
        list.ReadFrmStr(c.Text);
        EXPECT_EQ(list.ToStr(), c.ReadFrmStr);
    }
}

TEST(IntList, SortsScalesAndFindsFreeNumbers) {
    TIntList keys{1, 2, 3}, values{5, 9, 5};
    keys.SortPairs(values, Descending::Yes, ByValue::Yes);
    EXPECT_THAT(keys, ElementsAre(2, 3, 1));
    values.ScaleToMax(1'000'000'000);
    EXPECT_THAT(values, ElementsAre(1'000'000'000, 555'555'555, 555'555'555));
    EXPECT_EQ(keys.FirstFreeNumber(), 4);
    EXPECT_EQ((TIntList{4, 1, -2}).FirstFreeNumber(), 2);

    TIntList parsed;
    EXPECT_FALSE(ParseIntList("1|x|3", parsed));
    EXPECT_THAT(parsed, ElementsAre(1, NotANumber, 3));
}

TEST(DoubleList, Reading) {
    struct {
        const char* Text;
        CheckText Check;
        const char *Want, *Log;
    } cases[] = {
        {"5|10|7|-2|", CheckText::Yes, "5|10|7|-2|", nullptr},
        {" NULL ", CheckText::Yes, "NULL", nullptr},
        {"-1", CheckText::Yes, "NULL", nullptr},
        {"5|10|7", CheckText::No, "5|10|7|-2147483648|", nullptr},
        {"5|10|7", CheckText::Yes, "NULL", "lists are not paired"},
        {"1|2|5|x|", CheckText::Yes, "1|2|", "Invalid string"},
    };
    for (const auto& c : cases) {
        if (c.Log) ExpectLog(c.Log);
        TDoubleList list{{8, 8}};
        list.UnSerialize(c.Text, c.Check);
        EXPECT_EQ(list.Serialize(), c.Want);
    }
}

TEST(DoubleList, SetValue) {
    struct {
        int Key, Value;
        bool Accumulates, Drops;
        const char* Want;
    } cases[] = {
        {1, 5, false, false, "1|5|"}, {1, -2, true, true, "1|1|"},       {1, -3, true, true, "NULL"},
        {1, 0, false, true, "NULL"},  {2, -4, true, false, "1|3|2|-4|"}, {2, 0, true, true, "1|3|"},
    };
    for (const auto& c : cases) {
        TDoubleList list{{1, 3}};
        list.SetValue(c.Key, c.Value, Accumulate{c.Accumulates}, DropBelowOne{c.Drops});
        EXPECT_EQ(list.Serialize(), c.Want);
    }
}

TEST(MixedDoubleList, EmptyTextsKeepTheirPlace) {
    TMixedDoubleList list{{1, ""}, {2, "a&b"}, {3, ""}}, again;
    again.UnSerialize(list.Serialize(ReplaceAmpersands::Yes));
    EXPECT_EQ(again, list);
    EXPECT_EQ(again.Serialize(), "1||2|a/b|3||");

    ExpectLog("This value x should be a integer  but is not Index of this value 3");
    again.UnSerialize("1|a|x|b|");
    EXPECT_EQ(again.Count(), 1);
}

TEST(KeyedRecords, SumsMoveToTheEndOrDrop) {
    TZEKStringList list;
    list.Unserialize("k|2|3|&K|1|&");
    list.AddIntValues("k", {2, 3});
    EXPECT_EQ(list.Serialize(), "K|1|&k|4|6|&");
    EXPECT_EQ(list.GetStrValues("k"), "4|6");
    EXPECT_EQ(list.GetIntValue("k", 1, -1), 6);
    EXPECT_EQ(list.GetIntValue("k", 2, -1), 0);
    EXPECT_EQ(list.GetIntValue("z", 0, -1), -1);
    list.AddIntValues("K", {-1}, DropIfNotPositive::Yes);
    EXPECT_THAT(list, ElementsAre("k|4|6|"));
}

TEST(SymMatrix, BothOrdersShareACell) {
    TIntSymMatrix matrix;
    matrix.AddColumn(3, 100);
    matrix.AddColumn(7, 100);
    ExpectLog("Unexpected duplicate of UID.");
    matrix.AddColumn(3, 0);
    EXPECT_TRUE(matrix.SetValueByUID(20, 3, 7));
    EXPECT_FALSE(matrix.SetValueByUID(20, 3, 1));
    EXPECT_EQ(matrix.Serialize(), "3|7|&100|&20|100|&");

    TIntSymMatrix again;
    again.Unserialize(matrix.Serialize());
    EXPECT_EQ(again.GetValueByUID(7, 3, -1), 20);
    EXPECT_EQ(again.GetValueByUID(7, 0, -1), -1);
}

TEST(SymMatrix, ADamagedOneIsReportedAndNeverWrittenPast) {
    for (const char* line : {"Invalid matrix shape.", "TIntSymMatrix.SetValue", "TIntSymMatrix.GetValue"})
        ExpectLog(line);
    TIntSymMatrix matrix;
    matrix.Unserialize("3|7|&100|&20|&");
    EXPECT_FALSE(matrix.SetValueByUID(5, 7, 7));
    EXPECT_EQ(matrix.GetValue(1, 1), NotANumber);
}

TEST(SymMatrix, ListCellsMayBeEmpty) {
    const std::string text = "3|7|9|\xA7"
                             "5|&\xA7&2|9|&\xA7&&&\xA7";
    TIntListSymMatrix matrix;
    matrix.Unserialize(text);
    EXPECT_THAT(*matrix.CellByUID(7, 7), ElementsAre(2, 9));
    EXPECT_EQ(matrix.CellByUID(7, 8), nullptr);
    matrix.AddColumn(1);
    EXPECT_EQ(matrix.Serialize(), "3|7|9|1|" + text.substr(6) + "&&&&\xA7");
}

TEST(UIDList, FindsByUID) {
    TUIDObjectList<TUIDObject> list;
    for (const int uid : {1, 4, 9}) list.Add(std::make_unique<TUIDObject>())->UID = uid;
    for (const auto& [uid, index] : {std::pair{0, -1}, {1, 0}, {2, -1}, {4, 1}, {9, 2}, {10, -1}})
        EXPECT_EQ(FastFind(list, uid), index);
    ExpectLog("TUIDObjectList.IsRedundant on UID 4 b.ter");
    EXPECT_TRUE(list.IsRedundant(4, "b.ter"));
    EXPECT_FALSE(list.IsRedundant(2, "c.ter"));
}

TEST(Records, LookUps) {
    TSupplyInfos infos;
    EXPECT_EQ(infos.Find(5, CreateMissing::No), nullptr);
    const TSupplyInfo* made = infos.Find(5, CreateMissing::Yes);
    for (int region = 6; region < 100; ++region) infos.AddNew(region);
    EXPECT_EQ(infos.Find(5, CreateMissing::Yes), made);

    TLossList losses;
    const TLoss& first = losses.Add({});
    ExpectLog("TLossList.Get TLossList Index out of range (Index/MaxIndex): -1 0");
    EXPECT_EQ(losses.Get(-1), &first);
}
