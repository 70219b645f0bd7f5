/*
 * Checks scene changes made through the loading window: what listeners hear, in which order, and
 * whose request wins when several overlap. The scene event, the window's visibility events and the
 * load callbacks all append words to one string, so a single comparison covers both what happened
 * and its order. Run moves the world on, which lets a test look at the state between two steps.
 */
#include "engine/world/Resources.h"
#include "support/TestWorld.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UISceneLoader.h"

namespace game {
namespace {

struct LoadingTest : TestWorld {
  std::string told;
  LoadingTest() {
    world.Start("Empty");
    UISceneLoader::OnSceneLoading->Add([this](const Text& scene) { told += "loading " + scene.Str() + " "; });
  }
  Ref<UILoadingWindow> AddWindow() {
    Ref<UILoadingWindow> window = Clone(Resources::Load<UILoadingWindow>("Prefabs/Services/LoadingWindow"));
    window->OnVisable.Add([this] { told += "shown "; });
    window->OnInvisible.Add([this] { told += "hidden "; });
    return window;
  }
};

TEST_F(LoadingTest, ScenesChangeBehindTheWindow) {
  Ref<UILoadingWindow> window = AddWindow();
  // An empty name starts nothing: the text compared below begins with Yard.
  UISceneLoader::LoadScene("");
  EXPECT_FALSE(UISceneLoader::IsLoading());
  UISceneLoader::LoadScene("Yard", [&] { told += "in " + Scenes::ActiveName().Str() + " "; });
  EXPECT_TRUE(UISceneLoader::IsLoading() && window->IsVisible() && window->Element()->IsVisible());
  Run(0.1);
  EXPECT_EQ(Scenes::ActiveName(), "Empty");
  Run(0.2);
  // The callback comes last, once the window has hidden, and already sees the new scene as the
  // active one.
  EXPECT_EQ(told, "loading Yard shown hidden in Yard ");
  EXPECT_FALSE(UISceneLoader::IsLoading() || window->IsVisible());

  // Others change scenes, too.
  window->Show();
  Scenes::Load("Empty");
  Run(0.1);
  EXPECT_FALSE(window->IsVisible());
  told = "";
  window->Hide();
  EXPECT_EQ(told, "") << "it is hidden already";
  // Progress brings the element into view without marking the window itself as visible.
  window->SetProgress(0.3f, false);
  EXPECT_TRUE(window->Element()->IsVisible() && !window->IsVisible());
}

TEST_F(LoadingTest, WhoeverAsksLastGetsHisScene) {
  AddWindow();
  auto ask = [&](const char* scene) {
    UISceneLoader::LoadScene(scene, [=, this] { told += "called for " + std::string(scene) + " "; });
  };
  // Clears first, so that words told by the requests themselves don't count, and leaves the string
  // empty again.
  auto told_after = [&](double seconds) {
    told = "";
    Run(seconds);
    return std::exchange(told, {}) + "in " + Scenes::ActiveName().Str();
  };
  // Before the first has loaded, and just after.
  ask("Yard"), Run(0.1), ask("Empty");
  EXPECT_EQ(told_after(0.5), "hidden called for Empty in Empty");
  ask("Yard");
  while (Scenes::ActiveName() != "Yard") Run(0.01);
  ask("Empty");
  EXPECT_EQ(told_after(0.5), "hidden called for Empty in Empty");
  // Whatever way they ask.
  ask("Yard"), Scenes::Load("Empty");
  // A direct load overtakes the loader's request, whose callback is then dropped.
  EXPECT_EQ(told_after(0.5), "hidden in Empty");
  Scenes::Load("Yard"), ask("Empty");
  EXPECT_EQ(told_after(0.5), "hidden called for Empty in Empty");
}

TEST_F(LoadingTest, LoadsWithoutAWindowAndGivesUpOnUnknownScenes) {
  UISceneLoader::LoadScene("Yard");
  Run(0.1);
  EXPECT_EQ(Scenes::ActiveName(), "Yard");
  EXPECT_FALSE(UISceneLoader::IsLoading());
  Ref<UILoadingWindow> window = AddWindow();
  ExpectLine("There is no scene \"Nowhere\"");
  UISceneLoader::LoadScene("Nowhere");
  Run(0.3);
  EXPECT_FALSE(UISceneLoader::IsLoading() || window->IsVisible());
  // Only the folders and the last extension are cut, so the inner dot stays.
  EXPECT_EQ(UISceneLoader::GetSceneNameFromScenePath("Scenes/Main.Menu.json"), "Main.Menu");
}

}  // namespace
}  // namespace game
