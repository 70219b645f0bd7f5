/*
 * Runs the flat wheel's screen: it fills the slots with the sale's prizes, sends purchases to the
 * sale and spins a paid wheel onto its target slot, by button or by flick. In each frame the wheel
 * follows the finger unless the spin coroutine is turning it; speed, slot and pointer bend are
 * then derived from the resulting rotation, so dragging and spinning share the same effects. The
 * answer to a purchase leads back to Refresh, and a finished spin goes on to the sale's Reward,
 * which ends in Refresh as well.
 */
#include "menu/economy/wheel/WheelspinController.h"

#include "engine/graphics/Particles.h"
#include "engine/motion/TweenAnimation.h"
#include "engine/world/Clock.h"
#include "menu/economy/wheel/WheelspinCard.h"
#include "menu/economy/wheel/WheelspinSlotView.h"
#include "menu/shared/purchase/UIWatchAdButton.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(WheelspinController);

namespace {

constexpr const char* kWatchedAds = "spin_watched_ads";  // this wheel's own
constexpr float kTimeOut = 12;                           // s
constexpr float kStopMargin = 0.1f;                      // of a slot
constexpr float kPointerBend = 60;                       // degrees

}  // namespace

void WheelspinController::OnSceneStart() {
  // No steady stream: SetSlot emits the particles in small bursts as borders pass.
  spinParticles->Settings().isEmitting = false;
  sale.SetUp({this, &WheelspinController::OnPurchaseWithGems}, {this, &WheelspinController::OnAdWatched});
  sale.adButton->watchedAds = spinAdAmount;
  sale.freeSpinButton->onClickKadraEvent.Add(this, &WheelspinController::OnFreeSpinClicked);
  spinButton->onClickKadraEvent.Add(this, [this] { Spin(); });
  uiElement->onShowKadraEvents.Add(this, &WheelspinController::OnShow);
  uiElement->onHideKadraEvents.Add(this, &WheelspinController::OnHide);
  OnTargetSlotChanged();
  // The screen may be visible before this listener was added, and its show event would then have
  // been missed.
  if (uiElement->IsVisible()) OnShow();
  TesselManager::Inst()->User->Data.AddListener(Callback<>(this, &WheelspinController::Refresh), true);
}

void WheelspinController::OnSceneDestroy() {
  if (TesselManager::HasInstanceCheck())
    TesselManager::Inst()->User->Data.RemoveListener(Callback<>(this, &WheelspinController::Refresh));
}

void WheelspinController::OnShow() {
  Refresh();
  sale.SetShown(true);
}

void WheelspinController::OnHide() {
  // The release may not arrive once the screen is hidden; without this the wheel would still chase
  // the finger's last place on return.
  isPointedDown = false;
  sale.SetShown(false);
}

// ---- What it shows

void WheelspinController::Refresh() {
  Shared<WheelspinDrop> wheel = WheelspinSale::Drop();
  if (!wheel) return;
  ShowWheelspinCard(wheel->enabled, wheelspinThumbnail, thumbnail);
  for (const Ref<TweenAnimation>& tween : wheelReadyTweens)
    TargetSlot() >= 0 ? tween->Restart() : tween->PlayBackwards();
  WheelspinSale::Prizes prizes = sale.ShownPrizes();
  // With no prizes, or with a wrong number of them, the sale gets false and hides its offer.
  sale.Refresh(!prizes.IsEmpty() && SetUp(prizes));
  if (Shared<WheelspinResult> spin = WheelspinSale::NextSpin(); spin && spin->ads > 0)
    sale.adButton->SetCount(spin->ads).SetPurpose(kWatchedAds);
  OnTargetSlotChanged();
}

bool WheelspinController::SetUp(const WheelspinSale::Prizes& items) {
  // Checked before the loop, so a list of the wrong length leaves the slots as they were.
  if (items.Count() != SlotCount) return Log::Error("Invalid items array"), false;
  for (int i = 0; i < SlotCount; ++i) slots[i]->SetTarget(items[i]);
  return true;
}

bool WheelspinController::HasPrize(int index) const {
  return index >= 0 && index < SlotCount && slots[index]->Target();
}

void WheelspinController::OnTargetSlotChanged() {
  spinButton->SetInteractable(sale.IsReadyToSpin() && HasPrize(TargetSlot()) && !currentSpin.IsStarted());
}

// ---- Buying

void WheelspinController::OnFreeSpinClicked() {
  Shared<WheelspinResult> spin = WheelspinSale::NextSpin();
  if (!spin || (spin->ads > 0 && spin->gems > 0)) return Log::Error("The wheelspin is not FREE");
  // Pays with the token whose price is zero: gems 0 and ads 3 go out as GE, gems 5 and ads 0 as
  // AD. When both are zero it is GE.
  PurchaseSpin(spin->gems == 0 ? Token::GE : Token::AD);
  Refresh();
}

void WheelspinController::PurchaseSpin(Token purchaseToken, const tessel::HeldPrice& price) {
  NavigationManager& navigation = MenuManager::Inst()->navigationManager;
  navigation.ShowProcessing(kTimeOut);
  // Serves success and failure alike. The processing window is ended only if it still waits at
  // this screen, as the player may have moved on before the answer.
  auto onAnswer = [this, &navigation] {
    if (navigation.IsWaitingAt(*uiElement)) navigation.EndProcessingAt(*uiElement);
    Refresh();
  };
  sale.Purchase(purchaseToken, price, SlotCount, {this, onAnswer}, {this, onAnswer});
}

// ---- Spinning

void WheelspinController::Spin(float velocity) {
  if (currentSpin.IsStarted() || !sale.IsReadyToSpin()) return;
  if (!HasPrize(TargetSlot())) return Log::Error(Format("Invalid target slot {0}", TargetSlot()));
  WheelStop::Aim aim = WheelStop::Choose(TargetSlot(), SlotCount, velocity >= 0 ? 1 : -1, kStopMargin,
                                         [this](int index) { return !HasPrize(index); });
  isPointedDown = false;
  // A clockwise turn lowers the z angle, while velocity counts clockwise as positive, hence the
  // minus.
  currentSpin.Start(Spin(motion.Plan(Rotation(), -velocity, aim, WheelStop::SecondMove::Onwards)));
  // After the start, because a running spin is one of the things that disable the button.
  OnTargetSlotChanged();
}

Routine WheelspinController::Spin(WheelMotion::Course course) {
  sale.closeButton->SetInteractable(false);
  // The drag's target and start are carried along, so FollowPointer finds no gap when the spin
  // ends; otherwise it would pull the wheel back to where the finger left it.
  auto turnTo = [this](float degrees) { SetRotation(targetRotation = dragStartRotation = Repeat(degrees, 360)); };
  co_await motion.Spin(course, {turnTo, [this] { return velocity01; }});
  sale.Reward({}, {this, &WheelspinController::Refresh}, {this, [this] { uiElement->Show(); }});
  sale.closeButton->SetInteractable(true);
}

// ---- The finger

float WheelspinController::PointerAngle() const {
  Vector2 way = pointerPosition - Vector2(innerWheel->Position());  // over the screen a unit is a pixel
  return std::atan2(way.y, way.x) * kRadToDeg;
}

void WheelspinController::OnPointerDown(const PointerData* data) {
  if (currentSpin.IsStarted() || !data) return;
  isPointedDown = true;
  pointerPosition = data->position;
  currentDragDamping = 0;
  dragStartRotation = targetRotation = Rotation();
  // The angle between finger and wheel at the press. FollowPointer subtracts it, so the wheel does
  // not leap to the finger.
  zRotationOffset = PointerAngle() - Rotation();
}

void WheelspinController::OnDrag(const PointerData* data) {
  if (!currentSpin.IsStarted() && data) pointerPosition = data->position;
}

void WheelspinController::OnPointerUp(const PointerData* data) {
  // A release whose press was not taken, such as one made during a spin, ends here.
  if (!std::exchange(isPointedDown, false)) return;
  OnDrag(data);
  if (std::abs(zRotationDelta) > motion.minAngularVelocityToSpin) Spin(zRotationDelta);
}

// ---- Each frame

float WheelspinController::Rotation() const { return innerWheel->LocalEulerAngles().z; }
void WheelspinController::SetRotation(float degrees) { innerWheel->SetLocalEulerAngles(Vector3(0, 0, degrees)); }

void WheelspinController::OnEachFrame() {
  if (!currentSpin.IsStarted()) FollowPointer(Rotation());
  float rotation = Rotation();
  MeasureSpeed(rotation);
  SetSlot(WheelStop::SlotAt(rotation, SlotCount));
  BendPointer(rotation);
}

// The target counts whole turns: half a turn into a fast flick the short way would lead backwards.
void WheelspinController::FollowPointer(float rotation) {
  if (isPointedDown) targetRotation = WheelStop::Landing(targetRotation, PointerAngle() - zRotationOffset);
  float gap = WheelStop::ShortTurn(targetRotation - rotation);
  // The ease has run its time and the wheel is still over a degree off, so a new one starts from
  // the present rotation, expressed in the target's turns: target 370 and rotation 5 give a gap of
  // 5 and a start of 365.
  if (currentDragDamping >= touchDragDamping && std::abs(gap) > 1) {
    currentDragDamping = 0;
    dragStartRotation = targetRotation - gap;
  }
  if (std::abs(gap) <= 0.1f) return;
  currentDragDamping += float(Clock::Delta());  // first: a frame without a move would swallow a flick
  // OutBack overshoots, so the share can pass 1 and the blend below must not be clamped. A damping
  // near zero jumps straight to the target and avoids dividing by it.
  float share = touchDragDamping <= 0.01f ? 1 : Evaluate(Ease::OutBack, Clamp01(currentDragDamping / touchDragDamping));
  SetRotation(LerpUnclamped(dragStartRotation, targetRotation, share));
}

void WheelspinController::MeasureSpeed(float rotation) {
  // With the clock standing still there is nothing to divide by, and the last speed is kept.
  if (Clock::Delta() <= 0) return;
  // Before minus now, so clockwise is positive. The divisor is the frame's length in sixtieths of
  // a second: 6 degrees in a thirtieth make 3.
  zRotationDelta = WheelStop::ShortTurn(std::exchange(prevRotation, rotation) - rotation) / float(Clock::Delta() * 60);
  velocity01 = InverseLerp(0, blurredBgVelocity, std::abs(zRotationDelta));
  rotationBlurred->color.a = velocity01;
}

void WheelspinController::SetSlot(int value) {
  // The slot starts at -1, so the first one found counts as a change, too.
  if (std::exchange(slot, value) == value) return;
  OnSlotChanged.RaiseGuarded(value);
  clickSound.Play(SoundIdentityReference::kOwnVolume, WheelMotion::ClickPitch(velocity01));
  for (int i = 0; i < SlotCount; ++i) slots[i]->glowAlpha = i == slot ? 1 : 0.3f;
  spinParticles->Emit(2);
}

void WheelspinController::BendPointer(float rotation) {
  // A border's reach grows with the square of the speed: 4 degrees at rest, where a border 2
  // degrees away bends the pointer by half, and 4 + 45 * 3 = 139 at full speed, which keeps it
  // from falling back between borders.
  float threshold = SplitterHalfWidth + velocity01 * velocity01 * SectionWidth * 3, bend = 0;
  // The angle runs from -22.5 to 337.5, and the loop tests one border more than there are slots,
  // to close the turn at its upper end.
  float angle = WheelStop::Repeat360(rotation, -SectionWidth / 2, 360 - SectionWidth / 2);
  for (int border = 0; border <= SlotCount && bend == 0; ++border)
    bend = Clamp01(1 - std::abs(WheelStop::BoundsOf(border, SlotCount).min - angle) / threshold);
  splitterRotation01 = Lerp(splitterRotation01, bend, Clock::Share(0.3f));
  // Near standstill the last direction is kept, so that jitter does not flip the pointer from side
  // to side.
  if (std::abs(zRotationDelta) > 0.5f) splitterDirection = std::copysign(1.0f, zRotationDelta);
  pointerArrow->SetRotation(Euler(0, 0, splitterRotation01 * kPointerBend * splitterDirection));
}

}  // namespace game
