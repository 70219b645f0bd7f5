/*
 * Checks what events, callbacks and registries do when listeners are added, removed or destroyed,
 * even in the middle of a raise or a walk. Listeners append their name and the number to one
 * string, so its text shows who was called and in which order. Expect compares that string and
 * empties it for the next step.
 */
#include "engine/base/Event.h"

#include "support/TestWorld.h"

namespace engine {
namespace {

// Keeps only a reference to the string, which must outlive it.
class Ear : public Tracked {
 public:
  explicit Ear(std::string& heard, char name = 'a') : heard(heard), name(name) {}
  void Hear(int number) { (heard += name) += std::to_string(number); }
  void Fail(int) { throw InvalidOperation("deaf"); }
  std::string& heard;
  char name;
};

struct EventTest : TestWorld {
  std::string heard;
  Event<int> event;
  void Expect(const char* wanted) { EXPECT_EQ(std::exchange(heard, ""), wanted); }
};

TEST_F(EventTest, RemovesTheLastEqualEntry) {
  Ear a(heard, 'a'), b(heard, 'b');
  event.Add(&a, &Ear::Hear);
  event.Add(&b, &Ear::Hear);
  event.Add(&a, &Ear::Hear);
  event.Raise(1);
  Expect("a1b1a1");
  // Of a, b, a the last one goes. Taking the first would give b2a2.
  event.Remove(&a, &Ear::Hear);
  event.Raise(2);
  Expect("a2b2");
  Listener token = event.Add([&](int) { heard += "x"; });
  event.Raise(3);
  event.Remove(token);
  // Removing a token twice does nothing the second time.
  event.Remove(token);
  event.Raise(4);
  Expect("a3b3xa4b4");
}

TEST_F(EventTest, MayChangeWhileItIsRaised) {
  auto a = std::make_unique<Ear>(heard, 'a');
  auto b = std::make_unique<Ear>(heard, 'b');
  Ear c(heard, 'c');
  auto own = std::make_unique<Event<int>>();
  own->Add([&](int) {
    own->Remove(&c, &Ear::Hear);
    own->Add(a.get(), &Ear::Hear);
    b = nullptr;
  });
  own->Add(b.get(), &Ear::Hear);
  own->Add(&c, &Ear::Hear);
  own->Raise(1);
  Expect("c1");  // in at the start; the dead one isn't called, the new one waits
  own->Raise(2);
  Expect("a2");
  // By the third raise, a is in twice, once from each raise before. This listener destroys the
  // event in mid-raise, yet c behind it is still called.
  own->Add([&](int) { own = nullptr; });
  own->Add(&c, &Ear::Hear);
  own->Raise(3);
  Expect("a3a3c3");
}

TEST_F(EventTest, SnapshotKeepsItsListeners) {
  Ear a(heard, 'a'), b(heard, 'b');
  auto c = std::make_unique<Ear>(heard, 'c');
  Callback<int> none = event.Snapshot();
  event.Add(&a, &Ear::Hear);
  event.Add(c.get(), &Ear::Hear);
  Callback<int> both = event.Snapshot();
  event.Remove(&a, &Ear::Hear);
  event.Add(&b, &Ear::Hear);
  none(1);
  both(2);
  Expect("a2c2");
  // A snapshot ignores later changes to the event, but it doesn't keep its listeners alive: the
  // dead one is skipped.
  c = nullptr;
  both(3);
  Expect("a3");
}

TEST_F(EventTest, FaultsEndOrDontEndARaise) {
  ExpectLine("deaf");
  Ear a(heard);
  event.Add(&a, &Ear::Fail);
  event.Add(&a, &Ear::Hear);
  // Raise passes the first fault on, so Hear isn't reached; RaiseGuarded goes on to it.
  EXPECT_THROW(event.Raise(1), InvalidOperation);
  Expect("");
  event.RaiseGuarded(2);
  Expect("a2");
}

TEST_F(EventTest, CallbacksKnowTheirCopiesAndTheirOwner) {
  auto a = std::make_unique<Ear>(heard);
  Callback<int> first(a.get(), &Ear::Hear), second(a.get(), &Ear::Hear), copy = first, none;
  EXPECT_TRUE(copy.IsCopyOf(first));
  // Being a copy is about origin: the same owner and method given twice make two different
  // callbacks.
  EXPECT_FALSE(second.IsCopyOf(first));
  first(1);
  a = nullptr;
  first(2);
  none(3);
  Expect("a1");
}

TEST_F(EventTest, RegistryMayChangeWhileItIsWalked) {
  Ear a(heard, 'a'), b(heard, 'b'), c(heard, 'c');
  Registry<Ear> registry;
  for (Ear* ear : {&a, &b, &c}) registry.Add(ear);
  for (Ear& ear : registry) {
    ear.Hear(registry.Count());
    // The removed b isn't visited, and a, which is added again behind c, isn't visited twice.
    // Hence c is next and counts 2.
    if (&ear == &a) {
      registry.Remove(&b);
      registry.Remove(&a);
      registry.Add(&a);
    }
  }
  Expect("a3c2");
  EXPECT_EQ(registry[1], &a);
}

}  // namespace
}  // namespace engine
