#pragma once

#include "engine/base/Map.h"
#include "match/hero/InteractableObject.h"

namespace game {

class BodyPartController;
class Hero;
class PlayerData;

// Picks what a simulated hero aims at: a part of an enemy, or a thing, near the place before it.
class AimDriver : public Component {
  DESCRIBED(AimDriver, Component)

 public:
  static inline PerWorld<Set<Ref<Hero>>> IgnoredHeroes;  // nobody aims at them
  static inline PerWorld<Event<Hero*, bool>> OnIgnoreChanged;
  static bool AddToIgnored(Hero* hero);
  static bool RemoveFromIgnored(Hero* hero);

  FIELD(radiusSqr, float) = 25;
  FIELD(radiusMultiplier, float) = 1;
  bool HasTarget = false;
  uint8_t teamId = 0;  // the hero's, as last read

  void SetUp(Hero* hero);
  Ref<InteractableObject> Target() const { return m_target; }
  void SetTarget(InteractableObject* target);
  void FindTargets();
  bool FindHitTarget(Ref<InteractableObject>& target);  // what a punch or kick should strike

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  // Squared distances count as so much less for what matters more.
  static constexpr float Priority8 = -0.64f, Priority6 = -0.36f, Priority4 = -0.16f, Priority2 = -0.04f,
                         PriorityN2 = 0.04f;

  void OnHeroDestroyed(Hero* ended);
  void OnPlayerTeamChanged(PlayerData* player, uint8_t team);
  void OnInteractableDestroyed(InteractableObject* ended);
  void ReadTeam();

  Ref<InteractableObject> m_target;
  Ref<Hero> hero;
  double nextTargetingTime = 0;
  int rootInstanceId = 0;
};

}  // namespace game
