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
  } armedOpponent;  // before Begin: bob plays this hero, with its power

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

  // Hosted: close-ups of ann and bob, three in a row, for build/pictures/power-<name>.png.
  void Film(int pictures, double interval);
  void SaveFilm(const std::string& name);
  float filmDistance = 9;

  void Adapt(GameModeSettings& rules) override;

 private:
  Peer& AddPlayer(const Text& playerId, const Text& heroId, bool watches);
  Hero& Spawn(const Text& playerId, uint8_t team, Vector3 place, float turn);

  Stage m_Stage = Bare;
  float m_Distance = 0;
  std::vector<Picture> m_Shots;
};

// What every power must pass, in PowerMatch.cpp. A power's own test file adds it:
//   INSTANTIATE_TEST_SUITE_P(Rage, EveryPower, testing::Values(PowerCase{.heroId = "h_bulldog", .shows = ...}));
struct PowerCase {
  const char* heroId;
  // Whether the power is at work, asked inside a peer that watches, with that peer's heroes. It has 2 s to become so.
  bool (*shows)(Hero& user, Hero& opponent);
  double lasts = 1;                  // seconds of one use; a held power is let go then
  double lingers = 2;                // at most so long afterwards something of it may be left
  float distance = 3;                // to the opponent
  bool needsHit = false;             // armed by its button and fired by Hit
  bool isUsedByBots = true;          // all but the rides
  const char* properties = nullptr;  // JSON that makes a long power short
};
void PrintTo(const PowerCase& power, std::ostream* out);

struct EveryPower : PowerMatch, testing::WithParamInterface<PowerCase> {
  void Begin(Stage stage) { PowerMatch::Begin(GetParam().heroId, stage, GetParam().distance, GetParam().properties); }
  bool IsHeld();
  bool ShowsOn(Peer& peer);
  void UseByTouch();
};

}  // namespace game
