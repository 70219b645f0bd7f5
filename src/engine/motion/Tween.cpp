/*
 * Builds tweens that move, scale, turn, swing or chain things over time, and gives out handles to
 * steer them. The makers in Tweens wrap a property in a TweenBody or one of its kinds here and
 * hand that to TweenList::Current; the Tween they return finds it again for each call. Settings
 * such as the end and the duration go into the body's next, while Blend works from m_Now, so a run
 * keeps its own values. A sequence owns its children and drives them itself, and orders to a
 * child's own handle do nothing.
 */
#include "engine/motion/Tween.h"

#include "engine/base/Json.h"
#include "engine/motion/TweenBody.h"
#include "engine/world/Object.h"
#include "engine/world/Random.h"

namespace engine {

REGISTER(TweenValue);

void TweenValue::ReadJson(const Value& value, JsonReader& reader) {
  const Value::Array* array = value.AsArray();
  if (value.IsNumber()) {
    *this = float(value.ToNumber());
  } else if (value.AsText()) {
    Color color;
    reader.ReadValue(TypeOf<Color>(), &color, value);
    *this = color;
  } else if (array && array->Count() <= 4) {
    // Parts that the array leaves out keep these values: [1, 2] becomes 1, 2, 0, 1.
    parts = {0, 0, 0, 1};  // a colour without alpha is opaque
    for (int i = 0; i < array->Count(); ++i) reader.ReadValue(TypeOf<float>(), &parts[i], (*array)[i]);
  } else {
    reader.Fail("a number, a vector or a colour", value);
  }
}

namespace {

// Whole microseconds add up without rounding errors, which the sums and remainders of a sequence
// rely on. Negative seconds become 0; 1.5 becomes 1500000.
int64_t Micros(float seconds) { return std::max<int64_t>(0, std::llround(double(seconds) * 1e6)); }
// Any negative count comes out as -1 second, whatever its size.
float InSeconds(int64_t micros) { return micros < 0 ? -1 : float(double(micros) * 1e-6); }

// ---- Kinds

// Its ends are angles, its property is a rotation.
class RotateTween final : public TweenBody {
 public:
  RotateTween(Transform* target, std::unique_ptr<TweenProperty> property, RotateMode mode)
      : TweenBody(target, std::move(property)), m_Mode(mode) {}

 private:
  // The property holds a quaternion, but Blend expects the start as angles, like the end.
  TweenValue ReadStart() override { return EulerAngles(TweenBody::ReadStart().To<Quaternion>()); }
  TweenValue Blend(float way) override {
    const Vector3 from = m_Now.from->To<Vector3>(), to = m_Now.to.To<Vector3>();
    switch (m_Mode) {
      // Full blends the angles themselves, so 0 to 360 is a whole turn. The two Add modes take the
      // end as a turn on top of the start: multiplied from the left it goes about the outer axes,
      // from the right about the target's own. The default blends between the two orientations.
      case RotateMode::Full:
        return Euler(LerpUnclamped(from, to, way));
      case RotateMode::AddInWorld:
        return Euler(to * way) * Euler(from);
      case RotateMode::AddLocally:
        return Euler(from) * Euler(to * way);
      default:
        return SlerpUnclamped(Euler(from), Euler(to), way);
    }
  }

  RotateMode m_Mode;
};

class PathTween final : public TweenBody {
 public:
  PathTween(Transform* target, std::unique_ptr<TweenProperty> property, const List<Vector3>& points, PathType type)
      : TweenBody(target, std::move(property)), m_Type(type) {
    // The first place is kept free for the start, which Blend fills in once it is known.
    m_Points.assign(1, Vector3());
    m_Points.insert(m_Points.end(), points.begin(), points.end());
  }

 private:
  static constexpr int kSamples = 20;  // a segment

  struct Sample {
    Vector3 place;
    float distance;  // from the start
  };

  TweenValue Blend(float way) override {
    // Measuring is costly, so it is done again only when the path starts from another place.
    if (Vector3 from = m_Now.from->To<Vector3>(); m_Samples.empty() || m_Points[0] != from) {
      m_Points[0] = from;
      Measure();
    }
    // Without one whole segment there is no way to go, and the target stays at its start.
    if (m_Samples.size() < 2) return m_Points[0];
    // The way is shared out by length, not by segment, for an even speed. With segments of 1 and 3
    // units, half the way is 2 units: a third into the second segment.
    const float distance = way * m_Samples.back().distance;
    // The search leaves out the first and the last sample, so next always has one before it. A way
    // below 0 or above 1 then carries on along the first or last pair.
    auto next = std::upper_bound(m_Samples.begin() + 1, m_Samples.end() - 1, distance,
                                 [](float distance, const Sample& sample) { return distance < sample.distance; });
    const Sample &a = next[-1], &b = *next;
    // Samples at the same distance, as when points coincide, would divide by zero below.
    if (a.distance == b.distance) return b.place;
    return LerpUnclamped(a.place, b.place, (distance - a.distance) / (b.distance - a.distance));
  }

  void Measure() {
    m_Samples.assign(1, {m_Points[0], 0});
    // A Bezier segment takes two control points and an end, which is also the start of the next
    // one. With six points given, segments begin at 0 and 3; points that don't fill a segment are
    // left out.
    const int step = m_Type == PathType::CubicBezier ? 3 : 1;
    for (int i = 0; i + step < int(m_Points.size()); i += step)
      for (int k = 1; k <= kSamples; ++k) {
        Vector3 place = PlaceOn(i, float(k) / kSamples);
        m_Samples.push_back({place, m_Samples.back().distance + Distance(m_Samples.back().place, place)});
      }
  }

  Vector3 PlaceOn(int i, float t) const {
    const Vector3* p = &m_Points[size_t(i)];
    const float u = 1 - t;
    if (m_Type == PathType::Linear) return LerpUnclamped(p[0], p[1], t);
    if (m_Type == PathType::CubicBezier)
      return p[0] * (u * u * u) + p[1] * (3 * u * u * t) + p[2] * (3 * u * t * t) + p[3] * (t * t * t);
    // Beyond its ends the path goes straight on.
    const Vector3 before = i > 0 ? p[-1] : 2 * p[0] - p[1];
    const Vector3 after = i + 2 < int(m_Points.size()) ? p[2] : 2 * p[1] - p[0];
    // This is a Catmull-Rom curve: it gives p[0] at t = 0 and p[1] at t = 1, so the path passes
    // through all its points, and the neighbours only bend it.
    return 0.5f * (2 * p[0] + (p[1] - before) * t + (2 * before - 5 * p[0] + 4 * p[1] - after) * (t * t) +
                   (3 * p[0] - before - 3 * p[1] + after) * (t * t * t));
  }

  PathType m_Type;
  std::vector<Vector3> m_Points;  // the start first
  std::vector<Sample> m_Samples;
};

// There and back around a base, in equal legs. The base is what is found at each start from rest.
class SwingTween final : public TweenBody {
 public:
  SwingTween(Transform* target, std::unique_ptr<TweenProperty> property, bool isRotation, int vibrato,
             Tweens::Turn turn)
      : TweenBody(target, std::move(property)),
        m_IsRotation(isRotation),
        m_Vibrato(vibrato),
        m_EndOf(std::move(turn)) {}

 private:
  void Prepare() override {
    // A start set through From doesn't count here. The base in m_Now is put back after the call
    // below, whatever that call makes of it.
    next.from.reset();
    std::optional<TweenValue> base = m_Now.from;
    TweenBody::Prepare();
    m_Now.from = base;

    // It takes at least two legs to go out and come back. A vibrato of 10 over 0.5 seconds makes 5
    // legs: four ends with 1, 0.75, 0.5 and 0.25 left, then the base.
    const int legs = std::max(2, int(float(m_Vibrato) * InSeconds(m_Now.duration)));
    m_Points.assign(1, Vector3());
    for (int i = 0; i + 1 < legs; ++i) m_Points.push_back(m_EndOf(i, 1 - float(i) / float(legs - 1)));
    m_Points.push_back(Vector3());
  }
  void ShowStart() override {
    // Off its base, the target still needs the old one to get back to. At rest the old one is
    // dropped first, since the target may have been moved since. Afterwards it is dropped in both
    // cases, so that the next swing finds its own.
    if (!m_IsAway) m_Now.from.reset();
    TweenBody::ShowStart();
    m_Now.from.reset();
  }
  TweenValue Blend(float) override {
    // The eased way is ignored, because the ease applies to each leg by itself. With 5 legs, half
    // the time gives 2.5: the middle of the third leg. The limit on the next line keeps the very
    // end in the last leg.
    const float at = float(Part()) * float(m_Points.size() - 1);
    const size_t leg = std::min(size_t(at), m_Points.size() - 2);
    const Vector3 offset = LerpUnclamped(m_Points[leg], m_Points[leg + 1], Eased(at - float(leg)));
    m_IsAway = offset != Vector3();
    if (m_IsRotation) return m_Now.from->To<Quaternion>() * Euler(offset);
    return m_Now.from->To<Vector3>() + offset;
  }

  bool m_IsRotation;
  int m_Vibrato;
  Tweens::Turn m_EndOf;
  std::vector<Vector3> m_Points;  // offsets at the ends of the legs
  bool m_IsAway = false;          // from its base
};

class SequenceTween final : public TweenBody {
 public:
  explicit SequenceTween(Tracked* owner) : TweenBody(owner) {}

  void Append(std::unique_ptr<TweenBody> body) override {
    // From here on the sequence alone moves the child. The flag makes Tween::Tell pass over it and
    // keeps it out of a second sequence.
    body->Pause();
    body->GoToStart();
    body->isInSequence = true;
    m_Children.push_back(std::move(body));
  }
  void Kill() override {
    for (auto& child : m_Children) child->Kill();
    TweenBody::Kill();
  }

 private:
  void Prepare() override {
    // Children appended during a run wait for the next Prepare, because the walks below stop at
    // this count.
    m_Count = m_Children.size();
    // The length is the sum of the children's and replaces any duration set by hand. It has to
    // stand in next before TweenBody::Prepare is called.
    next.duration = 0;
    for (auto& child : m_Children) {
      child->Prepare();
      next.duration += child->Length();
    }
    TweenBody::Prepare();
  }
  void ShowStart() override {
    GoToStart();
    // The loop goes back to 0 before the rewind, so that children show their start without the
    // shift of a later loop.
    GoToLoop(0);
    RewindChildren();
  }
  bool IsEmpty() const override { return m_Count == 0; }

  void Show() override {
    // If m_Turn changes while children run, this run is over. Show and Seek then leave at once, so
    // as not to overwrite the state of the new one.
    const int turn = m_Turn;
    const bool isYoyo = loopType == LoopType::Yoyo;
    // Loops are crossed one by one, so that children play to the end of each, even when one step
    // skips several.
    while (m_Shown != ShownLoop()) {
      const bool isUp = m_Shown < ShownLoop();
      // An odd yoyo loop runs backwards, so going up it ends at 0 and going down at the full
      // duration. For other loops it is the other way round.
      Seek(isUp == (isYoyo && m_Shown % 2) ? 0 : m_Now.duration);
      if (m_Turn != turn) return;
      GoToLoop(m_Shown + (isUp ? 1 : -1));
      // The next yoyo loop begins where this one ended. Others have to jump: to the start when
      // going up, to the end when going down.
      if (isYoyo) continue;
      if (isUp)
        RewindChildren();
      else
        Seek(m_Now.duration);
    }
    // An even sequence takes its part as a double, since a float can't tell single microseconds
    // apart beyond about 16.8 seconds. Other eases are clamped, because children can't be led past
    // the ends: an overshoot just waits there.
    const bool isEven = !curve && (ease == Ease::Unset || ease == Ease::Linear);
    const double way = isEven ? Part() : double(Clamp01(Eased(float(Part()))));
    Seek(std::llround(way * double(m_Now.duration)));
  }

  void GoToLoop(int loop) {
    m_Shown = loop;
    if (loopType == LoopType::Incremental)
      for (auto& child : m_Children) child->shift = loop;
  }
  void RewindChildren() {
    // Last to first: where several children change the same property, the start of the earliest is
    // written last and remains.
    for (size_t i = m_Count; i-- > 0;) m_Children[i]->ShowStart();
    m_At = 0;
    m_Time = 0;
  }
  void Seek(int64_t to) {
    const int turn = m_Turn;
    // Each child uses up what it can of the time and returns the rest; below 0 means that it is
    // still under way. With children of 1 and 2 seconds, a step from 0 to 1500000 finishes the
    // first and gives the second 500000.
    int64_t time = to - std::exchange(m_Time, to);
    if (time >= 0) {
      for (; m_At < m_Count; ++m_At) {
        time = m_Children[m_At]->Forward(time, m_IsSilent);
        if (time < 0 || m_Turn != turn) return;
      }
    } else {
      for (time = -time;; --m_At) {
        // After a finished loop m_At is one past the last child, so there is nothing to take back
        // until it has stepped down.
        if (m_At < m_Count) time = m_Children[m_At]->Back(time);
        if (time < 0 || m_Turn != turn || m_At == 0) return;
      }
    }
  }

  std::vector<std::unique_ptr<TweenBody>> m_Children;
  size_t m_Count = 0;  // of those that were in at the start
  size_t m_At = 0;     // whose turn it is
  int64_t m_Time = 0;  // within the loop, as the children stand
  int m_Shown = 0;     // the loop in which they stand
};

}  // namespace

// ---- Building

Tween Tweens::Keep(std::unique_ptr<TweenBody> body, const TweenValue& to, float duration) {
  body->next.to = to;
  body->next.duration = Micros(duration);
  Tween tween;
  tween.m_Body = TweenList::Current->Keep(std::move(body));
  return tween;
}

Tween Tweens::Make(Tracked* owner, std::unique_ptr<TweenProperty> property, const TweenValue& to, float duration) {
  return Keep(std::make_unique<TweenBody>(owner, std::move(property)), to, duration);
}

Tween Tweens::Move(const Ref<Transform>& target, Vector3 to, float duration) {
  return Value(target.Get(), &Transform::Position, &Transform::SetPosition, to, duration);
}

Tween Tweens::LocalMove(const Ref<Transform>& target, Vector3 to, float duration) {
  return Value(target.Get(), &Transform::LocalPosition, &Transform::SetLocalPosition, to, duration);
}

Tween Tweens::Scale(const Ref<Transform>& target, Vector3 to, float duration) {
  return Value(target.Get(), &Transform::LocalScale, &Transform::SetLocalScale, to, duration);
}

Tween Tweens::Rotate(const Ref<Transform>& target, Vector3 degrees, float duration, RotateMode mode) {
  // An absent target gives an empty handle, on which every later call does nothing.
  if (!target) return {};
  auto rotation = Property(target.Get(), &Transform::Rotation, &Transform::SetRotation);
  return Keep(std::make_unique<RotateTween>(target.Get(), std::move(rotation), mode), degrees, duration);
}

Tween Tweens::LocalRotate(const Ref<Transform>& target, Vector3 degrees, float duration, RotateMode mode) {
  if (!target) return {};
  auto rotation = Property(target.Get(), &Transform::LocalRotation, &Transform::SetLocalRotation);
  return Keep(std::make_unique<RotateTween>(target.Get(), std::move(rotation), mode), degrees, duration);
}

Tween Tweens::Path(const Ref<Transform>& target, const List<Vector3>& points, float duration, PathType type) {
  if (!target) return {};
  auto position = Property(target.Get(), &Transform::Position, &Transform::SetPosition);
  // The end stays empty, as the path's Blend reads only its points.
  return Keep(std::make_unique<PathTween>(target.Get(), std::move(position), points, type), {}, duration);
}

Tween Tweens::Swing(Transform* target, PosePart part, float duration, int vibrato, Turn turn) {
  if (!target) return {};
  std::unique_ptr<TweenProperty> property;
  if (part == PosePart::Position) property = Property(target, &Transform::LocalPosition, &Transform::SetLocalPosition);
  if (part == PosePart::Rotation) property = Property(target, &Transform::LocalRotation, &Transform::SetLocalRotation);
  if (part == PosePart::Scale) property = Property(target, &Transform::LocalScale, &Transform::SetLocalScale);
  return Keep(std::make_unique<SwingTween>(target, std::move(property), part == PosePart::Rotation, vibrato, turn), {},
              duration);
}

Tween Tweens::Punch(const Ref<Transform>& target, PosePart part, Vector3 punch, float duration, int vibrato,
                    float elasticity) {
  // Even ends go along the punch, odd ones against it. With 5 legs and an elasticity of 0.5 the
  // factors are 1, -0.375, 0.5 and -0.125.
  return Swing(target.Get(), part, duration, vibrato,
               [=](int i, float left) { return punch * (i % 2 ? -elasticity * left : left); });
}

// Each point lies opposite the last one, more or less.
Tween Tweens::Shake(const Ref<Transform>& target, PosePart part, Vector3 strength, float duration, int vibrato,
                    float randomness, bool fadeOut) {
  // Axes without strength are masked out before normalizing, so the direction has its full length
  // in the remaining ones.
  const Vector3 axes = Vector3::Each([](float s) { return s != 0 ? 1.0f : 0.0f; }, strength);
  return Swing(target.Get(), part, duration, vibrato, [=, last = Vector3()](int i, float left) mutable {
    // The function keeps last from one run to the next, so the first end of each run ignores it
    // and picks any direction.
    Vector3 next = i == 0 ? Random::OnSphere() : AngleAxis(Random::Float(0, randomness), Random::OnSphere()) * -last;
    last = Normalized(next * axes);
    return last * strength * (fadeOut ? left : 1);
  });
}

Tween Tweens::Sequence(Tracked* owner) { return Keep(std::make_unique<SequenceTween>(owner), {}, 0); }

void Tweens::KillUnder(const Ref<Transform>& root) {
  if (!root) return;
  TweenList::Current->KillIf([&](const TweenBody& body) {
    // The owner may be a component or an object. Tweens with another owner, or none, are left
    // alone.
    auto component = dynamic_cast<Component*>(body.Owner());
    auto object = component ? component->GetObject() : dynamic_cast<Object*>(body.Owner());
    return object && object->GetTransform()->IsBelow(root.Get());
  });
}

// ---- The handle

TweenBody* Tween::Find() const {
  TweenBody* body = m_Body.Get();
  // A body whose owner is gone counts as absent, even while it still exists.
  return body && !body->IsOwnerGone() ? body : nullptr;
}

// Unlike Tell, this reaches children of a sequence too, so they can still be set up after they
// were appended.
template <class Change>
Tween Tween::With(Change change) const {
  if (TweenBody* body = Find()) change(*body);
  return *this;
}

// What is in a sequence obeys only that.
template <class Order>
void Tween::Tell(Order order) const {
  if (TweenBody* body = Find(); body && !body->isInSequence) order(*body);
}

Tween Tween::From(const TweenValue& value) const {
  return With([&](TweenBody& body) { body.next.from = value; });
}
Tween Tween::SetTo(const TweenValue& value) const {
  return With([&](TweenBody& body) { body.next.to = value; });
}
Tween Tween::SetDuration(float seconds) const {
  return With([&](TweenBody& body) { body.next.duration = Micros(seconds); });
}
Tween Tween::Delay(float seconds) const {
  return With([&](TweenBody& body) { body.next.delay = Micros(seconds); });
}
Tween Tween::Loops(int count, LoopType type) const {
  return With([&](TweenBody& body) {
    // Any negative count becomes -1, and 0 is raised to 1.
    body.next.loops = count < 0 ? -1 : std::max(count, 1);
    body.loopType = type;
  });
}
Tween Tween::Ease(engine::Ease ease) const {
  return With([&](TweenBody& body) {
    body.ease = ease;
    // A curve left from before would take precedence over the ease.
    body.curve.reset();
  });
}
Tween Tween::Ease(Curve curve) const {
  return With([&](TweenBody& body) { body.curve = std::move(curve); });
}

// Callbacks add up rather than replace each other. A moment other than Update or Loop is taken as
// done.
Tween Tween::Listen(Moment moment, const Callback<>& callback) const {
  return With([&](TweenBody& body) {
    (moment == Moment::Update ? body.onUpdate : moment == Moment::Loop ? body.onLoop : body.onDone).Add(callback);
  });
}

Tween Tween::Append(const Tween& next) const {
  return With([&](TweenBody& body) {
    TweenBody* child = next.Find();
    // A sequence can't hold itself, nor a child that is already in one. TakeOut moves the body
    // from the list to the sequence, so it has one owner and isn't driven twice.
    if (child && child != &body && !child->isInSequence) body.Append(TweenList::Current->TakeOut(*child));
  });
}
Tween Tween::Interval(float seconds) const {
  return With([&](TweenBody& body) {
    // A pause is a body without owner or property: it only takes up time.
    auto pause = std::make_unique<TweenBody>(nullptr);
    pause->next.duration = Micros(seconds);
    body.Append(std::move(pause));
  });
}

void Tween::Restart() const {
  Tell([](TweenBody& body) { body.Restart(); });
}
Tween Tween::PlayOnce() const {
  Tell([](TweenBody& body) {
    body.isOnce = true;
    body.Restart();
  });
  return *this;
}
void Tween::Play() const {
  Tell([](TweenBody& body) { body.Play(); });
}
void Tween::PlayForward() const {
  Tell([](TweenBody& body) {
    // The direction is set first, so that Play already goes forward.
    body.isBack = false;
    body.Play();
  });
}
void Tween::PlayBackwards() const {
  Tell([](TweenBody& body) { body.PlayBackwards(); });
}
void Tween::Pause() const {
  Tell([](TweenBody& body) { body.Pause(); });
}
void Tween::TogglePause() const {
  Tell([](TweenBody& body) { body.IsPlaying() ? body.Pause() : body.Play(); });
}
void Tween::Rewind() const {
  Tell([](TweenBody& body) { body.Rewind(); });
}
void Tween::Complete() const {
  Tell([](TweenBody& body) { body.Complete(); });
}
void Tween::Kill() const {
  Tell([](TweenBody& body) { body.Kill(); });
}

bool Tween::IsPlaying() const {
  TweenBody* body = Find();
  return body && body->IsPlaying();
}
bool Tween::IsDone() const {
  TweenBody* body = Find();
  // A tween that is gone is not done either: whoever waits for the end must not rely on this
  // alone.
  return body && body->IsDone();
}
float Tween::Elapsed() const {
  TweenBody* body = Find();
  return body ? InSeconds(body->Elapsed()) : 0;
}
float Tween::Duration() const {
  TweenBody* body = Find();
  // This is 0 when the tween is gone, and -1 when the body's count is negative.
  return body ? InSeconds(body->Duration()) : 0;
}

}  // namespace engine
