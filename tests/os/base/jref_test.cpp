#include <gtest/gtest.h>

#include "os/base/JRef.h"
#include "os/base/Object.h"

namespace {
struct Node : Object {
    explicit Node(int& alive) : alive(alive) { ++alive; }
    ~Node() override { --alive; }
    int& alive;
    JRef<Node*> next;
};
}  // namespace

// A reference that walks a chain is the only owner of the node it leaves.
TEST(JRef, movesToTheNextNodeThatItsOwnNodeHolds) {
    int alive = 0;
    JRef<Node*> walker = new Node(alive);
    walker->next = new Node(alive);
    walker = walker->next;
    ASSERT_TRUE(walker);
    EXPECT_EQ(alive, 1);
    WeakRef<Node> watcher(walker.get());
    EXPECT_TRUE(watcher);
    walker = nullptr;
    EXPECT_EQ(alive, 0);
    EXPECT_FALSE(watcher);
}
