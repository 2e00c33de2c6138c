// Owned lists let go of what is still in use only later.
#include "foundation/lists/UOwnedList.h"
#include "support/Support.h"

TEST(OwnedList, RetiredItemsLiveUntilTheyAreReleased) {
    auto token = std::make_shared<int>();
    TOwnedList<std::shared_ptr<int>> list;
    list.Add(std::make_unique<std::shared_ptr<int>>(token));
    list.Add(std::make_unique<std::shared_ptr<int>>(token));

    for (auto* item : list.Snapshot()) Retire(list.Extract(item));
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_EQ(token.use_count(), 3);

    ReleaseRetired();
    EXPECT_EQ(token.use_count(), 1);
}
