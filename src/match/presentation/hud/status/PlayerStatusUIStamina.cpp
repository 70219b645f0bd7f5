/*
 * Shows the local hero's stamina and answers whether an action's whoosh may sound. SetUp waits for
 * the hero, reads what an action costs and either shows the bar or removes it with this component.
 * Change events then fill the bar, while OnEachFrame watches the buttons and blinks, shakes and
 * sounds when stamina is short.
 */
#include "match/presentation/hud/status/PlayerStatusUIStamina.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/UiRect.h"
#include "engine/input/VirtualInput.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/HeroComponentReferences.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "models/SharedCatalog.h"

namespace game {

REGISTER(PlayerStatusUIStamina);

void PlayerStatusUIStamina::OnFirstFrame() { Start(SetUp()); }

Routine PlayerStatusUIStamina::SetUp() {
  Ref<Hero> hero = GetInParents<Hero>();
  co_await Until([&] { return hero->IsReady(); });
  character = hero->Character();
  // Without a config the cost stays 0, and the bar is removed below.
  if (Shared<HeroConfig> config = SharedCatalog::GetConfig(hero->HeroId())) consumption = config->staminaConsumption;
  if (character->IsControlledLocally() && consumption > 0) co_return ShowBar();
  Destroy(Ref(staminaSlider->GetObject()));
  Destroy(Ref<Component>(this));
}

void PlayerStatusUIStamina::ShowBar() {
  Image* bar = staminaSlider->Get<Image>().Get();
  auto blink = [=](Color from, Color to, float seconds) {
    return Tweens::Value(bar, &Image::color, &Image::color, to, seconds).From(from);
  };
  const Color red(1, 0, 0);
  // The bar's colour is read now, so the blink returns to it even when restarted halfway. It takes
  // 0.05 + 0.2 + 0.1 = 0.35 seconds, as long as the punch.
  staminaEmptyBlinkTween =
      Tweens::Sequence(this).Append(blink(bar->color, red, 0.05f)).Interval(0.2f).Append(blink(red, bar->color, 0.1f));
  staminaEmptyPunchTween = Tweens::Punch(staminaSlider, PosePart::Position, {20, 0, 0}, 0.35f, 15, 1);
  staminaSlider->GetObject()->SetActive(true);
  ModeEventsBase::OnStaminaChanged->Add(this, &PlayerStatusUIStamina::OnStaminaChanged);
  OnStaminaChanged(character.Get(), uint8_t(character->Stamina()), 0);
}

void PlayerStatusUIStamina::OnStaminaChanged(NetworkCharacter* changed, uint8_t stamina, int delta) {
  if (character != changed) return;
  // The cost may be deducted before the whoosh is asked for: with a cost of 30, going from 40 to
  // 10 would silence the very action that was paid for.
  if (delta < 0) allowWhooshUntil = Clock::Now() + 0.03;
  staminaFill->fillAmount = stamina / 100.0f;
}

void PlayerStatusUIStamina::OnEachFrame() {
  if (CanPlayWhooshSFX() || (!VirtualInput::WentDown("hit") && !VirtualInput::WentDown("dive"))) return;
  staminaEmptyBlinkTween.Restart();
  staminaEmptyPunchTween.Restart();
  onEmptyStaminaSFX.Invoke();
}

bool PlayerStatusUIStamina::CanPlayWhooshSFX() const {
  // True until SetUp has found the character, so early presses don't blink.
  return !character || character->Stamina() > consumption || Clock::Now() < allowWhooshUntil;
}

bool PlayerStatusUIStamina::CanPlayWhoosh(const Hero& hero) {
  const Ref<PlayerStatusUI>& status = hero.Refs->statusUI;
  return !status || !status->stamina || status->stamina->CanPlayWhooshSFX();
}

}  // namespace game
