#pragma once

#include "engine/base/Plane.h"
#include "foundation/core/ModuleBase.h"
#include "foundation/time/CoroutineX.h"
#include "menu/economy/wheel/Spring.h"
#include "menu/economy/wheel/WheelMotion.h"

namespace engine {
class RigidBody;
class SprungHingeJoint;
struct Contact;
struct PointerEvent;
}  // namespace engine

namespace game {

class Wheelspin3DScene;

// The body of the 3D wheel, which a finger turns and flicks. Its speeds are degrees in a physics step.
class Wheelspin3DWheel : public MonoModuleBase<Wheelspin3DScene> {
  DESCRIBED(Wheelspin3DWheel, Component)

 public:
  FIELD(rigid, Ref<RigidBody>);
  FIELD(motion, WheelMotion);
  FIELD(rotationSpring, SpringQuaternion) = SpringQuaternion(360, 12);
  FIELD(fxVelocityRange, MinMaxFloat) = MinMaxFloat{1, 360};  // degrees a second
  FIELD(minDelayBetweenSFX, float) = 0.08f;
  FIELD(pointerCollisionSFX, SoundIdentityReference);
  FIELD(clickSfx, SoundIdentityReference);
  FIELD(pointerArrow, Ref<Transform>);      // what is seen of the pointer, whose body fast spikes knock off its hinge
  FIELD(enableOnReady, List<Ref<Object>>);  // until it is flicked
  FIELD(enableOnPaid, List<Ref<Object>>);   // until its prize is handed over

  int Slot() const { return slot; }  // at the pointer
  float RotY() const;
  void SetRotY(float degrees);  // in the next step
  void SetReadyToSpin(bool ready);
  void Spin(float velocity);

  void OnEachFrame() override;
  void OnPhysicsStep() override;
  void OnDisabled() override;

 protected:
  void OnInitialize() override;

 private:
  // How far the finger has come around the wheel, in degrees, and the ends of its way.
  struct Pull {
    float angle = 0, least = 0, most = 0;
    void Add(float degrees);
    float Last() const;  // from whichever end it has left farther behind
  };

  void OnPointer(const PointerEvent& event);
  bool UpdatePointerPosition(Vector2 position);
  Quaternion TowardsFinger() const;
  void DragBegin(Vector2 position);
  void Drag(Vector2 position);
  void DragEnd();
  float LastTurn() const;
  void OnSlotIsChanged();
  void OnPointerCollision(const Contact& contact);
  Routine Spin(WheelMotion::Course course);
  void SetBlinking(bool isBlinking);
  Routine ReadyToSpin();

  Ref<SprungHingeJoint> pointer;
  Ref<ParticleSystem> pointerParticleFx;
  Quaternion initialPointerRotation;
  CoroutineX currentSpin, readyToSpin;  // they go on while the scene is hidden
  int slot = -1;
  float prevRotY = 0, fxVelocity01 = 0;
  double nextClickSfx = 0, nextSlotChangeSfx = 0;
  bool isDragging = false;
  Plane dragPlane;
  Vector3 pointerPosition;  // the finger's, on that plane
  float pointerDistance = 0;
  Quaternion rotationOffset;
  Pull pull;
};

}  // namespace game
