/*
 * Builds the tween that a component's fields describe and drives it through the component's life.
 * Rebuild looks kind and targetKind up in one table, which TweenKind constructors fill, lets the
 * maker found there create the tween, and then adds delay, ease, loops and start. Creation builds
 * it, the first frame may play it, and its end comes back through OnEnded. A changed duration or
 * ease reaches the tween only with the next Rebuild.
 */
#include "engine/motion/TweenAnimation.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/world/Transform.h"

namespace engine {

REGISTER(TweenAnimation);

namespace {

struct KnownKind {
  const char *kind, *targetKind;
  TweenKind::Make make;
};
// Filled before the program starts, by objects of other source files.
std::vector<KnownKind>& Kinds() {
  // Local, so that it is made at the first call, whichever source file registers first.
  static std::vector<KnownKind> kinds;
  return kinds;
}

template <Tween (*Go)(const Ref<Transform>&, Vector3, float)>
Tween To(TweenAnimation& a) {
  return Go(a.GetTransform(), a.to.To<Vector3>(), a.duration);
}
template <Tween (*Turn)(const Ref<Transform>&, Vector3, float, RotateMode)>
Tween TurnTo(TweenAnimation& a) {
  return Turn(a.GetTransform(), a.to.To<Vector3>(), a.duration, RotateMode::Shortest);
}
template <PosePart part>
Tween Punch(TweenAnimation& a) {
  return Tweens::Punch(a.GetTransform(), part, a.to.To<Vector3>(), a.duration, a.vibrato, a.elasticity);
}
template <PosePart part>
Tween Shake(TweenAnimation& a) {
  return Tweens::Shake(a.GetTransform(), part, a.to.To<Vector3>(), a.duration, a.vibrato);
}

const TweenKind s_Kinds[] = {
    {"move", "", &To<&Tweens::Move>},
    {"local move", "", &To<&Tweens::LocalMove>},
    {"scale", "", &To<&Tweens::Scale>},
    {"rotate", "", &TurnTo<&Tweens::Rotate>},
    {"local rotate", "", &TurnTo<&Tweens::LocalRotate>},
    {"punch position", "", &Punch<PosePart::Position>},
    {"punch rotation", "", &Punch<PosePart::Rotation>},
    {"punch scale", "", &Punch<PosePart::Scale>},
    {"shake position", "", &Shake<PosePart::Position>},
    {"shake rotation", "", &Shake<PosePart::Rotation>},
    {"shake scale", "", &Shake<PosePart::Scale>},
};

}  // namespace

TweenKind::TweenKind(const char* kind, const char* targetKind, Make make) {
  Kinds().push_back({kind, targetKind, make});
}

void TweenAnimation::Rebuild() {
  m_Tween.Kill();
  // The first match wins. Without one m_Tween stays killed, so a later Restart searches, and
  // reports, again.
  for (const KnownKind& known : Kinds())
    if (kind.View() == known.kind && targetKind.View() == known.targetKind) {
      m_Tween = known.make(*this).Delay(delay).Ease(ease).Loops(loops, loopType).OnDone(this, &TweenAnimation::OnEnded);
      if (from) m_Tween.From(*from);
      return;
    }
  Log::Error("\"" + Name() + "\" can't be animated: there is no kind \"" + kind + "\" for \"" + targetKind + "\".");
}

void TweenAnimation::Restart() {
  if (!HasTween()) Rebuild();
  m_Tween.Restart();
}

void TweenAnimation::OnCreate() {
  if (!HasTween()) Rebuild();
}

void TweenAnimation::OnFirstFrame() {
  if (autoPlay) Play();
}

void TweenAnimation::OnEnded() {
  // Killed first: a listener of OnDone may call Restart and get a new tween, which a later Kill
  // would end.
  if (autoKill) Kill();
  OnDone.RaiseGuarded();
}

}  // namespace engine
