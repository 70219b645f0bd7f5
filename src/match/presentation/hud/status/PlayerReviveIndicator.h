#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/players/HealthState.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine

namespace game {

class Hero;

// Marks a hero who is knocked out, for those who can help it up, as long as no opponent stands beside it.
class PlayerReviveIndicator : public Component {
  DESCRIBED(PlayerReviveIndicator, Component)

 public:
  void OnHeroReady();
  virtual void OnHealthStateChanded(HealthState state);
  void Destroy();  // with its marker

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void CheckState();
  bool IsOpponentNear() const;
  Ref<Hero> FindNearest() const;  // of its side
  void Pop();

  FIELD(unhealthyCanvasGroup, Ref<CanvasGroup>);
  FIELD(reviveSlider, Ref<Image>);  // its health
  FIELD(revivePopSfx, SoundIdentityReference);
  FIELD(onBeingRevivedScale, Vector3) = Vector3(1.6f);

  Ref<Hero> hero;
  double nextCheckTime = 0, nextRevivePopSfxTime = 0;  // game time
  bool isThereAnEnamyNearby = false;
  bool isDisabled = false;  // it is the local hero's, and nobody of its team can revive
};

}  // namespace game
