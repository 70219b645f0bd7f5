#pragma once

#include "engine/base/Described.h"
#include "engine/base/Event.h"
#include "engine/base/Maths.h"
#include "engine/motion/Ease.h"

namespace engine {

class Transform;
class TweenBody;

enum class LoopType { Restart, Yoyo, Incremental };
ENUM_NAMES(LoopType, Restart, Yoyo, Incremental)

enum class RotateMode { Shortest, Full, AddInWorld, AddLocally };  // Full: turns beyond 360 degrees, too
ENUM_NAMES(RotateMode, Shortest, Full, AddInWorld, AddLocally)

enum class PathType { Linear, CatmullRom, CubicBezier };  // a segment of the last takes two control points and its end
ENUM_NAMES(PathType, Linear, CatmullRom, CubicBezier)

enum class PosePart { Position, Rotation, Scale };

// All that a tween can change: a float, a vector, a colour or a rotation. A lone number stands for every part.
struct TweenValue {
  DESCRIBED(TweenValue)
  FIELD(parts, Vector4);

  TweenValue() = default;
  TweenValue(float number) : parts(number) {}
  template <class T>
  requires(kParts<T> != nullptr) TweenValue(const T& value) { std::memcpy(&parts, &value, sizeof(T)); }
  template <class T>
  T To() const {
    static_assert(!std::is_integral_v<T>, "A whole number would be cut.");
    if constexpr (std::is_floating_point_v<T>) {
      return parts.x;
    } else {
      T value;
      std::memcpy(&value, &parts, sizeof(T));
      return value;
    }
  }

  void ReadJson(const Value& value, JsonReader& reader);  // 0.5, [1, 1, 1], "#FFCC00"
};

// A movement of some value over time. Copies mean the same tween; on none every call does nothing.
//   m_Pop = Tweens::Scale(GetTransform(), Vector3(1.2f), 0.25f).Ease(Ease::OutBack).OnDone(this, &Badge::OnPopped);
//   m_Pop.Restart();
//   Tweens::Value(this, &Lamp::Glow, &Lamp::SetGlow, 1, 0.3f).PlayOnce();
// Building one changes and plays nothing. It is kept until Kill, or until its owner dies, and then ends silently. What
// is put into a sequence obeys only that.
class Tween {
 public:
  explicit operator bool() const { return Find() != nullptr; }

  // Start, end, duration and delay hold from the next start.
  Tween From(const TweenValue& value) const;  // without it: what is found when the tween first leaves its delay
  Tween Delay(float seconds) const;
  Tween Ease(engine::Ease ease) const;  // OutQuad until set; a sequence's: Linear
  Tween Ease(Curve curve) const;
  Tween Loops(int count, LoopType type = LoopType::Restart) const;  // -1: endless
  Tween SetFrom(const TweenValue& value) const { return From(value); }
  Tween SetTo(const TweenValue& value) const;
  Tween SetDuration(float seconds) const;
  Tween SetDelay(float seconds) const { return Delay(seconds); }

  // As for events: OnDone(this, &Badge::OnPopped), or a function.
  template <class... Function>
  Tween OnUpdate(Function... function) const {
    return Listen(Moment::Update, Callback<>(function...));
  }
  template <class... Function>
  Tween OnLoop(Function... function) const {  // each direction of a yoyo is one
    return Listen(Moment::Loop, Callback<>(function...));
  }
  template <class... Function>
  Tween OnDone(Function... function) const {
    return Listen(Moment::Done, Callback<>(function...));
  }

  // Sequences only.
  Tween Append(const Tween& next) const;
  Tween Interval(float seconds) const;

  void Restart() const;    // anew, delay included
  Tween PlayOnce() const;  // now; killed after its end
  void Play() const;       // resumes, or starts what stands at its start
  void PlayForward() const;
  void PlayBackwards() const;  // to the start, without callbacks
  void Pause() const;
  void TogglePause() const;
  void Rewind() const;    // start value, paused, without callbacks
  void Complete() const;  // end value, and OnDone; an endless one only stops
  void Kill() const;      // the value stays as it is

  bool IsPlaying() const;  // also during the delay
  bool IsDone() const;
  float Elapsed() const;   // of all loops, without the delay
  float Duration() const;  // likewise; -1: endless

 private:
  friend class Tweens;
  enum class Moment { Update, Loop, Done };
  TweenBody* Find() const;
  template <class Change>
  Tween With(Change change) const;
  template <class Order>
  void Tell(Order order) const;
  Tween Listen(Moment moment, const Callback<>& callback) const;

  Ref<TweenBody> m_Body;
};

// What a tween reads and writes, while its owner lives.
class TweenProperty {
 public:
  virtual ~TweenProperty() = default;
  virtual TweenValue Read() = 0;
  virtual void Write(const TweenValue& value) = 0;

  // With the owner where the function takes it: methods, members and functions of it, or anything that knows its own.
  template <class Function, class Owner, class... Args>
  static decltype(auto) Call(Function& function, Owner& owner, const Args&... args) {
    if constexpr (std::is_invocable_v<Function&, Owner&, const Args&...>)
      return std::invoke(function, owner, args...);
    else
      return function(args...);
  }
};

class Tweens {
 public:
  // Any float, vector, colour or rotation of anything that a Ref can hold:
  //   Value(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0, 0.2f)
  //   Value(material, [=](Material& m) { return m.GetColor(id); }, [=](Material& m, Color c) { m.SetColor(id, c); },
  //         Color::Red(), 0.1f)
  template <class Owner, class Get, class Set>
  static Tween Value(Owner* owner, Get get, Set set, const TweenValue& to, float duration) {
    if (!owner) return {};
    return Make(owner, Property(owner, get, set), to, duration);
  }

  static Tween Move(const Ref<Transform>& target, Vector3 to, float duration);
  static Tween LocalMove(const Ref<Transform>& target, Vector3 to, float duration);
  static Tween Rotate(const Ref<Transform>& target, Vector3 degrees, float duration,
                      RotateMode mode = RotateMode::Shortest);
  static Tween LocalRotate(const Ref<Transform>& target, Vector3 degrees, float duration,
                           RotateMode mode = RotateMode::Shortest);
  static Tween Scale(const Ref<Transform>& target, Vector3 to, float duration);
  // From its present place through points of the world, at even speed.
  static Tween Path(const Ref<Transform>& target, const List<Vector3>& points, float duration,
                    PathType type = PathType::CatmullRom);

  // There and back around the local value that is found at each start from rest; rotations in degrees about local axes.
  static Tween Punch(const Ref<Transform>& target, PosePart part, Vector3 punch, float duration, int vibrato = 10,
                     float elasticity = 1);
  static Tween Shake(const Ref<Transform>& target, PosePart part, Vector3 strength, float duration, int vibrato = 10,
                     float randomness = 90, bool fadeOut = true);

  // One after the other:  Sequence(this).Append(grow).Interval(0.5f).Append(shrink)
  static Tween Sequence(Tracked* owner);

  static void KillUnder(const Ref<Transform>& root);  // those whose owner is it or below it

  using Turn = std::function<Vector3(int i, float left)>;  // where leg i of a swing ends, with so much strength left

 private:
  template <class Owner, class Get, class Set>
  class PropertyOf final : public TweenProperty {
   public:
    PropertyOf(Owner* owner, Get get, Set set) : m_Owner(owner), m_Get(get), m_Set(set) {}
    TweenValue Read() override { return Call(m_Get, *m_Owner); }
    void Write(const TweenValue& value) override {
      using T = std::remove_cvref_t<decltype(Call(m_Get, *m_Owner))>;
      if constexpr (std::is_member_object_pointer_v<Set>)
        m_Owner->*m_Set = value.To<T>();
      else
        Call(m_Set, *m_Owner, value.To<T>());
    }

   private:
    Owner* m_Owner;
    Get m_Get;
    Set m_Set;
  };

  template <class Owner, class Get, class Set>
  static std::unique_ptr<TweenProperty> Property(Owner* owner, Get get, Set set) {
    return std::make_unique<PropertyOf<Owner, Get, Set>>(owner, get, set);
  }
  static Tween Make(Tracked* owner, std::unique_ptr<TweenProperty> property, const TweenValue& to, float duration);
  static Tween Keep(std::unique_ptr<TweenBody> body, const TweenValue& to, float duration);
  static Tween Swing(Transform* target, PosePart part, float duration, int vibrato, Turn turn);
};

}  // namespace engine
