/*
 * Checks how RentedArray grows, trims, inserts, removes, searches, faults and goes back to its
 * pool. Most tests start from the fixture's Rent, whose pool lends exactly the length asked for,
 * so each capacity the array chooses can be read as a number in asked and returned. The others use
 * the default pool, to see a destroyed wrapper lent again and four threads renting at once. Faults
 * are compared by their text through FaultOf, or by type.
 */
#include "foundation/fastio/RentedArray.h"

#include <gtest/gtest.h>

#include <atomic>
#include <list>
#include <numeric>
#include <thread>

#include "net/fastio/FaultOf.h"

namespace game {
namespace {

using ByteArray = RentedArray<uint8_t>;
using List = std::vector<uint8_t>;

// Lends arrays of exactly the length asked for and notes what it is asked.
class ExactPool : public ArrayPool<uint8_t> {
 public:
  std::span<uint8_t> Rent(int length) override {
    asked.push_back(length);
    // 0xEE marks slots that nobody has written yet, which SetCount can expose.
    arrays.emplace_back(length, 0xEE);
    return arrays.back();
  }
  void Return(std::span<uint8_t> array) override { returned.push_back(int(array.size())); }

  std::vector<int> asked, returned;
  // Nothing leaves the list on Return, so a span that was given back still points at live memory
  // until the fixture ends.
  std::list<List> arrays;
};

struct RentedArrayTest : testing::Test {
  // Clearing asked at the end leaves a test only the requests it causes itself. returned isn't
  // cleared, so content must fit the capacity, or growing in here would show up there.
  ByteArray::Holder Rent(const List& content, int capacity) {
    ByteArray::Holder array(ByteArray::RentArray(pool.Rent(capacity), &pool, 0));
    array->AddRange(content);
    pool.asked.clear();
    return array;
  }
  ExactPool pool;
};

// The first Add asks for 4, the fifth for 8. Doubling again would give 16, short of 20, so 20
// itself is asked for. Each outgrown array goes back, beginning with the empty one of length 0.
TEST_F(RentedArrayTest, GrowsByDoublingFromItsOwnPool) {
  auto array = Rent({}, 0);
  for (uint8_t i = 0; i < 5; ++i) array->Add(i);
  array->EnsureCapacity(20);
  EXPECT_EQ(pool.asked, (std::vector{4, 8, 20}));
  EXPECT_EQ(array->ToArray(), (List{0, 1, 2, 3, 4}));
  array.reset();
  EXPECT_EQ(pool.returned, (std::vector{0, 4, 8, 20}));
}

// 9 of 10 slots are nine tenths, so nothing is rented; after the removal 8 of 10 are fewer, and an
// array of 8 replaces the old one.
TEST_F(RentedArrayTest, TrimsBelowNineTenths) {
  auto array = Rent({1, 2, 3, 4, 5, 6, 7, 8, 9}, 10);
  array->TrimExcess();
  EXPECT_TRUE(pool.asked.empty());
  array->RemoveAt(0);
  array->TrimExcess();
  EXPECT_EQ(pool.asked, std::vector{8});
  EXPECT_EQ(array->ToArray(), (List{2, 3, 4, 5, 6, 7, 8, 9}));
}

TEST_F(RentedArrayTest, CountExposesWhatTheArrayHeld) {
  auto array = Rent({1, 2}, 8);
  array->SetCount(4);
  EXPECT_EQ(array->ToArray(), (List{1, 2, 0xEE, 0xEE}));
  // Lowering the count clears nothing. Reading is checked against the capacity of 8, writing
  // through Set against the count of 1.
  array->SetCount(1);
  EXPECT_EQ((*array)[1], 2) << "readable up to the capacity";
  EXPECT_EQ(FaultOf([&] { array->Set(1, 9); }), "Index is out of range");
  EXPECT_THROW((*array)[8], engine::IndexFault);
}

TEST_F(RentedArrayTest, InsertsItselfAsItWas) {
  auto array = Rent({1, 2, 3}, 3);
  array->InsertRange(1, *array);
  EXPECT_EQ(array->ToArray(), (List{1, 1, 2, 3, 2, 3}));
  // The source is {3, 2} at 3 and 4, behind the insertion point, so making room moves the very
  // items being inserted. They must arrive with their old values.
  array->InsertRange(2, array->ToSegment().subspan(3, 2));
  EXPECT_EQ(array->ToArray(), (List{1, 1, 3, 2, 2, 3, 2, 3}));
  array->InsertRange(0, std::list<uint8_t>{7, 8});
  array->AddRange(List{9});
  EXPECT_EQ(array->ToArray(), (List{7, 8, 1, 1, 3, 2, 2, 3, 2, 3, 9}));
}

TEST_F(RentedArrayTest, RemovesAndFinds) {
  auto array = Rent({5, 6, 7, 6, 5}, 5);
  EXPECT_EQ(array->IndexOf(6), 1);
  EXPECT_EQ(array->IndexOf(6, 2, 3), 3);
  EXPECT_EQ(array->LastIndexOf(6), 3);
  // The search runs backwards from index 3: three steps cover 3, 2 and 1, and only a fourth
  // reaches the 5 at 0.
  EXPECT_EQ(array->LastIndexOf(5, 3, 3), -1);
  EXPECT_EQ(array->LastIndexOf(5, 3, 4), 0);
  EXPECT_TRUE(array->Remove(6));
  EXPECT_FALSE(array->Remove(9));
  EXPECT_EQ((*array)[4], 0) << "the slot that a single removal frees";
  array->RemoveRange(1, 2);
  EXPECT_EQ(array->ToArray(), (List{5, 5}));
  uint8_t copy[3] = {};
  array->CopyTo(copy, 1);
  EXPECT_EQ(copy[2], 5);
}

TEST_F(RentedArrayTest, FaultsChangeNothing) {
  auto array = Rent({1, 2, 3}, 4);
  uint8_t copy[2];
  struct {
    std::function<void()> call;
    const char* fault;
  } cases[] = {
      {[&] { array->SetCount(-1); }, "Count must have a non negative value"},
      {[&] { array->SetCapacity(2); }, "Capacity can't be set lower than Count"},
      {[&] { array->Insert(4, 0); }, "Can't insert at Index that is higher than Count: index"},
      {[&] { array->InsertRange(-1, List{1}); }, "Argument is out of range: index"},
      {[&] { array->RemoveAt(3); }, "Argument is out of range: index"},
      {[&] { array->RemoveRange(-1, -1); }, "NeedNonNegNum: index"},
      {[&] { array->RemoveRange(0, -1); }, "NeedNonNegNum: count"},
      {[&] { array->RemoveRange(2, 2); }, "InvalidOffLen: index"},
      {[&] { array->CopyTo(2, copy, 0, 2); }, "InvalidOffLen: index"},
      {[&] { array->CopyTo(copy); }, "Argument is out of range: arrayIndex"},
      {[&] { array->IndexOf(1, 4, 0); }, "Argument is out of range: Index"},
      {[&] { array->IndexOf(1, 2, 2); }, "Argument is out of range: Count"},
      {[&] { array->LastIndexOf(1, -1, 0); }, "NonNegNumException: index"},
      {[&] { array->LastIndexOf(1, 0, -1); }, "NonNegNumException: count"},
      {[&] { array->LastIndexOf(1, 3, 1); }, "BiggerThanCollection: index"},
      {[&] { array->LastIndexOf(1, 1, 3); }, "BiggerThanCollection: count"},
  };
  // All cases run on the same array, so a change left by one would show at once.
  for (auto& [call, fault] : cases) {
    EXPECT_EQ(FaultOf(call), fault);
    EXPECT_EQ(array->ToArray(), (List{1, 2, 3}));
  }
}

TEST_F(RentedArrayTest, EnumeratorsFailAfterAChange) {
  auto array = Rent({1, 2, 3}, 4);
  EXPECT_EQ(std::accumulate(array->ToSegment().begin(), array->ToSegment().end(), 0), 6);
  int sum = 0;
  for (uint8_t item : *array) sum += item;
  EXPECT_EQ(sum, 6);

  auto enumerator = array->GetEnumerator();
  EXPECT_EQ(FaultOf([&] { enumerator.Current(); }), "Enum operation can't happen");
  EXPECT_TRUE(enumerator.MoveNext());
  // Removing nothing doesn't count as a change, so the enumerator goes on.
  array->RemoveRange(0, 0);
  EXPECT_TRUE(enumerator.MoveNext());
  EXPECT_EQ(enumerator.Current(), 2);
  // The fourth item still fits the capacity of 4. It is the change that ends the enumerator, not a
  // new array.
  array->Add(4);
  EXPECT_EQ(FaultOf([&] { enumerator.MoveNext(); }), "Enum failed version");
}

TEST_F(RentedArrayTest, DestroyedTwiceItIsLentOnce) {
  ByteArray* array = ByteArray::RentArray(10);
  EXPECT_EQ(array->Count(), 0);
  EXPECT_GE(array->Capacity(), 10);
  array->Destroy();
  EXPECT_TRUE(array->ComparePassword(ByteArray::IN_POOL_PASSWORD));
  // If the second call put the wrapper into the pool again, first and second would be the same
  // object.
  array->Destroy();
  ByteArray::Holder first(ByteArray::RentArray(10)), second(ByteArray::RentArray(10));
  EXPECT_EQ(first.get(), array);
  EXPECT_NE(second.get(), array);
  EXPECT_TRUE(first->ComparePassword(0));
}

TEST_F(RentedArrayTest, OnlyItsPassDisposesALockedArray) {
  ByteArray* array = Rent({1}, 4).release();
  array->LockDisposal(7);
  // Under the lock with 7, Destroy and both calls with 8 do nothing; Dispose(7) gives the array
  // back.
  array->Destroy();
  array->Dispose(8);
  array->UnlockDisposal(8);
  EXPECT_EQ(array->Count(), 1);
  array->Dispose(7);
  EXPECT_EQ(pool.returned, std::vector{4});
  array->LockDisposal(7);
  EXPECT_TRUE(array->ComparePassword(ByteArray::IN_POOL_PASSWORD));
}

TEST_F(RentedArrayTest, TheEmptyOneStaysEmpty) {
  ByteArray& empty = EmptyRentedArray<uint8_t>::Instance();
  empty.Destroy();
  empty.LockDisposal(3);
  EXPECT_TRUE(empty.ComparePassword(ByteArray::IN_POOL_PASSWORD));
  EXPECT_TRUE(empty.ToSegment().empty());
  EXPECT_THROW(empty.Add(1), engine::InvalidOperation);
  EXPECT_TRUE(empty.IsEmpty());
}

TEST(ArrayPool, ThreadsNeverShareAnArray) {
  std::atomic<int> faults = 0;
  std::vector<std::jthread> threads;
  for (uint8_t mark = 1; mark <= 4; ++mark)
    threads.emplace_back([&faults, mark] {
      for (int round = 0; round < 5000; ++round) {
        ByteArray::Holder arrays[] = {ByteArray::Holder(ByteArray::RentArray(round % 100)),
                                      ByteArray::Holder(ByteArray::RentArray(40))};
        for (auto& array : arrays) {
          // The pool may lend more than was asked for, so the whole capacity is marked and
          // checked.
          array->SetCount(array->Capacity());
          std::ranges::fill(array->Buffer(), mark);
        }
        for (auto& array : arrays) faults += array->Count() - int(std::ranges::count(array->Buffer(), mark));
      }
    });
  // Clearing joins the threads, so faults is final when it is read.
  threads.clear();
  EXPECT_EQ(faults, 0);
}

TEST(ArrayPool, RefusesForeignArrays) {
  uint8_t foreign[100];
  EXPECT_THROW(ByteArray::Default().Return(foreign), engine::ArgumentFault);
  EXPECT_THROW(ByteArray::Default().Rent(-1), engine::ArgumentRangeFault);
}

}  // namespace
}  // namespace game
