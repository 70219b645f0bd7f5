#pragma once

#include "engine/motion/TweenAnimation.h"
#include "foundation/core/Engine.h"

namespace game {

struct TweenIDs {
  static constexpr const char *onEnable = "onEnable", *onShow = "onShow", *onHide = "onHide", *onSelect = "onSelect",
                              *onDeSelect = "onDeselect", *onClick = "onClick";
};

// The animations of one moment, such as an element's show. They begin together, and it is over when the last one ends.
// Content lists them by path: [".", "Title"]
class AnimationList {
  DESCRIBED(AnimationList)

 public:
  // Those with another id bear this one from now on, and don't play by themselves.
  void AssignParams(const char* tweenID, const Component& owner);
  void Adopt();  // none plays by itself
  void AddIfMissing(const Ref<TweenAnimation>& animation);
  template <class Owner>
  void OnAnyDone(Owner* owner, void (Owner::*listener)()) {
    for (const Ref<TweenAnimation>& animation : animations) animation->OnDone.Add(owner, listener);
  }

  bool IsEmpty() const { return animations.IsEmpty(); }
  bool IsPlaying() const;
  bool FadesCanvasGroup() const;

  void Restart() const { Tell(&TweenAnimation::Restart); }
  void Rewind() const { Tell(&TweenAnimation::Rewind); }
  void Pause() const { Tell(&TweenAnimation::Pause); }
  void Kill() const { Tell(&TweenAnimation::Kill); }
  void Complete() const;  // endless ones play on

  void ReadJson(const Value& value, JsonReader& reader);

 private:
  void Tell(void (TweenAnimation::*order)()) const;

  FIELD(animations, List<Ref<TweenAnimation>>);
};

}  // namespace game
