/*
 * Declares the component behind the flat wheel, which joins two helpers: the sale, which knows the
 * offer and the paid slot, and the motion, which plans and runs a spin. The component itself turns
 * pointer events and frames into rotation, and the rotation into slot, blur and pointer.
 */
#pragma once

#include "engine/input/PointerHandlers.h"
#include "foundation/math/RandomValue.h"
#include "foundation/scene/SceneCallbacks.h"
#include "foundation/time/CoroutineX.h"
#include "menu/economy/offers/ThumbnailVisualizer.h"
#include "menu/economy/wheel/WheelMotion.h"
#include "menu/economy/wheel/WheelspinSale.h"

namespace engine {
class Image;
class TweenAnimation;
class UiRect;
}  // namespace engine

namespace game {

class LocalizedTextMesh;
class UIElement;
class WheelspinSlotView;

// The flat prize wheel. Its speeds are degrees in a sixtieth of a second, clockwise.
class WheelspinController : public Component,
                            public ISceneStartListener,
                            public ISceneDestroyListener,
                            public PointerDownHandler,
                            public PointerUpHandler,
                            public DragHandler {
  DESCRIBED(WheelspinController, Component)

 public:
  static constexpr int SlotCount = 8;
  // In degrees: 360 / 8 = 45 for a section, and 4 to either side of a border within which a
  // resting wheel bends the pointer.
  static constexpr float SectionWidth = 360.0f / SlotCount, SplitterHalfWidth = 4;

  FIELD(sale, WheelspinSale);
  FIELD(motion, WheelMotion);
  FIELD(uiElement, Ref<UIElement>);
  // Its local z angle is the wheel's rotation; Rotation reads it back from here.
  FIELD(innerWheel, Ref<UiRect>);
  FIELD(pointerArrow, Ref<UiRect>);
  FIELD(rotationBlurred, Ref<Image>);
  FIELD(spinButton, Ref<UIButton>);
  FIELD(spinAdAmount, Ref<LocalizedTextMesh>);
  FIELD(spinParticles, Ref<ParticleSystem>);
  // Must hold SlotCount views, as the loops index it up to that number.
  FIELD(slots, List<Ref<WheelspinSlotView>>);
  FIELD(wheelReadyTweens, List<Ref<TweenAnimation>>);
  FIELD(wheelspinThumbnail, ThumbnailVisualizerResource);
  // How long the wheel takes to catch up with the finger.
  FIELD(touchDragDamping, float) = 0.25f;  // s
  // The speed at which the blurred picture is fully opaque; at half of it the alpha is 0.5.
  FIELD(blurredBgVelocity, float) = 10;
  // For the button, which has no flick to measure; being positive, it spins clockwise.
  FIELD(defaultInitialVelocity, RandomValue) = RandomValue(10, 25);
  FIELD(clickSound, SoundIdentityReference);

  // Raised for drags as well as for spins.
  Event<int> OnSlotChanged;

  int TargetSlot() const { return sale.TargetSlot(); }
  int Slot() const { return slot; }  // under the pointer
  float Rotation() const;
  void SetRotation(float degrees);

  void Refresh();
  bool SetUp(const WheelspinSale::Prizes& items);
  void OnPurchaseWithGems(const tessel::HeldPrice& price) { PurchaseSpin(Token::GE, price); }
  void OnAdWatched(const tessel::HeldPrice& price) { PurchaseSpin(Token::AD, price); }
  void OnFreeSpinClicked();
  void PurchaseSpin(Token purchaseToken, const tessel::HeldPrice& price = {});
  void Spin() { Spin(defaultInitialVelocity.Refresh()); }
  // The sign gives the direction. Without a paid spin, or during a running one, the call does
  // nothing.
  void Spin(float velocity);

  void OnSceneStart() override;
  void OnSceneDestroy() override;
  void OnPointerDown(const PointerData* data) override;
  void OnPointerUp(const PointerData* data) override;
  void OnDrag(const PointerData* data) override;
  void OnEachFrame() override;

 private:
  void OnShow();
  void OnHide();
  void OnTargetSlotChanged();
  bool HasPrize(int index) const;
  Routine Spin(WheelMotion::Course course);
  float PointerAngle() const;
  void FollowPointer(float rotation);
  void MeasureSpeed(float rotation);
  void SetSlot(int value);
  void BendPointer(float rotation);

  Ref<ThumbnailVisualizer> thumbnail;
  CoroutineX currentSpin{this};  // it ends with the screen; the paid spin waits then
  int slot = -1;
  bool isPointedDown = false;
  Vector2 pointerPosition;
  // The ease after the finger: time since its start in seconds, then its start, the finger's
  // offset and its goal in degrees.
  float currentDragDamping = 0, dragStartRotation = 0, zRotationOffset = 0, targetRotation = 0;
  float zRotationDelta = 0, prevRotation = 0, velocity01 = 0;
  float splitterDirection = 1, splitterRotation01 = 0;
};

}  // namespace game
