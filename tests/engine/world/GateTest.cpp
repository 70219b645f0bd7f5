// A worked example: a component with members that content fills, an event that content wires, an operation, a routine,
// its template (tests/content/Prefabs/Gate.json) and its test. A real one has its class in Gate.h, the rest in
// Gate.cpp.
#include "engine/world/Life.h"
#include "engine/world/Resources.h"
#include "engine/world/WiredEvent.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// Open starts Raise as a routine and returns at once; the bars then rise one after another. Each
// call starts a routine of its own, so a second Open lifts the bars again.
class Gate : public Component {
  DESCRIBED(Gate, Component)

 public:
  // Held per world, so gates in one world aren't heard by listeners in another.
  static inline PerWorld<Event<Gate*>> OnAnyOpened;

  CALLABLE(Open) void Open() { Start(Raise()); }
  CALLABLE(SetHeight, float) void SetHeight(float value) { height = value; }

  FIELD(height, float) = 1;
  FIELD(bars, List<Ref<Transform>>);
  FIELD(spare, Ref<Gate>);
  FIELD(onOpened, WiredEvent);

 private:
  Routine Raise() {
    for (const Ref<Transform>& bar : bars) {
      // A missing or destroyed bar is skipped but still takes its 0.1 s. The height is read as
      // each bar rises, so a SetHeight during the opening affects the bars still to come.
      if (bar) bar->SetLocalPosition(bar->LocalPosition() + Vector3::Up() * height);
      co_await Seconds(0.1);
    }
    // Reached after the last bar's wait: with two bars the events come about 0.2 s after Open. The
    // gate's own listeners hear it before the world-wide ones.
    onOpened.Raise();
    OnAnyOpened->Raise(this);
  }
};
REGISTER(Gate);

// Removes itself within its own creation hook, which shortens the object's list of components
// while the object is still being woken.
class Mayfly : public Component {
  DESCRIBED(Mayfly, Component)

 public:
  void OnCreate() override { DestroyNow(this); }
};
REGISTER(Mayfly);

struct GateTest : TestWorld {
  static WorldSettings WithContent() {
    WorldSettings settings = Settings();
    settings.content = "tests/content";
    return settings;
  }
  GateTest() : TestWorld(WithContent()) {}
};

TEST_F(GateTest, OpensBarByBarAndLightsItsLamp) {
  Gate* gate = Clone(Resources::Load<Gate>("Prefabs/Gate"), Vector3(0, 0, 3), Quaternion());
  int opened = 0;
  Gate::OnAnyOpened->Add([&](Gate*) { ++opened; });
  gate->Open();
  Run(0.1);
  EXPECT_EQ(gate->bars[0]->Position(), Vector3(-1, 2, 3));
  // The second bar's wait isn't over yet, so the event is still to come although the first bar is
  // up.
  EXPECT_EQ(opened, 0);
  Run(0.2);
  EXPECT_EQ(gate->bars[1]->Position(), Vector3(1, 2, 3));
  EXPECT_TRUE(gate->GetTransform()->FindChild("Lamp")->GetObject()->IsActive());
  EXPECT_EQ(opened, 1);
}

TEST_F(GateTest, SceneLaysItsWishesOverTheTemplate) {
  world.Start("Yard");
  Ref<Gate> gate = Scenes::FindObject("Gate")->Get<Gate>(), bell = Scenes::FindObject("Bell")->Get<Gate>();
  EXPECT_EQ(gate->height, 3);
  EXPECT_EQ(gate->bars.Count(), 2);
  EXPECT_EQ(gate->GetObject()->Layer(), 1);
  EXPECT_EQ(gate->bars[0]->LocalScale(), Vector3(2));
  EXPECT_EQ(gate->bars[0]->Position(), Vector3(0, 0, 6));
  EXPECT_EQ(gate->GetTransform()->ChildCount(), 4);

  Ref<Object> keeper = Scenes::FindObject("Keeper");
  EXPECT_EQ(keeper->GetAll<Gate>().Count(), 2);
  EXPECT_EQ(keeper->Get<Gate>()->bars[0]->SiblingIndex(), 1);
  EXPECT_EQ(keeper->Get<Gate>()->bars[1], keeper->GetTransform());
  EXPECT_EQ(keeper->Get<Gate>()->spare->GetObject()->SceneName(), "");

  // Raised directly, without opening the gate, so the changed height on the bell comes from what
  // content wired to this event.
  gate->onOpened.Raise();
  EXPECT_EQ(bell->height, 7);
}

// A reference to a part of the source becomes one to the same part of the copy, while a reference
// to something outside stays as it is. Listeners wired by content come along and act on the copy's
// own lamp; those added in code don't.
TEST_F(GateTest, CloneKeepsReferencesInsideItself) {
  Gate* source = Clone(Resources::Load<Gate>("Prefabs/Gate"));
  Gate* outside = Add<Gate>("Outside");
  source->spare = outside;
  source->onOpened.Add([] { ADD_FAILURE() << "listeners of the source stay with it"; });
  Gate* copy = CloneInactive(source);
  EXPECT_FALSE(copy->GetObject()->IsActive());
  EXPECT_EQ(copy->Name(), "Gate");
  EXPECT_EQ(copy->spare, outside);
  EXPECT_EQ(copy->bars[0]->Parent(), copy->GetTransform());
  copy->GetObject()->SetActive(true);
  copy->onOpened.Raise();
  EXPECT_TRUE(copy->GetTransform()->FindChild("Lamp")->GetObject()->IsActive());
  EXPECT_FALSE(source->GetTransform()->FindChild("Lamp")->GetObject()->IsActive());
}

TEST_F(GateTest, CloneIsFoundThoughANeighbourHasRemovedItself) {
  // Under a sleeping parent the Mayfly isn't woken, so it is still there to be cloned.
  Object* sleeping = NewObject("Sleeping");
  sleeping->SetActive(false);
  Object* source = NewObject("Gate", sleeping);
  source->AddComponent<Mayfly>();
  Gate* gate = source->AddComponent<Gate>();
  source->AddComponent<Gate>();
  gate->height = 5;
  // The clone wakes and its Mayfly goes, which moves the gates after it one place up. A look-up by
  // the old place would return the second gate with the default height of 1 instead of 5.
  EXPECT_EQ(Clone(gate)->height, 5);
}

TEST_F(GateTest, FaultyContentIsToldAndTheRestLoads) {
  // These lines have to be announced before Start, as the faults are logged while the scene is
  // being built.
  for (const char* line : {"no \"colour\"", "no template \"Prefabs/Nothing\"", "no component \"Ghoul\"",
                           "Scenes/Faulty: /Post: height: wanted a number, found a text", "Gate has no such member",
                           "no object \"/Nowhere\"", "no operation \"Explode\"", "There is no scene \"../Yard\""})
    ExpectLine(line);
  world.Start("Faulty");
  EXPECT_TRUE(Scenes::FindObject("Sound"));
  EXPECT_FALSE(Scenes::Load("../Yard"));
}

TEST_F(GateTest, SceneChangesKeepWhatIsToldTo) {
  world.Start("Yard");
  std::string order;
  Scenes::OnBuilt->Add([&] { order += Scenes::FindObject("Barrel") ? "?" : "built "; });
  Scenes::OnLoaded->Add([&](const Text& name) { order += name.Str(); });
  Ref<Object> bell = Scenes::FindObject("Bell"), gate = Scenes::FindObject("Gate");
  KeepAcrossScenes(bell);
  Scenes::Load("Yard");
  Scenes::Load("Cellar");
  // Load only notes the wish. The old scene lives until the next frame, and of the two requests
  // just the later one, Cellar, is carried out.
  EXPECT_TRUE(gate);
  Frame();
  EXPECT_EQ(order, "built Cellar");
  EXPECT_FALSE(gate);
  EXPECT_TRUE(bell->IsActiveInHierarchy());
  EXPECT_EQ(Scenes::ActiveName(), "Cellar");
  // Back in the active scene the bell loses its protection, so the next load takes it along.
  MoveToActiveScene(bell);
  Scenes::Load(1);
  Frame();
  EXPECT_FALSE(bell);
}

TEST_F(GateTest, HundredRoundsLeaveNothingBehind) {
  auto count = [] {
    return std::array{Life::Current->ComponentCount(), Life::Current->routines.Count(), Gate::OnAnyOpened->Count()};
  };
  world.Start("Cellar");
  std::array<int, 3> first{};
  for (int round = 0; round < 100; ++round) {
    Scenes::Load("Yard");
    Frame();
    Ref<Gate> gate = Scenes::Find<Gate>();
    // The gate is given as the listener's owner, so the listener has to go when the gate does.
    Gate::OnAnyOpened->Add(gate.Get(), [](Gate*) {});
    // A gate with two bars needs 0.2 s, so after 0.1 s its routine is still waiting when the scene
    // changes. Such routines must end with their gates.
    for (const Ref<Gate>& each : Scenes::FindAll<Gate>()) Clone(each)->Open();
    Run(0.1);
    Scenes::Load("Cellar");
    Frame();
    // Taken after one full round instead of before it, so that whatever the first visit sets up
    // for good doesn't count as a leak.
    if (round == 0) first = count();
  }
  EXPECT_EQ(count(), first);
  // Neither count can be negative, so a sum of 0 means no routines and no listeners.
  EXPECT_EQ(first[1] + first[2], 0);
}

}  // namespace
}  // namespace engine
