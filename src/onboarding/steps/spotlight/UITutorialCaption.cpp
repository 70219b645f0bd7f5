/*
 * Keeps the guide's text box beside the spotlight's opening and his finger within the area. Each
 * late frame it asks UITutorialManager for the current step and moves both, but it touches the
 * text only when the step has changed.
 */
#include "onboarding/steps/spotlight/UITutorialCaption.h"

#include "onboarding/steps/spotlight/UITutorialManager.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(UITutorialCaption);

void UITutorialCaption::OnLateFrame() {
  const UITutorialManager& spotlight = *UITutorialManager::Inst();
  const UITutorialStep* step = spotlight.IsPlaying() ? spotlight.Step() : nullptr;
  if (step) PlaceBeside(*step);
  if (step) KeepFingerInSight();
  // The address tells steps apart. Null counts as a change too, so the box goes when the spotlight
  // hides and pops up again when it returns.
  if (std::exchange(m_Shown, step) == step) return;
  box->GetObject()->SetActive(false);  // each one pops up anew
  if (!step || !step->caption.IsSet()) return;
  box->GetObject()->SetActive(true);
  text->SetKey(step->caption);
  text->SetAlignment(LocalizationOrder::IsRightToLeft() ? TextAlignment::MiddleRight : TextAlignment::MiddleLeft);
}

void UITutorialCaption::PlaceBeside(const UITutorialStep& step) {
  const UiRect& area = *Get<UiRect>();
  const Vector2 goal(area.ToLocal(step.Goal()));
  const Vector2 room = (area.Size() - box->Size()) / 2 - Vector2(gap);
  // From centre to centre: an opening of 100, a box 200 high and a gap of 40 give 50 + 100 + 40 =
  // 190. An opening above the middle gets its box below, any other above.
  const float distance = (step.radius + box->Size().y) / 2 + gap;
  box->SetAnchoredPosition({std::clamp(goal.x, -room.x, room.x),
                            std::clamp(goal.y > 0 ? goal.y - distance : goal.y + distance, -room.y, room.y)});
}

// Beside an opening at the edge it would lie half outside.
void UITutorialCaption::KeepFingerInSight() {
  constexpr float kHand = 110;  // to the right of its tip and below
  const UiRect& area = *Get<UiRect>();
  // Without its own offset, so that last frame's correction does not feed into this one. In an
  // area 1000 wide room.x is 390: a finger usually at 450 moves 60 to the left, one at 300 stays.
  const Vector2 usual = Vector2(area.ToLocal(finger->Position())) - finger->AnchoredPosition(),
                room = area.Size() / 2 - Vector2(kHand);
  finger->SetAnchoredPosition({std::min(room.x - usual.x, 0.f), std::max(-room.y - usual.y, 0.f)});
}

}  // namespace game
