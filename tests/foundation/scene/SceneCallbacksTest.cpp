/*
 * Checks the component that tells listeners when their scene awakes, starts and is destroyed.
 * Witnesses append what they hear to s_Story, Call() builds the callbacks, and Told() returns the
 * story and clears it for the next step.
 */
#include "foundation/scene/SceneCallbacks.h"

#include "foundation/SceneWorld.h"

namespace game {
namespace {

PerWorld<std::string> s_Story;

struct Witness : Component, ISceneAwakeListener, ISceneStartListener, ISceneDestroyListener {
  DESCRIBED(Witness, Component)
  bool fails = false;

  void OnSceneAwake() override { Tell("awake"); }
  void OnSceneStart() override { Tell("start"); }
  void OnSceneDestroy() override { Tell("destroy"); }
  // A "!" marks what is told while the scene is being destroyed. A failing witness throws before
  // it writes, so it leaves a log line and no word.
  void Tell(const char* what) {
    if (fails) throw InvalidOperation("Not now.");
    *s_Story += std::string(what) + (*SceneCallbacks::IsSceneBeingDestroyed ? "! " : " ");
  }
};
REGISTER(Witness);

struct SceneCallbacksTest : SceneWorld {
  Witness* failing = Add<Witness>();
  Witness* witness = Add<Witness>();

  SceneCallbacks* Call() {
    Object* object = NewObject("Scene");
    // Inactive until the list is filled, because activating it is what sends out the awake call.
    object->SetActive(false);
    auto callbacks = object->AddComponent<SceneCallbacks>();
    callbacks->sceneStarts = {witness};  // listed or not, each is told once
    // Listeners on inactive objects must be reached too.
    witness->GetObject()->SetActive(false);
    object->SetActive(true);
    return callbacks;
  }
  std::string Told() { return std::exchange(*s_Story, ""); }
};

TEST_F(SceneCallbacksTest, ReachEverybodyInTime) {
  failing->fails = true;
  // One line each for awake, start and destroy: a listener that throws must not keep the other
  // from being told.
  for (int i = 0; i < 3; ++i) ExpectLine("Not now. (in a scene's listener)");
  Call();
  EXPECT_EQ(Told(), "awake ");
  Run(0.1);
  EXPECT_EQ(Told(), "start ");
  // The flag is still up while the next scene is built and down once the change is over.
  Scenes::OnBuilt->Add([] { EXPECT_TRUE(SceneCallbacks::IsSceneBeingDestroyed); });
  // The witnesses are older than the callbacks here, so they end first.
  KeepAcrossScenes(failing->GetObject());
  KeepAcrossScenes(witness->GetObject());
  ChangeScene();
  EXPECT_EQ(Told(), "destroy! ");
  EXPECT_FALSE(SceneCallbacks::IsSceneBeingDestroyed);
}

TEST_F(SceneCallbacksTest, ASecondOneLeavesTheSceneAlone) {
  Call();
  Told();
  ExpectLine("Dublicate SceneCallbacks found");
  Ref<SceneCallbacks> second = Call();
  Frame();
  EXPECT_FALSE(second);
  // One "start" from each of the two witnesses, neither of which fails here. The second component
  // is gone after the frame and has sent no awake or start of its own, nor raised the flag.
  EXPECT_EQ(Told(), "start start ");
  EXPECT_FALSE(SceneCallbacks::IsSceneBeingDestroyed);
}

}  // namespace
}  // namespace game
