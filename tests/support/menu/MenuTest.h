#pragma once

#include "foundation/core/Engine.h"
#include "support/TestWorld.h"

namespace engine {
class UiRect;
}

namespace game {

class TesselManager;
namespace tessel {
class LocalBackend;
}

class MenuTest;

// Somebody with a phone, who sees his screen and has a finger. Things go by paths: the name of an active object, and
// before it as many of those above it as tell it from others: "Home/Shop", "Settings/Back".
class MenuPlayer {
 public:
  MenuPlayer(MenuTest& test, World& world) : m_Test(test), m_World(world) {}

  bool isGuided = false;  // through a new player's first steps; else he is given a hero and the whole menu

  void Launch();  // the first scene, with the test's backend
  void Enter();   // launches, signs in as a guest and waits at home, with a hero
  void AwaitMenu();

  // Through Input. What is missing, off the screen, covered or can't be pressed fails the test.
  void Tap(std::string_view path);
  void Tap(const UiRect& rect);
  void TapText(std::string_view text);                 // the button with these very words or this key, as on a pop-up
  void Drag(std::string_view path, Vector2 way);       // in units of the canvas
  void Type(std::string_view path, const Text& text);  // into that field, in place of what it holds
  void Back();                                         // the key

  Ref<UiRect> Find(std::string_view path);  // none when it isn't active
  Text TextOf(std::string_view path);       // of the first label on or below it
  bool Shows(std::string_view text);        // some label holds it, or that key's text
  Text CurrentScreen();                     // "Home"
  TesselManager& Session();
  void SetLanguage(const Text& isoCode);

  // Nothing else is drawn. They are kept as build/pictures/menu-<name>.png.
  void Save(std::string_view name);
  void SaveShapes(std::string_view name);  // at 16:9, 20:9 with a notch, 4:3 and upright

  // In his world; the first player's is the test's own.
  template <class Work>
  auto In(Work work) {
    World::Use use(m_World);
    return work();
  }

 private:
  void SetShape(int width, int height, float notch);

  MenuTest& m_Test;
  World& m_World;
};

// The game on a new device, with a backend. More players come by AddPlayer; time passes for all of them.
//   TEST_F(MenuTest, ShopOpens) { Enter(); Tap("Home/Shop"); EXPECT_EQ(CurrentScreen(), "Shop"); }
class MenuTest : public TestWorld, public MenuPlayer {
 public:
  explicit MenuTest(WorldSettings settings = Settings());
  ~MenuTest() override;

  MenuPlayer& AddPlayer(const std::filesystem::path& data = {});       // he has still to Enter
  void RemovePlayer(const MenuPlayer& player);                         // his game ends; his data folder stays
  void ExpectLineOf(const MenuPlayer& player, std::string_view part);  // as ExpectLine does of the first player

  void Frame();
  void Run(double seconds);
  void Await(const std::function<bool()>& test);  // what needs the backend's answer; fails when it doesn't come

  void RefuseNextRequest();
  void ClaimRoadUpTo(int trophies);  // opens its gates for the first player, without its gifts

  tessel::LocalBackend& Backend() { return *m_Backend; }
  const Text& Endpoint() const { return m_Endpoint; }
  void StopBackend();
  void StartBackend();  // where it was, with its players

 private:
  struct Other;

  std::unique_ptr<tessel::LocalBackend> m_Backend;
  uint16_t m_Port = 0;
  Text m_Endpoint;
  std::vector<std::unique_ptr<Other>> m_Others;
};

}  // namespace game
