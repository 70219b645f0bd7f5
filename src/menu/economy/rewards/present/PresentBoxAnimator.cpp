/*
 * Plays the present from its fall to its burst. DropCoroutine resets the box, lets it fall, waits
 * in BuildUpCoroutine until taps have pressed it down far enough, and has ReleaseCoroutine throw
 * the lid up and swap the box for debris. The routines set squash, target height and lid offset,
 * which ShowShape turns into blend shapes and a lid position. Init must come first, since it finds
 * the scene and makes the debris tweens.
 */
#include "menu/economy/rewards/present/PresentBoxAnimator.h"

#include "engine/world/Clock.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "ui/widgets/UIVibration.h"

namespace game {

REGISTER(PresentBoxAnimator);

namespace {

constexpr double kUntilHint = 6, kBetweenTaps = 0.35;  // s
constexpr float kReleaseStep = 0.25f;                  // s
constexpr float kCoverFlight = 15;                     // m
constexpr float kDebrisSpin = 2160;                    // degrees at most

}  // namespace

void PresentBoxAnimator::Init() {
  scene = GetInParents<PresentBoxScene>();
  for (const Ref<Transform>& piece : boxDebris) {
    Vector3 at = piece->LocalPosition();
    Quaternion axis = Euler(Vector3(0, 0, RandomGenerator::Range(0.0f, 360.0f)));
    // The square root spreads the spins evenly over a disc instead of crowding them at its centre:
    // a draw of 0.25 gives half of kDebrisSpin, 1080 degrees.
    Vector3 spin = axis * Vector3(kDebrisSpin * std::sqrt(RandomGenerator::Range(0.0f, 1.0f)), 0, 0);
    debrisMove.push_back(Tweens::LocalMove(piece, Vector3(at.x * 8, 4, at.z * 8), debriBreakDuration));
    debrisRotate.push_back(Tweens::LocalRotate(piece, spin, debriBreakDuration, RotateMode::Full));
  }
}

void PresentBoxAnimator::ShowShape() {
  Shape(*box);
  Shape(*boxCover);
  // At a squash of -0.5 the lid sits halfway between coverNormalPos and coverSquashPos.
  Vector3 seat =
      Lerp(coverNormalPos, SquashStretch() < 0 ? coverSquashPos : coverStretchPos, std::abs(SquashStretch()));
  boxCover->GetTransform()->SetLocalPosition(coverPosOffset + seat);
}

void PresentBoxAnimator::OnEachFrame() {
  JellyBox::OnEachFrame();
  Vector3 position = boxCover->GetTransform()->Position();
  float rise = position.y - std::exchange(prevCoverPosition, position).y;
  // The rise is scaled to a 60th of a second, so 0.2 m in a frame of 1/30 s counts as 0.1. A frame
  // without duration is skipped, as it would divide by zero.
  if (Clock::Delta() > 0)
    SetBoxCoverVelocity(Lerp(boxCoverVelocity, rise * kFrame / Clock::Delta(), Clock::Share(0.5f)));
}

void PresentBoxAnimator::SetBoxCoverVelocity(float value) {
  if (std::abs(value - boxCoverVelocity) <= 0.001f) return;
  boxCoverVelocity = value;
  float bow = std::clamp(value * bowVelocityMultiplier, -1.0f, 1.0f);
  boxCover->SetBlendShapeWeight(2, 100 * std::max(-bow, 0.0f));
  boxCover->SetBlendShapeWeight(3, 100 * std::max(bow, 0.0f));
}

void PresentBoxAnimator::ResetValues() {
  JellyBox::ResetValues();
  coverPosOffset = {};
  // The base skips ShowShape if the squash is already near 0, so the lid is seated here. Its
  // position is stored only afterwards, or the jump back would count as speed.
  ShowShape();
  prevCoverPosition = boxCover->GetTransform()->Position();
  ShowParts(true, false);
}

void PresentBoxAnimator::ShowParts(bool isWhole, bool areDebrisShown) {
  box->SetEnabled(isWhole);
  boxCover->SetEnabled(isWhole);
  for (const Ref<Transform>& piece : boxDebris) piece->GetObject()->SetActive(areDebrisShown);
}

Routine PresentBoxAnimator::DropCoroutine() {
  ResetValues();
  co_await Fall(&presentDropSwish, &presentDropBounce);
  co_await BuildUpCoroutine();
  co_await ReleaseCoroutine();
}

Routine PresentBoxAnimator::BuildUpCoroutine() {
  double start = Clock::Now(), lastTap = start;
  squashSfx->Play();
  // Trauma adds up tap by tap and falls to 0 after a pause longer than kBetweenTaps, which lets
  // the box spring back. With the default 0.2 and a constant curve of 1, five taps make about 1
  // and the sixth passes it.
  for (float trauma = 0;;) {
    const bool needsHelp = Clock::Now() - start > kUntilHint;  // from then on slow taps count, too
    if (needsHelp) scene->Canvas->ShowTapHint(true, true);
    if (Studio::WasTapped()) {
      trauma += traumaMultiplierOverTesnion.Evaluate(-targetHeight) * addTraumaPerTap;
      lastTap = Clock::Now();
      scene->Camera->CameraShake->Restart();
      UIVibration::Vibrate(HapticPreset::LightImpact);
      presentClick.PlayWithMultipledVolume(1, 1 + 0.4f * Clamp01(trauma));
    }
    if (!needsHelp && Clock::Now() - lastTap > kBetweenTaps) trauma = 0;
    Creak();
    if (trauma > 1) break;
    targetHeight = -trauma;
    co_await NextFrame();
  }
  scene->Canvas->ShowTapHint(false);
  targetHeight = 0;
}

Routine PresentBoxAnimator::ReleaseCoroutine() {
  presentCoverFlyOff.Play();
  co_await Squeeze(kReleaseStep, -1, 1);
  co_await NextFrame();
  UIVibration::Vibrate(HapticPreset::Success);
  scene->OnBoxCoverOpened();
  // The lid's offset changes even where the squash barely does, so the lambda calls ShowShape
  // itself. Halfway through, the lid is 7.5 m up.
  co_await Squeeze(kReleaseStep, 1, -1, [this](float t) {
    coverPosOffset = Vector3(0, kCoverFlight * t, 0);
    ShowShape();
    scene->Light->SetLightValue(Evaluate(Ease::InCirc, t));
  });
  Silence();
  presentExplosion.Play();
  // Leaves the fully squashed box one frame before the debris replaces it.
  co_await NextFrame();
  Vanish();
  ShowParts(false, true);
  for (const Tween& move : debrisMove) move.Restart();
  for (const Tween& turn : debrisRotate) turn.Restart();
  co_await Seconds(debriBreakDuration);
  ShowParts(false, false);
}

}  // namespace game
