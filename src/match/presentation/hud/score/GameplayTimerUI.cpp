/*
 * Shows the time left in a match and makes it blink near the end. A change of match status decides
 * whether the timer is visible, and the text's enabled state then tells OnEachFrame whether there
 * is anything to update. Hiding the timer also ends the blinking.
 */
#include "match/presentation/hud/score/GameplayTimerUI.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/motion/TweenAnimation.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/GameMode.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/SceneData.h"
#include "online/records/GameModeSettings.h"
#include "ui/numbers/UINumericalTextTweener.h"

namespace game {

REGISTER(GameplayTimerUI);

void GameplayTimerUI::OnInitialize() {
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameplayTimerUI::OnMatchStatusChange);
}

void GameplayTimerUI::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  // The status is tested first, so the manager and its settings are read only in an active match.
  SetTimerDisplay(status == MatchStatus::Active &&
                  ModeManagerBase::Inst()->Settings()->displayTimer == DisplayTimerSettings::Always);
}

void GameplayTimerUI::SetTimerDisplay(bool show) {
  if (!SceneData::HasInstanceCheck()) return;
  Ref<GameMode> mode = SceneData::Inst()->Mode();
  // A mode that cannot end by its duration has no time to count, so the timer stays hidden.
  show = show && mode && IsFlagSet(mode->Settings()->causesToFinish, GameFinishCause::MaxDuration);
  textMesh->SetEnabled(show);
  backgroundImage->GetObject()->SetActive(show);
  if (!show) EndBlinking();
}

void GameplayTimerUI::OnEachFrame() {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  if (!manager || !textMesh->IsEnabled()) return;
  double left = manager->MatchTimeLeft();
  auto seconds = [](double time) { return MathX::RoundToInt(float(time)); };
  // Above -0.5 the value cannot round below 0. Only whole seconds are compared: 60.4 and 59.6 both
  // give 60, so the number is not set again.
  if (left > -0.5 && left < 4e8 && seconds(timerText->Value()) != seconds(left)) timerText->SetValue(float(left), true);
  UpdateBlinking(left);
}

void GameplayTimerUI::UpdateBlinking(double timeLeft) {
  if (timerBlink.IsEmpty()) return;
  // The animations start and end together, so the first one speaks for all.
  bool isBlinking = timerBlink[0]->IsPlaying();
  // The lower bound ends the blinking once time is up.
  if (timeLeft < blinkOnSecondsLeft && timeLeft > 0.01) {
    if (isBlinking) return;
    for (const Ref<TweenAnimation>& animation : timerBlink) animation->Play();
  } else if (isBlinking) {
    EndBlinking();
  }
}

void GameplayTimerUI::EndBlinking() {
  for (const Ref<TweenAnimation>& animation : timerBlink) {
    animation->Complete();
    // Back to the start, so the text is not left as the blink ended.
    animation->Rewind();
  }
}

}  // namespace game
