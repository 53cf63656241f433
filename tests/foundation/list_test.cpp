/*
 * Checks the doubly linked CKwList: moving, deleting, the largest id and sorting. Letters builds a
 * list from a string and turns it back into one, so an expected order is a short word. Many checks
 * also look at the cursor, which moves and deletions set as a side effect and which iterations
 * rely on.
 */
#include "foundation/list.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

struct Item : CKwObject {
    char name;
    Item(char name, uint64_t id) : name(name) { this->id = id; }
};

/// A list of one-letter items; ids count from 1.
struct Letters : CKwList {
    explicit Letters(const std::string& names) {
        // The id is the first place of the letter in the string plus 1, so equal letters share an
        // id: in "abcabca" each a has 1, each b 2 and each c 3.
        for (char c : names) Append(new Item(c, names.find(c) + 1));
    }
    // There is no check of the range, so i must be below the number of items.
    CKwObject* At(size_t i) const {
        CKwObject* item = head;
        while (i--) item = item->next;
        return item;
    }
    /// The order read both ways; a broken link shows as "broken".
    std::string Order() const {
        // Walking back from the tail and putting letters in front must give the same word as
        // walking forward; a wrong prev link or tail shows up only this way.
        std::string forward, backward;
        for (CKwObject* item = head; item; item = item->next) forward += static_cast<Item*>(item)->name;
        for (CKwObject* item = tail; item; item = item->prev) backward.insert(0, 1, static_cast<Item*>(item)->name);
        return forward == backward ? forward : "broken";
    }
    char Cursor() const { return cursor ? static_cast<Item*>(cursor)->name : '-'; }
};

}  // namespace

TEST(List, MovesKeepTheLinksAndSetTheCursor) {
    using Move = bool (*)(Letters&);
    struct Case {
        const char* name;
        Move move;
        bool moved;
        const char* order;
        char cursor;
    };
    // Moving the tail to the tail or the head to the head reports success without setting the
    // cursor. MoveAfter and MoveBefore report false when the item is already in place. A real move
    // leaves the cursor on the moved item.
    const Case cases[] = {
        {"to tail", [](Letters& l) { return l.MoveToTail(l.At(1)); }, true, "acdb", 'b'},
        {"tail to tail", [](Letters& l) { return l.MoveToTail(l.At(3)); }, true, "abcd", '-'},
        {"to head", [](Letters& l) { return l.MoveToHead(l.At(2)); }, true, "cabd", 'c'},
        {"head to head", [](Letters& l) { return l.MoveToHead(l.At(0)); }, true, "abcd", '-'},
        {"after", [](Letters& l) { return l.MoveAfter(l.At(0), l.At(2)); }, true, "bcad", 'a'},
        {"after the tail", [](Letters& l) { return l.MoveAfter(l.At(0), l.At(3)); }, true, "bcda", 'a'},
        {"after, already there", [](Letters& l) { return l.MoveAfter(l.At(2), l.At(1)); }, false, "abcd", '-'},
        {"before", [](Letters& l) { return l.MoveBefore(l.At(3), l.At(1)); }, true, "adbc", 'd'},
        {"before the head", [](Letters& l) { return l.MoveBefore(l.At(3), l.At(0)); }, true, "dabc", 'd'},
        {"before, already there", [](Letters& l) { return l.MoveBefore(l.At(1), l.At(2)); }, false, "abcd", '-'},
        {"after itself", [](Letters& l) { return l.MoveAfter(l.At(1), l.At(1)); }, false, "abcd", '-'},
        {"nothing to tail", [](Letters& l) { return l.MoveToTail(nullptr); }, false, "abcd", '-'},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Letters list("abcd");
        // Building the list may have set the cursor; cleared, a '-' afterwards means that the move
        // left it alone.
        list.cursor = nullptr;
        EXPECT_EQ(c.move(list), c.moved);
        EXPECT_EQ(list.Order(), c.order);
        EXPECT_EQ(list.Cursor(), c.cursor);
    }
}

TEST(List, DeletingLeavesTheCursorWhereIterationsGoOn) {
    Letters list("abcabca");
    // The three items with id 1 go at once, among them the head and the tail, which leaves "bcbc".
    EXPECT_EQ(list.DeleteById(1), 3u);
    EXPECT_EQ(list.Order(), "bcbc");
    EXPECT_EQ(list.cursor, list.head);
    EXPECT_EQ(list.DeleteWithoutId(), 0u);
    // Removing the first c gives "bbc", and the cursor goes to the b that followed it.
    EXPECT_TRUE(list.DeleteItem(list.At(1)));
    EXPECT_EQ(list.Order(), "bbc");
    EXPECT_EQ(list.cursor, list.At(1));
    // The tail has nothing behind it, so the cursor falls back to the new tail.
    EXPECT_TRUE(list.DeleteItem(list.tail));
    EXPECT_EQ(list.cursor, list.tail);
    Item stranger('x', 9);
    // An item of no list is refused, but the attempt still clears the cursor.
    EXPECT_FALSE(list.DeleteItem(&stranger));
    EXPECT_EQ(list.cursor, nullptr);
    list.cursor = list.tail;
    EXPECT_TRUE(list.DeleteLast());
    EXPECT_EQ(list.cursor, list.tail);
    EXPECT_TRUE(list.DeleteLast());
    EXPECT_FALSE(list.DeleteLast());
    EXPECT_EQ(list.cursor, nullptr);
}

TEST(List, LargestIdIsUnsigned) {
    CKwList list;
    EXPECT_EQ(list.GetMaxId(), 0u);
    // Compared as signed numbers, 1 << 63 would be negative and lose to 7.
    for (uint64_t id : {uint64_t{5}, uint64_t{1} << 63, uint64_t{7}}) list.Append(new Item('x', id));
    EXPECT_EQ(list.GetMaxId(), uint64_t{1} << 63);
}

TEST(List, SortKeepsEqualsInOrderAndFixedInPlace) {
    const auto by_id = [](CKwObject* a, CKwObject* b) {
        return static_cast<int32_t>(a->id) - static_cast<int32_t>(b->id);
    };
    struct Key {
        char name;
        uint64_t id;
    };
    const auto sorted = [&](std::vector<Key> keys, bool (*fixed)(const CKwObject*)) {
        Letters list("");
        for (Key key : keys) list.Append(new Item(key.name, key.id));
        list.Sort(by_id, fixed);
        return list.Order();
    };
    // The items a and A both have id 1 and keep the order in which they were added.
    EXPECT_EQ(sorted({{'c', 3}, {'a', 1}, {'b', 2}, {'A', 1}}, nullptr), "aAbc");
    // F stays third and splits the list: d and b before it are sorted to bd, c and a behind it to
    // ac. A sort across F would give "abFcd".
    EXPECT_EQ(sorted({{'d', 4}, {'b', 2}, {'F', 0}, {'c', 3}, {'a', 1}}, [](const CKwObject* o) { return o->id == 0; }),
              "bdFac");
}
