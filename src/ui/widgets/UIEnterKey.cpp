#include "ui/widgets/UIEnterKey.h"

#include "engine/canvas/CanvasWalk.h"
#include "engine/world/Clock.h"
#include "ui/core/Clickable.h"
#include "ui/widgets/UIBackKey.h"

namespace game {

REGISTER(UIEnterKey);

void UIEnterKey::OnEnabled() { CanvasWalk::OnFreeEnter->Add(this, &UIEnterKey::OnEnter); }
void UIEnterKey::OnDisabled() { CanvasWalk::OnFreeEnter->Remove({this, &UIEnterKey::OnEnter}); }

void UIEnterKey::OnEnter() {
  if (*s_UsedFrame == Clock::Frames() || !UIBackKey::IsInReach(*this)) return;
  *s_UsedFrame = Clock::Frames();
  Get<Clickable>()->OnSubmit(nullptr);
}

}  // namespace game
