#include "match/net/sync/CircularBuffer.h"

#include <gtest/gtest.h>

#include <deque>
#include <random>

namespace game {
namespace {

std::string FaultOf(auto work) {
  try {
    work();
  } catch (const Fault& fault) { return fault.what(); }
  return "";
}

TEST(CircularBufferTest, KeepsTheLastItems) {
  CircularBuffer<int> buffer(3, {1, 2, 3});
  buffer.PushBack(4);
  EXPECT_EQ(buffer.ToArray(), (List<int>{2, 3, 4}));
  buffer.PushFront(0);
  EXPECT_EQ(buffer.ToArray(), (List<int>{0, 2, 3}));

  // Against a queue that is cut by hand.
  std::mt19937 random(1);
  std::deque<int> expected{0, 2, 3};
  for (int i = 0; i < 500; ++i) {
    switch (random() % 5) {
      case 0:
        buffer.PushBack(i);
        expected.push_back(i);
        if (int(expected.size()) > buffer.Capacity()) expected.pop_front();
        break;
      case 1:
        buffer.PushFront(i);
        expected.push_front(i);
        if (int(expected.size()) > buffer.Capacity()) expected.pop_back();
        break;
      case 2:
        if (expected.empty()) break;
        buffer.PopBack();
        expected.pop_back();
        break;
      case 3:
        if (expected.empty()) break;
        buffer.PopFront();
        expected.pop_front();
        break;
      case 4:
        buffer.SetCapacity(int(expected.size()) + 1 + int(random() % 4));
        break;
    }
    ASSERT_EQ(buffer.ToArray(), List<int>(expected.begin(), expected.end())) << "after step " << i;
    auto [first, second] = buffer.ToArraySegments();
    ASSERT_EQ(first.size() + second.size(), expected.size());
    if (!expected.empty()) EXPECT_EQ(buffer.Back(), second.empty() ? first.back() : second.back());
  }
}

TEST(CircularBufferTest, TellsItsMisuse) {
  CircularBuffer<int> buffer(3, {1, 2, 3}), empty(2);
  EXPECT_EQ(FaultOf([&] { buffer[3]; }), "Cannot access index 3. Buffer size is 3");
  EXPECT_EQ(FaultOf([&] { buffer[-1]; }), "Cannot access index -1. Buffer size is 3");
  EXPECT_EQ(FaultOf([&] { empty[0]; }), "Cannot access index 0. Buffer is empty");
  EXPECT_EQ(FaultOf([&] { empty.PopFront(); }), "Cannot access an empty buffer.");
  EXPECT_EQ(FaultOf([&] { buffer.SetCapacity(2); }), "Too many items to fit circular buffer");
  EXPECT_EQ(FaultOf([&] { CircularBuffer<int>(0); }),
            "Circular buffer cannot have negative or zero capacity.: capacity");
  EXPECT_EQ(FaultOf([&] { CircularBuffer<int>(2, nullptr); }), "items");
}

}  // namespace
}  // namespace game
