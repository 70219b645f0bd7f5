/*
 * Declares a status display that finds its hero by itself through static events, instead of
 * sitting on him. The overrides extend the base's handlers, and the private ones bind and release
 * the hero.
 */
#pragma once

#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class TweenAnimation;
}

namespace game {

class Superpower;

// The local player's own bars, in a corner of the screen.
class LocalPlayerStatusUI : public PlayerStatusUI {
  DESCRIBED(LocalPlayerStatusUI, PlayerStatusUI)

 public:
  FIELD(energySliderFill, Ref<Image>);
  FIELD(energyLineEtalon, Ref<Image>);  // divides the energy into uses
  FIELD(energyIncreasedAnimation, Ref<TweenAnimation>);
  FIELD(disableWorldSpaceSliders, bool) = true;  // above his hero
  FIELD(disableWorldSpacePlayerName, bool) = false;
  FIELD(dangerBeep, SoundIdentityReference);

  // Comes before Init, which rewinds a tween made here.
  void Subscribe();
  void Init(NetworkPlayerEventTrigger* newTrigger) override;

  void OnEnergyChanged(uint8_t energy, int delta) override;
  void OnHealthChanded(uint16_t health, int delta) override;
  void OnHealthStateChanded(HealthState state) override;

  void OnFirstFrame() override;

 private:
  void OnSpawned(Hero* hero);
  void OnDestroyed(Hero* hero);
  void OnSuperpowerInitialized(Superpower* superpower);
  void OnLowHealthTweenStep();

  Tween damageTween, healthRestoredTween, energyModifiedTween;
  // True when the next step of the low health tween is to stay silent.
  bool damageBeepSkip = false;
  // Clones owned by this display; their count tells whether the dividers need to be rebuilt.
  List<Ref<Image>> energyLinesSpawned;
};

}  // namespace game
