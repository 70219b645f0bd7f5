#pragma once

#include "engine/world/WiredEvent.h"
#include "ui/animators/UIPathAnimatedItem.h"
#include "ui/core/NavigatioEvent.h"

namespace game {

// Sends its items on their ways: coins that fly into a purse, for instance.
class UIPathAnimator : public Component {
  DESCRIBED(UIPathAnimator, Component)

 public:
  FIELD(finalPoint, Ref<Transform>);            // where all ways end, if it is set
  FIELD(items, List<Ref<UIPathAnimatedItem>>);  // all below it, if content lists none
  FIELD(frames, List<Ref<Sprite>>);             // of items without pictures of their own
  FIELD(onStartNav, List<NavigatioEvent>);
  FIELD(onEndNav, List<NavigatioEvent>);
  FIELD(OnStartListener, WiredEvent);
  FIELD(OnCompletedAnyListener, WiredEvent);
  FIELD(OnCompletedAllListener, WiredEvent);
  FIELD(deactivateOnEnd, bool) = false;  // and until the first start

  CALLABLE(RestartAll, bool) void RestartAll(bool forceRestart) { Restart(items.Count(), forceRestart); }
  void Restart(int count, bool forceRestart);  // without force, of those that aren't on their way
  bool IsAnyTweenPlaying() const;
  bool IsPlaying() const { return isPlaying; }

  void OnCompleatedAny();

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void OnCompleatedAll();

  bool isPlaying = false;
  bool beforeLastFrameWasPlaying = false, lastFrameWasPlaying = false;
};

}  // namespace game
