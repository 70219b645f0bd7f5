/*
 * Works out the pushes and turns that hold a simulated hero upright and make him sway, breathe and
 * jump. Begin and Jump merely note a time, and the motion is derived from the clock since then, so
 * no state has to be advanced from step to step.
 */
#include "menu/heroes/showcase/ShowcasePose.h"

#include "match/hero/HumanoidBodyParts.h"

namespace game {
namespace {

constexpr double kBreath = 3, kSway = 5.3, kCrouch = 0.14, kFlight = 0.42;  // s
constexpr float kJumpHeight = 0.16f;                                        // m
constexpr float kLean = 10, kTwist = 7;                                     // degrees, as his weight shifts

// Where the arms of his portrait point, as seen by himself.
struct Guard {
  Side side;
  Vector3 shoulder, arm;
};
constexpr Guard kGuards[] = {{Side::Left, {-0.41f, -0.67f, 0.62f}, {0.55f, 0.47f, 0.69f}},
                             {Side::Right, {0.68f, -0.69f, 0.25f}, {-0.14f, 0.53f, 0.84f}}};

}  // namespace

void ShowcasePose::Jump() { m_Jump = Clock::Now(); }

float ShowcasePose::FeetHeight() const {
  // A parabola that starts after the crouch. At 0.35 s the share is (0.35 - 0.14) / 0.42 = 0.5,
  // the top, at 0.16 m; from 0.56 s on he is down again.
  double share = (Clock::Now() - m_Jump - kCrouch) / kFlight;
  return share <= 0 || share >= 1 ? 0 : kJumpHeight * float(4 * share * (1 - share));
}

float ShowcasePose::Wave(double seconds) const {
  return float(std::sin((Clock::Now() - m_Begin) * 2 * std::numbers::pi / seconds));
}

void ShowcasePose::Stand(HumanoidBodyParts& body, Vector3 ahead, Vector3 look, float force) const {
  const Vector3 up = Vector3::Up();
  // The factors add up to 1, so the weight stays within -1 and 1 and the lean within 10 degrees.
  float weight = 0.6f * Wave(kSway) + 0.4f * Wave(kSway * 0.7);  // on one foot or the other, never in a fixed beat
  // During the crouch nothing lifts him and he sinks. Otherwise the lift breathes between 7.36 and
  // 8.64.
  float lift = Clock::Now() - m_Jump < kCrouch ? 0 : 8 * (1 + 0.08f * Wave(kBreath));
  body.Breast.Push(AngleAxis(kLean * weight, ahead) * up * (lift * force));
  // Twists the trunk alone; the head keeps to the look.
  ahead = AngleAxis(kTwist * weight, up) * ahead;
  body.Head.ATV1(body.Head.Forward(), look, 5 * force);
  body.Head.ATV1(body.Head.Up(), up, 5 * force);
  for (BodyPart* part : {&body.Breast, &body.Middle}) {
    part->ATV1(part->Forward(), ahead, 8 * force);
    part->ATV1(part->Up(), up, 8 * force);
  }
  body.Pelvis.ATV1(body.Pelvis.Up(), up, 6 * force);
}

void ShowcasePose::RaiseFists(HumanoidBodyParts& body, Vector3 ahead, float force) const {
  Quaternion facing = Look(ahead);
  Vector3 bob(0, 0.13f * Wave(kBreath), 0);
  for (const Guard& guard : kGuards) {
    auto [shoulder, arm, _] = body.ArmOf(guard.side);
    // The guard is given in his own frame, so it has to be turned to where he faces.
    shoulder.ATV1(shoulder.Up(), facing * guard.shoulder, 5 * force);
    arm.ATV1(arm.Up(), facing * (guard.arm + bob), 5 * force);
  }
}

}  // namespace game
