#pragma once

#include "match/hero/movement/MovementModule.h"
#include "match/players/HealthState.h"

namespace game {

// Brings round those of its team who lie near, unless an enemy stands by.
class ReviveTeammatesAction : public RagdollAction {
 public:
  explicit ReviveTeammatesAction(Hero& hero);

  // The nearest teammate who can, where he is near enough; on any peer.
  static Ref<Hero> FindReviver(Hero& revived);

  List<Ref<Hero>> KOTeammates;
  List<Ref<Hero>> HealthyEnemies;

  int ExecutionOrder() const override { return 253; }
  void Update() override;
  void Destroy() override;

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();

  void UpdateHeroReferences();
  void OnHeroesChanged(Hero*) { UpdateHeroReferences(); }
  void OnHealthStateChange(NetworkCharacter*, HealthState) { UpdateHeroReferences(); }

  double nextCheckTime = kNever;  // game time
};

}  // namespace game
