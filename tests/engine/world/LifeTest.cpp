/*
 * Records the hooks of components as words in one string and compares it with the order expected.
 * Witness notes "name.hook" each time a hook is called and then runs an optional act, through
 * which a test destroys, creates or throws from inside that hook. Trace hands out the string and
 * empties it, so a check covers what happened since the last call. Other tests use the same
 * components to check look-ups, the clock and the separation of worlds.
 */
#include "engine/world/Clock.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

// Belongs to the current world: a Witness in one world leaves no trace in another.
PerWorld<std::string> s_Trace;

// Called without using the result, it throws away the hooks noted so far.
std::string Trace() { return std::exchange(*s_Trace, ""); }
void Note(std::string_view what) {
  if (!s_Trace->empty()) *s_Trace += ' ';
  *s_Trace += what;
}

// Writes down every hook.
class Witness : public Component {
  DESCRIBED(Witness, Component)

 public:
  FIELD(failsAtCreation, bool) = false;
  // Runs after the hook is noted, so a hook that throws or ends its own object still shows in the
  // trace.
  std::function<void(std::string_view hook)> act;

  void OnCreate() override {
    Say("create");
    if (failsAtCreation) throw InvalidOperation("It was meant to fail.");
  }
  void OnEnabled() override { Say("on"); }
  void OnFirstFrame() override { Say("first"); }
  void OnPhysicsStep() override { Say("step"); }
  void OnEachFrame() override { Say("frame"); }
  void OnLateFrame() override { Say("late"); }
  void OnDisabled() override { Say("off"); }
  void OnDestroying() override { Say("end"); }

  using Component::ExpectDestroying;
  void Say(std::string_view hook) {
    Note(Name() + "." + hook);
    if (act) act(hook);
  }
};
REGISTER(Witness);

// The order of 10 puts its hooks after those of a plain Witness, even when it was made first, as
// "L" is below.
class Late : public Witness {
  DESCRIBED(Late, Witness)
  ORDER(10)
};
REGISTER(Late);

class LifeTest : public TestWorld {
 public:
  // Built switched off, so that the test can fill it before its first hook.
  Witness* Sleeping(Text name, Below parent = {}) {
    Object* object = NewObject(std::move(name), parent);
    object->SetActive(false);
    return object->AddComponent<Witness>();
  }
};

TEST_F(LifeTest, HooksComeInOrder) {
  auto late = Add<Late>("L");
  auto parent = Sleeping("P");
  auto child = Add<Witness>("C", parent);
  auto resting = Add<Witness>("R", parent);
  resting->SetEnabled(false);
  // C and R were made under a sleeping parent, so they get no hook yet, not even the one for
  // creation.
  EXPECT_EQ(Trace(), "L.create L.on");

  parent->GetObject()->SetActive(true);
  // Waking goes from the parent to its children. R is switched off itself, so it is created but
  // not enabled.
  EXPECT_EQ(Trace(), "P.create P.on C.create C.on R.create");

  Frame();
  // Each phase runs through all components before the next begins. R takes part in none of them.
  EXPECT_EQ(Trace(), "P.first C.first L.first P.step C.step L.step P.frame C.frame L.frame P.late C.late L.late");

  // Moved out first, C keeps running when P is switched off. R is enabled now, but its parent is
  // inactive, so it gets no hook.
  child->GetTransform()->SetParent(nullptr);
  parent->GetObject()->SetActive(false);
  resting->SetEnabled(true);
  EXPECT_EQ(Trace(), "P.off");
  Frame();
  EXPECT_EQ(Trace(), "C.step L.step C.frame L.frame C.late L.late");

  Destroy(parent->GetObject());
  Destroy(late);
  // A second Destroy changes nothing: L ends once.
  Destroy(late);
  EXPECT_EQ(Trace(), "");
  Ref<Witness> handle = late;
  Frame();
  // Things marked by Destroy get no more step, frame or late hooks, and are taken down after the
  // late phase of the others. P and R were already inactive and skip "off"; L still needs it.
  EXPECT_EQ(Trace(), "C.step C.frame C.late P.end R.end L.off L.end");
  EXPECT_TRUE(handle.WasDestroyed());
  EXPECT_THROW(handle->Say("dead"), DeadObject);
}

TEST_F(LifeTest, MadeWithinAFrameWaitsForItsFirstFrame) {
  auto maker = Add<Witness>("M");
  maker->act = [&](std::string_view hook) {
    if (hook == "first" || hook == "step" || hook == "frame") {
      // Named after the hook's first letter, so "first" and "frame" each make a different object
      // called "f!".
      Add<Witness>(Text(hook.substr(0, 1)) + "!");
      if (hook == "frame") maker->act = nullptr;
    }
  };
  Frame();
  // Those made in "first" and "step" miss this frame's step, but get their first-frame hook before
  // the frame phase and then join in. The one made in "frame" gets nothing beyond creation and
  // enabling until the next frame.
  EXPECT_EQ(Trace(),
            "M.create M.on M.first f!.create f!.on M.step s!.create s!.on f!.first s!.first "
            "M.frame f!.create f!.on f!.frame s!.frame M.late f!.late s!.late");
}

// Without a creation hook there is normally no destroying hook either. ExpectDestroying asks for
// it all the same, for that component alone: H gets its "end", its neighbour on the same object
// doesn't.
TEST_F(LifeTest, WhatNeverWokeTearsDownOnlyWhatItTook) {
  Witness *idle = Sleeping("I"), *holder = Sleeping("H"), *part = holder->GetObject()->AddComponent<Witness>();
  holder->ExpectDestroying();
  DestroyNow(idle->GetObject());
  DestroyNow(part);
  EXPECT_EQ(Trace(), "");
  DestroyNow(holder->GetObject());
  EXPECT_EQ(Trace(), "H.end");
}

TEST_F(LifeTest, EndsItselfAnywhere) {
  for (std::string when : {"create", "on", "first", "step", "frame", "late", "off"}) {
    auto witness = Sleeping(when);
    Ref<Object> object = witness->GetObject();
    witness->act = [=](std::string_view hook) {
      if (hook == when) DestroyNow(object);
    };
    object->SetActive(true);
    // The other hooks come from waking and one frame; "off" has to be brought about.
    if (when == "off") object->SetActive(false);
    Frame();
    EXPECT_FALSE(object) << when;
    std::string trace = Trace();
    // The first and last place found are the same, so the end came once, even though the object
    // was destroyed from inside its own hook.
    EXPECT_EQ(trace.find(when + ".end"), trace.rfind(when + ".end")) << trace;
    EXPECT_NE(trace.find(when + ".end"), std::string::npos) << trace;
  }
}

TEST_F(LifeTest, FaultsAreLoggedAndTheFrameGoesOn) {
  ExpectLine("It was meant to fail.");
  ExpectLine("Witness::OnEachFrame of \"A\"");
  auto failing = Sleeping("F");
  failing->failsAtCreation = true;
  failing->GetObject()->SetActive(true);
  // A fault during creation leaves the component switched off, which is why F is missing from the
  // trace below. A fault in a frame hook costs just that call: A still gets its late hook.
  EXPECT_FALSE(failing->IsEnabled());

  auto a = Add<Witness>("A");
  Add<Witness>("B");
  a->act = [](std::string_view hook) {
    if (hook == "frame") throw std::runtime_error("bad frame");
  };
  Trace();
  Frame();
  EXPECT_EQ(Trace(), "A.first B.first A.step B.step A.frame B.frame A.late B.late");
}

TEST_F(LifeTest, DelayedDestructionCountsGameTime) {
  auto witness = Add<Witness>();
  Ref<Witness> handle = witness;
  Destroy(witness->GetObject(), 0.1);
  // At half speed 0.1 s of game time take 0.2 s. After 0.18 s only 0.09 have passed and the object
  // stands; after 0.22 s it is 0.11 and the object is gone.
  Clock::SetScale(0.5f);
  Run(0.18);
  EXPECT_TRUE(handle);
  Run(0.04);
  EXPECT_FALSE(handle);
}

TEST_F(LifeTest, LookUpsFindClassesAndInterfaces) {
  auto root = Add<Late>("Root");
  auto child = Sleeping("Child", root);
  auto grandchild = Add<Late>("Grandchild", child);
  EXPECT_EQ(root->GetInChildren<Late>(), root);
  // The search passes over the child, which is no Late, and goes on below it. Inactive objects
  // count here unless ActiveOnly is given.
  EXPECT_EQ(child->GetInChildren<Late>(), grandchild);
  EXPECT_FALSE(child->GetInChildren<Late>(ActiveOnly));
  EXPECT_EQ(root->GetAllInChildren<Witness>().Count(), 3);
  EXPECT_EQ(grandchild->GetInParents<Witness>(), grandchild);
  EXPECT_EQ(grandchild->GetAllInParents<Transform>().Last(), root->GetTransform());
  // Searches through scenes have the opposite default: without WithInactive only Root is found, as
  // Grandchild lies below the sleeping Child.
  EXPECT_EQ(Scenes::FindAll<Witness>().Count(), 1);
  EXPECT_EQ(Scenes::FindAll<Witness>(WithInactive).Count(), 3);
  EXPECT_FALSE(Scenes::FindObject("Child"));
  EXPECT_TRUE(Scenes::FindObject("Root"));
}

TEST_F(LifeTest, ClockDropsHitchesAndStandsStill) {
  auto witness = Add<Witness>("W");
  Frame();
  Trace();
  int steps = Clock::Steps();
  world.Frame(3);
  // A frame of 3 s is cut to 5 steps of 0.02 s. Game time goes from 0.02 to 0.12, while real time
  // counts in full and reaches 3.02.
  EXPECT_EQ(Clock::Steps() - steps, 5);
  EXPECT_NEAR(Clock::Now(), 0.12, 1e-9);
  EXPECT_NEAR(Clock::Real(), 3.02, 1e-9);

  std::vector<double> times;
  witness->act = [&](std::string_view hook) {
    if (hook == "step") times.push_back(Clock::Now());
  };
  world.Frame(0.04);
  // A frame of 0.04 s holds two steps, and within each the clock shows that step's own time
  // instead of the frame's end.
  ASSERT_EQ(times.size(), 2u);
  EXPECT_NEAR(times[0], 0.14, 1e-9);
  EXPECT_NEAR(times[1], 0.16, 1e-9);

  Clock::SetScale(0);
  int frames = Clock::Frames();
  Run(1);
  EXPECT_NEAR(Clock::Now(), 0.16, 1e-9);
  // At scale 0 frames go on, 50 in a second, but no steps are taken and game time stands still.
  EXPECT_EQ(Clock::Frames() - frames, 50);
  EXPECT_EQ(times.size(), 2u);
}

TEST_F(LifeTest, WorldsShareNothing) {
  WorldSettings settings = Settings();
  // A newly built world becomes the current one, so the calls below go to it until Use switches
  // back for the length of its block.
  World other(settings);
  Add<Witness>("Theirs");
  EXPECT_EQ(Trace(), "Theirs.create Theirs.on");
  other.Run(1);
  Trace();
  {
    World::Use use(world);
    EXPECT_EQ(Trace(), "");
    EXPECT_FALSE(Scenes::FindObject("Theirs"));
    EXPECT_EQ(Clock::Frames(), 0);
  }
  World::RunAll({&world, &other}, 0.1);
  // The other world is current again: 50 frames from Run(1) and 5 from RunAll.
  EXPECT_EQ(Clock::Frames(), 55);
}

}  // namespace
}  // namespace engine
