/*
 * Checks a hash set and an expiring cache that several threads use at once. The set is tried first
 * alone, then while it grows, then while threads add, remove and clear during walks. Where threads
 * race, only results that hold under any interleaving are checked; exact contents are compared
 * after the threads have joined.
 */
#include <gtest/gtest.h>

#include "foundation/concurrent/ConcurrentCacheStorage.h"
#include "foundation/concurrent/ConcurrentHashSet.h"

namespace game {
namespace {

TEST(ConcurrentHashSetTest, IsASet) {
  ConcurrentHashSet<Text> set(List<Text>{"ann", "bob"});
  EXPECT_FALSE(set.Add("ann"));
  EXPECT_TRUE(set.Add("cid"));
  EXPECT_TRUE(set.TryRemove("bob"));
  EXPECT_FALSE(set.TryRemove("bob"));
  EXPECT_TRUE(set.Contains("cid"));
  EXPECT_FALSE(set.Contains("bob"));
  EXPECT_EQ(set.Count(), 2);
  set.Clear();
  EXPECT_TRUE(set.IsEmpty());
  EXPECT_THROW(ConcurrentHashSet<int>(0, 1), ArgumentRangeFault);
  EXPECT_THROW(ConcurrentHashSet<int>(1, -1), ArgumentRangeFault);
}

TEST(ConcurrentHashSetTest, KeepsAllWhileItGrows) {
  ConcurrentHashSet<int> set(4, 2);
  for (int i = 0; i < 5000; ++i) set.Add(i * 105);
  // The order of the items isn't relied on. Once sorted, a lost or doubled item shows as a
  // mismatch.
  List<int> items = set.ToArray();
  std::sort(items.begin(), items.end());
  ASSERT_EQ(items.Count(), 5000);
  for (int i = 0; i < 5000; ++i) ASSERT_EQ(items[i], i * 105);
}

// Texts on the heap, so that a sanitizer sees every access to one that was freed.
TEST(ConcurrentHashSetTest, WalksWhileOthersChangeIt) {
  constexpr int kThreads = 4, kKept = 200, kPassing = 2000;
  auto name = [](const char* kind, int i) {
    return Text(std::string(kind) + " with a long name " + std::to_string(i));
  };
  ConcurrentHashSet<Text> set;
  for (int i = 0; i < kKept; ++i) set.Add(name("kept", i));

  std::atomic<int> running = kThreads;
  std::vector<std::thread> threads;
  for (int thread = 0; thread < kThreads; ++thread)
    threads.emplace_back([&, thread] {
      // Each thread has its own numbers, thread 1 taking 1, 5, 9 and so on, so each Add and
      // TryRemove must succeed.
      for (int i = thread; i < kPassing; i += kThreads) EXPECT_TRUE(set.Add(name("passing", i)));
      for (int i = thread; i < kPassing; i += kThreads) EXPECT_TRUE(set.TryRemove(name("passing", i)));
      --running;
    });
  do {
    int kept = 0;
    // Passing items may or may not turn up in a walk, but the 200 kept ones never change and must
    // each be met exactly once.
    for (const Text& item : set) kept += item.StartsWith("kept");
    EXPECT_EQ(kept, kKept);
    EXPECT_TRUE(set.Contains(name("kept", 7)));
    EXPECT_GE(set.Count(), kKept);
  } while (running > 0);
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(set.Count(), kKept);

  threads.clear();
  for (int thread = 0; thread < kThreads; ++thread)
    threads.emplace_back([&] {
      // Now the threads fight over the same 50 names and clear the set three times each, so single
      // results can't be predicted.
      for (int i = 0; i < 300; ++i) {
        set.Add(name("shared", i % 50));
        if (i % 100 == 99) set.Clear();
        set.TryRemove(name("shared", (i + 25) % 50));
      }
    });
  for (std::thread& thread : threads) thread.join();
  // Whatever is left must be listed once and be removable.
  for (const Text& item : set.ToArray()) EXPECT_TRUE(set.TryRemove(item));
  EXPECT_TRUE(set.IsEmpty());
}

TEST(ConcurrentCacheStorageTest, ForgetsWhatIsOld) {
  // A lifetime of -1 makes an entry too old as soon as it is stored.
  ConcurrentCacheStorage<Text, int> fresh(60'000), old(-1);
  for (auto* cache : {&fresh, &old}) {
    std::thread([cache] { cache->Store("a", 1); }).join();
    cache->Store("a", 2);
    cache->RemoveExpired();
  }
  EXPECT_EQ(fresh.TryGet("a"), 2);
  EXPECT_EQ(fresh.TryGet("b"), std::nullopt);
  EXPECT_EQ(old.TryGet("a"), std::nullopt);
  old.Store("a", 3);
  // Nothing was removed since the last Store, so TryGet itself must refuse the old entry.
  EXPECT_EQ(old.TryGet("a"), std::nullopt);
}

}  // namespace
}  // namespace game
