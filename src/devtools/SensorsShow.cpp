#include "devtools/editor/PeculiarLightmapBaker.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/physics/CallbackInvokers.h"
#include "foundation/physics/MultiRayCollider.h"
#include "foundation/physics/SphereCastCollider.h"
#include "match/rules/arena/paths/PathBase.h"

// What the scene Sensors is made of. All is blue while it feels nothing, and red while it does.
namespace game {

namespace {

const Color kCalm{0.25f, 0.6f, 0.96f, 1}, kAlarmed{0.96f, 0.2f, 0.16f, 1};

}  // namespace

// Draws the rays of the sensor beside it, each as far as it got.
class RayShow : public Component {
  DESCRIBED(RayShow, Component)

 public:
  FIELD(lines, List<Ref<LineRenderer>>);  // one for each ray
  FIELD(watched, Ref<Transform>);         // by a sensor that can turn

  void OnEachFrame() override {
    if (watched) Get<RotateableRayCollider>()->SetDirection(watched->Position() - GetTransform()->Position());
    if (Ref<SphereCastCollider> sweep = Get<SphereCastCollider>()) return Draw(sweep->sray, *lines[0]);
    for (int i = 0; i < lines.Count(); ++i) Draw(Get<MultiRayCollider>()->crays[i], *lines[i]);
  }

 private:
  static void Draw(const CRay& ray, LineRenderer& line) {
    const float length = ray.hasHit ? ray.hit.distance : ray.maxDistance;
    line.points = {ray.origin, ray.origin + Normalized(ray.direction) * length};
    line.startColor = line.endColor = ray.hasHit ? kAlarmed : kCalm;
  }
};
REGISTER(RayShow);

// Lights up for a moment whenever an invoker calls it.
class CallbackLamp : public Component,
                     public IOnCollisionEnterCallback,
                     public IOnCollisionStayCallback,
                     public IOnCollisionExitCallback,
                     public IOnTriggerEnterCallback,
                     public IOnTriggerStayCallback,
                     public IOnTriggerExitCallback {
  DESCRIBED(CallbackLamp, Component)

 public:
  FIELD(glow, Ref<Transform>);

  void OnCollisionEnterCallback(const Contact&) override { Flash(); }
  void OnCollisionStayCallback(const Contact&) override { Flash(); }
  void OnCollisionExitCallback(const Contact&) override { Flash(); }
  void OnTriggerEnterCallback(Collider&) override { Flash(); }
  void OnTriggerStayCallback(Collider&) override { Flash(); }
  void OnTriggerExitCallback(Collider&) override { Flash(); }
  void OnEachFrame() override { glow->GetObject()->SetActive(Clock::Now() < m_LitUntil); }

 private:
  void Flash() { m_LitUntil = Clock::Now() + 0.3; }

  double m_LitUntil = 0;
};
REGISTER(CallbackLamp);

// Gives the sensors something to feel.
class SensorsShow : public Component {
  DESCRIBED(SensorsShow, Component)

 public:
  FIELD(track, Ref<PathBase>);
  FIELD(cart, Ref<Transform>);
  FIELD(cartSpeed, float) = 2;
  FIELD(ball, Ref<RigidBody>);
  FIELD(tossSpeed, float) = 10;
  FIELD(baker, Ref<Kesh::EditorTools::PeculiarLightmapBaker>);

  CALLABLE(Toss) void Toss() { ball->SetVelocity({0, tossSpeed, 0}); }
  // What a bake would move out of the light, and back.
  CALLABLE(ToggleBake) void ToggleBake() {
    m_IsBaking = !m_IsBaking;
    for (const auto& move : baker->moveOnBake) m_IsBaking ? move.Apply() : move.Revert();
  }

  void OnEachFrame() override {
    const auto distance = float(std::fmod(Clock::Now() * cartSpeed, track->Length()));
    cart->SetPose(track->GetPositionAtDistance(distance), track->GetRotationAtDistance(distance));
  }

 private:
  bool m_IsBaking = false;
};
REGISTER(SensorsShow);

}  // namespace game
