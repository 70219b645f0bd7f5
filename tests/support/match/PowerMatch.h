#pragma once

#include "engine/graphics/Picture.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/InputState.h"
#include "support/match/RoofMatch.h"

namespace game {

// Ann, with full energy, faces her opponent bob on the roof's free side; the match never begins. Nobody else moves.
//   TEST_F(RageTest, Spreads) {
//     Begin("h_bulldog");
//     Hero& cat = AddHero("cat", 1, {-1, 0, 0});
//     Press(ann->Input->Super);
struct PowerMatch : RoofMatch {
  enum Stage {
    Bare,       // a headless host alone: the cheapest, for rules. The test writes ann's `Input`
    Hosted,     // ann hosts, with a window and her thumbs on the HUD
    Dedicated,  // ann and bob are clients who see all but draw nothing; ann has her thumbs on the HUD
    Watched,    // as that, but ann's client is headless and the test writes her `Input`
  };
  static constexpr Vector3 kMiddle{0.5f, 0.01f, -4.6f};  // ann's place; bob stands to the right, along x

  Peer *host = nullptr, *annsPeer = nullptr, *bobsPeer = nullptr;  // the last two: null without a screen or client
  Ref<Hero> ann, bob;                                              // on the host; teams 1 and 2
  struct {
    const char *heroId = nullptr, *properties = nullptr;
  } armedOpponent;                // before Begin: bob plays this hero, with its power
  const char* powerId = nullptr;  // before Begin: ann's hero has this power instead of its own

  // `properties`, as JSON, stand in for the catalogue's. Afterwards the power is ready.
  void Begin(const Text& heroId, Stage stage = Bare, float distance = 3, const char* properties = nullptr);
  // Of a player, or else of a new bot that stands still. It is ready afterwards. `place` counts from kMiddle.
  Hero& AddHero(const Text& playerId, uint8_t team, Vector3 place, float turn = 0, const Text& heroId = "h_wolf");
  Peer& JoinLate(uint8_t team);               // cat, who sees all and has no hero
  void AddWall(Vector3 place, Vector3 size);  // on the host; its middle counts from kMiddle
  void Respawn();                             // fresh heroes for ann and bob

  static Ref<Hero> On(Peer& peer, const Ref<Hero>& hero);  // the same one there
  template <class T>
  static T& PowerOf(const Ref<Hero>& hero) {
    return dynamic_cast<T&>(*hero->Status->superpower);
  }

  void Set(DigitalState& button, bool isDown);
  void Press(DigitalState& button, double seconds = 0.06);
  void Touch(const char* button, bool isDown);  // "Super", "Hit", "Jump", "Lift" on ann's screen
  void Tap(const char* button);
  void Steer(Vector2 way);  // her stick; zero lets go
  bool RunUntil(const std::function<bool()>& isSo, double atMost);
  void KnockOut(const Ref<Hero>& hero);
  void Kill(const Ref<Hero>& hero);
  void Revive(const Ref<Hero>& hero);

  // What powers change, as a text to compare: objects, bodies, joints, endless sounds, each hero's factors and looks.
  static std::string Traces(Peer& peer);
  static std::string TracesOn(Hero& hero);  // in the current world

  // Hosted: close-ups of ann and bob, three in a row, for build/pictures/power-<name>.png.
  void Film(int pictures, double interval);
  void SaveFilm(const std::string& name);
  float filmDistance = 9;

  void Adapt(GameModeSettings& rules) override;

  void LendPower(const Text& heroId);  // in the current world

 private:
  Peer& AddPlayer(const Text& playerId, const Text& heroId, bool watches);
  Hero& Spawn(const Text& playerId, uint8_t team, Vector3 place, float turn);

  Stage m_Stage = Bare;
  float m_Distance = 0;
  std::vector<Picture> m_Shots;
};

}  // namespace game
