#include "ui/core/AnimationList.h"

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "ui/core/UICanvas.h"

namespace game {

REGISTER(AnimationList);

void AnimationList::ReadJson(const Value& value, JsonReader& reader) {
  reader.ReadValue(TypeOf<List<Ref<TweenAnimation>>>(), &animations, value);
}

void AnimationList::AssignParams(const char* tweenID, const Component& owner) {
  int missing = animations.RemoveIf([](const Ref<TweenAnimation>& animation) { return !animation; });
  for (; missing > 0; --missing) Log::Error("Null animation is found " + owner.Name());
  for (const Ref<TweenAnimation>& animation : animations) {
    if (animation->id.Contains(tweenID)) continue;
    if (*UICanvas::DebugMode)
      Log::Info(Format("[{0}] Wrong animation ID : {1} - {2}", tweenID, animation->id, animation->Name()));
    animation->id = tweenID;
    animation->autoPlay = animation->autoKill = false;
  }
}

void AnimationList::Adopt() {
  for (const Ref<TweenAnimation>& animation : animations) animation->autoPlay = animation->autoKill = false;
}

void AnimationList::AddIfMissing(const Ref<TweenAnimation>& animation) {
  animation->autoPlay = animation->autoKill = false;
  if (!animations.Contains(animation)) animations.Add(animation);
}

bool AnimationList::IsPlaying() const {
  return animations.Find([](const Ref<TweenAnimation>& animation) { return animation && animation->IsPlaying(); });
}

bool AnimationList::FadesCanvasGroup() const {
  return animations.Find([](const Ref<TweenAnimation>& animation) {
    return animation && animation->kind == "fade" && animation->targetKind == "canvas group";
  });
}

void AnimationList::Complete() const {
  for (const Ref<TweenAnimation>& animation : List(animations))
    if (animation && animation->GetTween().Duration() >= 0) animation->Complete();
}

void AnimationList::Tell(void (TweenAnimation::*order)()) const {
  for (const Ref<TweenAnimation>& animation : List(animations))
    if (animation) (animation.Get()->*order)();
}

}  // namespace game
