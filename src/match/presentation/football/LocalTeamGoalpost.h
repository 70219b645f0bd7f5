#pragma once

#include "engine/base/Registry.h"
#include "match/presentation/visuals/LocalTeamGraphic.h"

namespace engine {
class ParticleSystem;
class TweenAnimation;
}  // namespace engine

namespace game {

// A goal as players see it: in the colour that its defenders have on this device.
class LocalTeamGoalpost : public LocalTeamGraphic {
  DESCRIBED(LocalTeamGoalpost, LocalTeamGraphic)

 public:
  static inline PerWorld<Registry<LocalTeamGoalpost>> Spawned;
  static Ref<LocalTeamGoalpost> FindNearest(Vector3 position);

  FIELD(trueBlue, bool) = false;  // the team's real colour
  FIELD(blue, List<Ref<Object>>);
  FIELD(red, List<Ref<Object>>);
  FIELD(crossbar, Ref<Transform>);          // of its collider
  FIELD(celebration, Ref<ParticleSystem>);  // when the ball is in
  Ref<TweenAnimation> crossbarHitShake;

  using LocalTeamGraphic::Refresh;
  void Refresh(bool reversed) override;

  void OnFirstFrame() override;
  void OnDestroying() override { Spawned->Remove(this); }

 private:
  void OnGoalShown(Vector3 ball, List<Ref<Transform>>* shown);
};

}  // namespace game
