/*
 * Decides which button gets the back key: one whose middle a finger would hit, and only one taker
 * in a frame.
 */
#include "ui/widgets/UIBackKey.h"

#include "engine/canvas/CanvasWalk.h"
#include "engine/canvas/DropDown.h"
#include "engine/canvas/Graphic.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "engine/world/Scenes.h"
#include "ui/core/Clickable.h"

namespace game {

REGISTER(UIBackKey);

bool UIBackKey::IsInReach(const Component& ofButton) {
  auto corners = ofButton.Get<UiRect>()->WorldCorners();
  // Corners 0 and 2 lie opposite each other, so half their sum is the middle.
  CanvasWalk::Touched top = CanvasWalk::Current->Find(Vector2((corners[0] + corners[2]) / 2));
  return top.graphic && top.isInteractable && top.graphic->GetTransform()->IsBelow(ofButton.GetTransform());
}

bool UIBackKey::IsTaken() {
  return Scenes::FindAll<UIBackKey>().Find([](const Ref<UIBackKey>& key) { return IsInReach(*key); });
}

// Stores this frame and compares the one stored before, so the first call in a frame wins and
// later ones fail.
bool UIBackKey::Take() { return std::exchange(*s_UsedFrame, Clock::Frames()) != Clock::Frames(); }

// An open list closes before the window that it belongs to.
void UIBackKey::OnEachFrame() {
  // Take comes last because it uses up the frame: a covered button must not claim it.
  if (!Input::WentBack() || !IsInReach(*this) || !Take()) return;
  for (const Ref<DropDown>& list : Scenes::FindAll<DropDown>())
    if (list->IsOpen()) return list->Close();
  Get<Clickable>()->OnSubmit(nullptr);
}

}  // namespace game
