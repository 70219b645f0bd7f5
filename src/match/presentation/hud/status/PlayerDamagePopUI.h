#pragma once

#include "engine/base/Color.h"
#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/players/DamageInfo.h"

namespace engine {
class Label;
}

namespace game {

class NetworkPlayerEventTrigger;
class PlayerData;

// Numbers that jump off a hero whom the local player hits, or who is his own. They are made once and used again.
class PlayerDamagePopUI : public Component {
  DESCRIBED(PlayerDamagePopUI, Component)

 public:
  FIELD(hitpointPopEtalon, Ref<Label>);
  FIELD(localText, Color) = Color::Red();
  FIELD(enemyText, Color) = Color::White();
  FIELD(localOutline, Color) = Color::Black();
  FIELD(enemyOutline, Color) = Color::Black();

  void OnFirstFrame() override { Start(SetUp()); }

 private:
  class HealthPopTween {
   public:
    HealthPopTween(const Ref<Label>& label, float startScaleValue);
    bool IsIdle() const { return !rotateTween.IsPlaying() && !scaleTween.IsPlaying(); }
    float Elapsed() const { return scaleTween.Elapsed(); }
    void Pop(int value, const Hit& hit);

   private:
    Ref<Label> text;
    Tween rotateTween, scaleTween;
    int randomSign;  // the next one goes to the other side
  };
  struct HealthPopTweenPool {
    std::vector<HealthPopTween> tweens;
    void Pop(int value, const Hit& hit);
  };

  Routine SetUp();
  HealthPopTweenPool Create(int count, float startScaleValue);
  void OnPlayerTookDamage(const Hit& hit);

  Ref<NetworkPlayerEventTrigger> trigger;
  HealthPopTweenPool popPool, bigPopPool;
};

}  // namespace game
