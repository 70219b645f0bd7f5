/*
 * Ties the button to a hero's superpower. UpdateInitialState fits it to a power, and UpdateState
 * then follows whether that is ready, letting go of the button when it isn't. A touch is
 * remembered in isTouched until the next update, where AwaitAnswer starts to watch the energy; if
 * none goes in time, the button shakes. releaseLocked holds a toggle down against every ordinary
 * Release, and ForceRelease lifts it first.
 */
#include "match/presentation/hud/controls/DigitalSuperpowerButton.h"

#include "engine/canvas/Image.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/power/EnergyConsumer.h"
#include "match/hero/power/Superpower.h"
#include "match/players/NetworkCharacter.h"
#include "net/NetworkTime.h"
#include "ui/core/UIElement.h"
#include "ui/widgets/SpriteContainer.h"
#include "ui/widgets/UIMaterialSwapper.h"

namespace game {

REGISTER(DigitalSuperpowerButton);

using SuperButtonType = SuperpowerUIConfig::SuperButtonType;

namespace {

// After a heavy blow, for a moment.
bool IsDizzy(const Superpower& super) {
  const Ref<Hero> hero = super.Hero();
  return hero && hero->Character()->HealthState() == HealthState::Healthy &&
         hero->Movement->disableUntil >= Clock::Now();
}

}  // namespace

void DigitalSuperpowerButton::OnCreate() {
  onPressed.Add(this, &DigitalSuperpowerButton::OnPressed);
  onReleased.Add(this, &DigitalSuperpowerButton::UpdateColors);
  Input::OnKey->Add(this, &DigitalSuperpowerButton::OnKey);
}

// Its key is a thumb on it: so that toggles too, and a power can let go of it.
void DigitalSuperpowerButton::OnKey(Key key, bool isDown) {
  if (key != Key('i') || !IsActiveAndEnabled()) return;
  // Letting go counts even while the player types, or a key pressed before would stay down.
  if (!isDown)
    OnPointerUp(nullptr);
  else if (!Input::IsTyping())
    OnPointerDown(nullptr);
}

void DigitalSuperpowerButton::OnPointerDown(const PointerData* data) {
  DigitalButtonExtended::OnPointerDown(data);
  // A touch that switches a toggle off leaves it unpressed, and so awaits no answer.
  isTouched = IsPressed();
}

void DigitalSuperpowerButton::OnPressed() {
  if (onClickSound.identityId != 0) onClickSound.Play();
  UpdateColors();
}

// While locked, this reports no change, and neither the colours nor the virtual button are
// touched.
bool DigitalSuperpowerButton::Release() { return !releaseLocked && DigitalButtonExtended::Release(); }

void DigitalSuperpowerButton::ForceRelease() {
  releaseLocked = false;
  Release();
}

// Only the host knows whether there is room, or a victim. Its answer is the energy that goes.
void DigitalSuperpowerButton::AwaitAnswer(Superpower& super) {
  if (!super.EnergyConsumer || !super.Hero()) return;
  const PowerUse use = super.EnergyConsumer->Use();
  const float energy = super.Hero()->Character()->Energy(),
              price = super.Hero()->Status->energyConfig.energyConsumption;
  // Each touch is judged once, in the first update after it. One on an unready power is refused at
  // once; a power that is held to hit, or costs nothing, has no payment to wait for.
  if (std::exchange(isTouched, false)) {
    if (!isReady) return Refuse();
    if (use == PowerUse::HoldToHit || price <= 0) return;
    // With a round trip of 0.1 seconds, a tap is given 0.35 seconds and other uses 0.7.
    answerDue = Clock::Real() + net::NetworkTime::Rtt() + (use == PowerUse::Tap ? 0.25 : 0.6);
  } else if (answerDue == kNever) {
    // Follows the energy only while nothing is awaited. The touch itself doesn't overwrite it, so
    // a payment made before this update still shows as a drop.
    mostEnergy = energy;
  }
  if (answerDue == kNever) return;
  // Energy that refills during the wait raises the mark, or it could hide the payment.
  mostEnergy = std::max(mostEnergy, energy);
  // With a mark of 100 and a price of 40, a tap is paid at 80 or less; any other use at 99 or
  // less, since its energy may go bit by bit.
  const bool isPaid = energy <= mostEnergy - (use == PowerUse::Tap ? price / 2 : 1);
  // Letting go of a power that isn't a tap ends the wait without a refusal.
  const bool isOver = use != PowerUse::Tap && !IsPressed();
  if (!isPaid && !isOver && Clock::Real() <= answerDue) return;
  answerDue = kNever;
  if (!isPaid && !isOver) Refuse();
}

void DigitalSuperpowerButton::Refuse() {
  if (refusalSound.identityId != 0) refusalSound.Play();
  if (!shake) shake = Tweens::Shake(icon->GetTransform(), PosePart::Rotation, Vector3(0, 0, 20), 0.3f, 16, 0);
  shake.Restart();
}

void DigitalSuperpowerButton::UpdateInitialState(Superpower* super) {
  const SuperpowerUIConfig* config = super && super->Config ? &super->Config->uiConfig : nullptr;
  // The lock goes first, for the Release below would do nothing under it.
  releaseLocked = isTouched = false;
  answerDue = kNever;  // who was knocked out meanwhile isn't told once he is up
  isReady = !super || !super->IsReady || !super->UIReadyToUse();  // the contrary: the next update shows the change
  UpdateColors();
  if (!config) {
    Release();
    return GetObject()->SetActive(false);
  }
  if (Ref<Sprite> own = pictures ? pictures->FallbackGetSprite("power_" + super->Config->id) : nullptr)
    icon->sprite = own;
  GetObject()->SetActive(config->buttonType != SuperButtonType::None);
  isToggle = config->buttonType == SuperButtonType::Toggle;
  // The virtual button exists only after an enabling, so the object is activated above before it
  // is pressed and its frame is written below.
  if (!isToggle || !GetObject()->IsActiveInHierarchy()) return;
  Press();
  if (config->initialState) return;
  ForceRelease();
  VirtualButton->LastPressedFrame = -1;  // that was no tap, which would switch the power on for a moment
}

void DigitalSuperpowerButton::UpdateState(Superpower* super) {
  if (!super) {
    // Without a power even a locked toggle is let go.
    ForceRelease();
    return readyUIElement->Hide();
  }
  AwaitAnswer(*super);
  if (Clock::Now() > hideReadyUIElementTime) readyUIElement->Hide();
  bool ready = super->IsReady && super->UIReadyToUse();
  const SuperpowerUIConfig config = super->Config ? super->Config->uiConfig : SuperpowerUIConfig();
  if (IsPressed()) {
    // Worked out anew at each update while pressed. Once the power isn't ready this is false, so
    // the Release on the next line gets through.
    releaseLocked = ready && config.buttonType == SuperButtonType::Toggle && config.lockToggle;
    // A dizzy hero's power is unready just for a moment, so his toggle stays on.
    if (!ready && !(isToggle && IsDizzy(*super))) Release();
  }
  if (std::exchange(isReady, ready) == ready) return;
  UpdateColors();
  if (ready && config.useReadyButton) readyUIElement->Show();
  // The ready sign has no end while the power stays ready. If that ends at 20, the sign goes in
  // the first update after 20.15.
  hideReadyUIElementTime = ready ? kNever : Clock::Now() + 0.15;
}

void DigitalSuperpowerButton::UpdateColors() {
  energyFill->color = isReady ? readyEnergyColor : notReadyEnergyColor;
  // A toggle that is on gets the same material as an unready power; a button that is merely held
  // doesn't.
  grayMaterial->SwapMaterial(!isReady || (isToggle && IsPressed()) ? 0 : -1);
}

}  // namespace game
