#pragma once

#include "engine/motion/Tween.h"

namespace engine {

// What a Tween stands for: where it is in its time, and what is told when. Kinds say what they show there.
class TweenBody : public Tracked {
 public:
  // What holds from the next start.
  struct Plan {
    std::optional<TweenValue> from;
    TweenValue to;
    int64_t delay = 0;     // in microseconds, as clocks count: what should end together does
    int64_t duration = 0;  // of one loop
    int loops = 1;         // -1: endless
  };

  explicit TweenBody(Tracked* owner, std::unique_ptr<TweenProperty> property = nullptr)
      : m_Owner(owner), m_Property(std::move(property)) {}

  Tracked* Owner() const { return m_Owner.Get(); }
  bool IsOwnerGone() const { return m_Owner.WasDestroyed(); }
  bool IsPlaying() const { return m_IsPlaying; }
  bool IsDone() const { return m_Place == Place::End; }
  int64_t Elapsed() const { return m_Loop * m_Now.duration + m_Within; }
  int64_t Duration();  // -1: endless
  int64_t Length() const { return m_Now.delay + m_Now.loops * m_Now.duration; }

  void Restart();
  void Play();
  void PlayBackwards();
  void Pause() { SetPlaying(false); }
  void Rewind();
  void Complete();
  virtual void Kill();

  void Step(int64_t time);
  // For sequences. Both return what is left of the time when the end, or the start, is reached; else -1.
  int64_t Forward(int64_t time, bool isSilent);
  int64_t Back(int64_t time);
  virtual void Prepare();  // takes over the plan
  void GoToStart();
  virtual void ShowStart();  // as far as it is known
  virtual void Append(std::unique_ptr<TweenBody> body);

  Plan next;
  LoopType loopType = LoopType::Restart;
  Ease ease = Ease::Unset;
  std::optional<Curve> curve;
  Event<> onUpdate, onLoop, onDone;
  bool isBack = false;
  bool isOnce = false;  // killed after its end
  bool isInSequence = false;
  int shift = 0;       // so many times its own way further on, in an incremental sequence
  uint64_t order = 0;  // of creation

 protected:
  virtual TweenValue ReadStart() { return m_Property->Read(); }
  virtual TweenValue Blend(float way);
  virtual void Show();
  virtual bool IsEmpty() const { return false; }

  int ShownLoop() const { return m_Loop == m_Now.loops ? m_Loop - 1 : m_Loop; }
  double Part() const;  // of the shown loop, as its direction goes
  float Eased(float part) const;

  Plan m_Now;
  int m_Turn = 0;  // grows when something else is wanted of it than what it is doing, by a callback for instance
  bool m_IsSilent = false;

 private:
  enum class Place { Start, Midway, End };

  void SetPlaying(bool isPlaying);
  void GoTo(int loop, int64_t within);
  void FindStart();
  void ShowGuarded();
  void End();

  Ref<Tracked> m_Owner;
  std::unique_ptr<TweenProperty> m_Property;
  Place m_Place = Place::Start;
  bool m_IsPlaying = false;
  int m_StartFrame = 0;
  int64_t m_Waited = 0;  // of the delay
  int m_Loop = 0;        // equals their count at the end
  int64_t m_Within = 0;  // the present loop
};

// All tweens of a world, in order of creation.
class TweenList {
 public:
  static inline PerWorld<TweenList> Current;

  TweenBody* Keep(std::unique_ptr<TweenBody> body);
  std::unique_ptr<TweenBody> TakeOut(TweenBody& body);
  void SetPlaying(TweenBody& body, bool isPlaying);
  void Step();

  template <class Test>
  void KillIf(Test test) {
    for (size_t i = 0; i < m_All.size(); ++i)
      if (m_All[i]->IsAlive() && test(*m_All[i])) m_All[i]->Kill();
  }

 private:
  size_t After(uint64_t order) const;  // the place of the next playing one
  void Sweep();

  std::vector<std::unique_ptr<TweenBody>> m_All;
  struct Playing {
    uint64_t order;
    TweenBody* body;
  };
  std::vector<Playing> m_Playing;
  uint64_t m_Made = 0;
  size_t m_SweepAt = 64;
};

}  // namespace engine
