/*
 * Presses the closest button at or above this object on Enter, listening only while it is enabled.
 */
#include "ui/widgets/UIEnterKey.h"

#include "engine/canvas/CanvasWalk.h"
#include "engine/world/Clock.h"
#include "ui/core/Clickable.h"
#include "ui/widgets/UIBackKey.h"

namespace game {

REGISTER(UIEnterKey);

void UIEnterKey::OnEnabled() { CanvasWalk::OnEnterKey->Add(this, &UIEnterKey::OnEnter); }
void UIEnterKey::OnDisabled() { CanvasWalk::OnEnterKey->Remove({this, &UIEnterKey::OnEnter}); }

void UIEnterKey::OnEnter(bool* isTaken) {
  Ref<Clickable> button = GetInParents<Clickable>();
  // The frame is noted before the press, so a button that the press brings up does not answer too.
  if (*s_UsedFrame == Clock::Frames() || !UIBackKey::IsInReach(*button)) return;
  *s_UsedFrame = Clock::Frames();
  *isTaken = true;
  button->OnSubmit(nullptr);
}

}  // namespace game
