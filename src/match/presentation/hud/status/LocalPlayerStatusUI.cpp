/*
 * Binds the screen's own status bars to whichever hero the local player controls, and adds pulses,
 * shakes, beeps and energy dividers to what the base shows. Spawn, destroy and superpower events
 * arrive for every hero, so each handler first filters for the local one. Subscribe has to run
 * before a hero is taken over, because it makes the tweens that Init and the change handlers use.
 */
#include "match/presentation/hud/status/LocalPlayerStatusUI.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/motion/TweenAnimation.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "ui/numbers/UINumericalText.h"

namespace game {

REGISTER(LocalPlayerStatusUI);

// Before its first frame, which comes when the HUD is first shown.
void LocalPlayerStatusUI::Subscribe() {
  Hero::OnSpawned->Add(this, &LocalPlayerStatusUI::OnSpawned);
  Hero::OnDestroyed->Add(this, &LocalPlayerStatusUI::OnDestroyed);
  Superpower::OnInitialized->Add(this, &LocalPlayerStatusUI::OnSuperpowerInitialized);
  // The text grows by a quarter and comes back, which is what the two yoyo loops are for.
  damageTween =
      Tweens::Scale(hitpointsText->GetTransform(), Vector3(1.25f), 0.2f).Ease(Ease::OutCirc).Loops(2, LoopType::Yoyo);
  auto shake = [](const Ref<Slider>& bar) {
    // A missing bar gets an empty tween.
    return bar ? Tweens::Shake(bar->GetTransform(), PosePart::Position, Vector3(10, 10, 0), 0.2f, 15).Ease(Ease::Linear)
               : Tween();
  };
  healthRestoredTween = shake(healthSlider);
  energyModifiedTween = shake(energySlider);
}

void LocalPlayerStatusUI::OnFirstFrame() {
  // With a trigger set, OnSpawned has already done its work; otherwise the heroes that are there
  // are gone through now.
  if (trigger) return;
  for (Hero& hero : *Hero::Spawned) OnSpawned(&hero);
}

void LocalPlayerStatusUI::OnSpawned(Hero* hero) {
  if (!hero->IsReady() || !hero->Character()->IsControlledLocally()) return;
  Init(hero->GetInChildren<NetworkPlayerEventTrigger>().Get());
  healthyCanvasGroup->GetObject()->SetActive(true);
  healthyCanvasGroup->alpha = 1;
  Ref<PlayerStatusUI> own = hero->Refs->statusUI;
  // The hero's own status display may be missing; the corner bars work without it.
  if (!own) return;
  if (disableWorldSpaceSliders)
    for (const Ref<Slider>& bar : {own->healthSlider, own->energySlider})
      if (bar) bar->GetObject()->SetActive(false);
  if (disableWorldSpacePlayerName && own->playerName) own->playerName->GetObject()->SetActive(false);
}

void LocalPlayerStatusUI::OnDestroyed(Hero* hero) {
  // When a new hero has taken over before the old one goes, the trigger points at the new one, and
  // the old one's end must not blank the bars.
  bool isOwn = !trigger || !trigger->Hero() || trigger->Hero() == hero;
  if (!isOwn || !hero->Character()->IsControlledLocally()) return;
  ResetAll();
  healthyCanvasGroup->alpha = 0;
}

void LocalPlayerStatusUI::Init(NetworkPlayerEventTrigger* newTrigger) {
  PlayerStatusUI::Init(newTrigger);
  // A pulse cut short by the change of hero would leave the text enlarged.
  damageTween.Rewind();
  lowHealthTweens[0].OnLoop(this, &LocalPlayerStatusUI::OnLowHealthTweenStep);
  // A superpower may have been initialized before this hero was taken over, so its event is made
  // up for here.
  for (Hero& hero : *Hero::Spawned)
    if (hero.Status->superpower) OnSuperpowerInitialized(hero.Status->superpower.Get());
}

void LocalPlayerStatusUI::OnSuperpowerInitialized(Superpower* superpower) {
  Ref<Hero> hero = superpower->Hero();
  if (!superpower->IsReady || !superpower->Config || !hero || !hero->Character()->IsControlledLocally()) return;
  int count = superpower->Config->uiConfig.energyBarSegmentCount;
  // The dividers are rebuilt only when their number changes: with three there and four wanted,
  // three are destroyed and four cloned.
  if (energyLinesSpawned.Count() == count) return;
  for (const Ref<Image>& line : energyLinesSpawned) Destroy(line->GetObject());
  energyLinesSpawned.Clear();
  for (int i = 0; i < count; ++i) {
    energyLinesSpawned.Add(Clone(energyLineEtalon, energyLineEtalon->GetTransform()->Parent()));
    // Switched on by hand, so the etalon itself can stay hidden.
    energyLinesSpawned[i]->GetObject()->SetActive(true);
  }
}

// The tween is chosen before the base handles the change, by what the slider still shows: 80 shown
// and 60 arriving pulses the text, while an equal or higher value shakes the bar.
void LocalPlayerStatusUI::OnHealthChanded(uint16_t health, int delta) {
  (healthSlider->Value() > health ? damageTween : healthRestoredTween).Restart();
  PlayerStatusUI::OnHealthChanded(health, delta);
}

void LocalPlayerStatusUI::OnEnergyChanged(uint8_t energy, int delta) {
  PlayerStatusUI::OnEnergyChanged(energy, delta);
  // A shake that is under way is left to finish, so quick changes in a row don't keep starting it
  // over.
  if (!energyModifiedTween.IsPlaying()) energyModifiedTween.Restart();
  if (delta > 0 && energyIncreasedAnimation) energyIncreasedAnimation->Restart();
  // Energy runs to 100: 45 fills 0.45.
  if (energySliderFill) energySliderFill->fillAmount = float(energy) / 100;
}

// It stays while its hero lies there.
void LocalPlayerStatusUI::OnHealthStateChanded(HealthState state) {
  PlayerStatusUI::OnHealthStateChanded(state);
  // Set after the base, so that it overrides whatever alpha was left there.
  healthyCanvasGroup->alpha = 1;
}

// Every second step, which is each half second.
void LocalPlayerStatusUI::OnLowHealthTweenStep() {
  // The flag is flipped and its old value tested: the first step beeps, the second is silent, the
  // third beeps again.
  if (!std::exchange(damageBeepSkip, !damageBeepSkip)) dangerBeep.Play();
}

}  // namespace game
