#pragma once

#include "engine/physics/Collider.h"
#include "engine/world/Object.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/WalkAction.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"

namespace game {

// A hero's vitals with a team, without a match.
class TeamCharacter : public NetworkCharacter {
  DESCRIBED(TeamCharacter, NetworkCharacter)

 public:
  uint8_t team = 0;
  uint8_t TeamID() const override { return team; }
};

// A floor with heroes that a test steers. Works in any test that has the game's content.
class HeroStage : public Tracked {
 public:
  HeroStage();

  static BoxCollider* AddGround(Vector3 top, Vector3 size,
                                Vector3 rotation = {});  // `top` is the middle of its upper side
  Hero& AddHero(Vector3 position, float turn = 0, const Text& id = "h_panda", uint8_t team = 0);

  static void Stick(Hero& hero, float x, float z);
  static Vector3 At(Hero& hero) { return hero.Body->Pelvis.Position(); }
  static Vector3 Velocity(Hero& hero);           // of the whole body
  static float Lean(Hero& hero);                 // of the breast, in degrees from upright
  static float Facing(Hero& hero, Vector3 way);  // degrees between the breast's front and a level way
  static bool IsUpright(Hero& hero);
  static HeroState StateOf(Hero& hero) { return hero.Movement->ragdoll->State(); }

  // Of all heroes since the last Forget.
  float straightestKnee = 0, mostBentKnee = 0;  // degrees backwards
  float widestGap = 0;                          // of a joint
  void Forget() { straightestKnee = 90, mostBentKnee = 0, widestGap = 0; }

 private:
  void Measure();
  std::vector<Ref<Hero>> m_Heroes;
};

}  // namespace game
