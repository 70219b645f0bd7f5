/*
 * Counts down the seconds until a side wins by its points, with a colour for winning or losing and
 * a sound at each new number. The deadline event only starts or ends the count; the CountDown
 * routine then reads the deadline from the mode manager ten times a second, so it also follows a
 * changed one.
 */
#include "match/presentation/hud/score/GameplayCountdownTimerUI.h"

#include "engine/canvas/Label.h"
#include "foundation/math/MathX.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "net/NetworkTime.h"
#include "ui/core/TweenSequence.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(GameplayCountdownTimerUI);

void GameplayCountdownTimerUI::OnInitialize() {
  text = Get<LocalizedTextMesh>();
  scaleAnimation = Get<ScaleTweenSequence>();
  ModeEventsBase::OnTargetScoreCoundownChange->Add(this, &GameplayCountdownTimerUI::OnTargetScoreCoundownChange);
}

void GameplayCountdownTimerUI::OnTargetScoreCoundownChange(double timestamp) {
  if (timestamp == ModeManagerBase::kNoDeadline) {
    End();
  } else if (!std::exchange(isCounting, true)) {
    countdown = Start(CountDown());
  }
}

void GameplayCountdownTimerUI::End() {
  text->TextMesh()->SetEnabled(false);
  // Lets the next deadline start a new routine.
  isCounting = false;
  Stop(countdown);
}

Routine GameplayCountdownTimerUI::CountDown() {
  co_await Seconds(1.5);
  std::optional<int> shown;
  double left = ModeManagerBase::kNoDeadline, deadline = left;
  while (Ref<ModeManagerBase> manager = ModeManagerBase::Inst()) {
    if (deadline != manager->TargetScoreCoundown()) {
      deadline = manager->TargetScoreCoundown();
      // Starting again from kNoDeadline lets the minimum below accept a later deadline than the
      // former.
      left = ModeManagerBase::kNoDeadline;
      shown.reset();  // perhaps it is the other side's victory now
    }
    // The match may be over before. It stays so when its time is up, but the host has yet to say so.
    left = std::min({left, deadline - net::NetworkTime::Time(), manager->MatchTimeLeft()});
    int seconds = MathX::RoundToInt(float(left));
    // Zero is still shown; -0.6 rounds to -1 and ends the count.
    if (seconds < 0 || manager->MatchStatus() == MatchStatus::Finished) break;
    if (seconds != shown) {
      if (shown) {
        // The second argument grows as time runs out: 0.65 from ten seconds up, 0.9 at five, 1.15
        // at zero. The first number shown makes no sound.
        bleepSound.Play(SoundIdentityReference::kOwnVolume, 0.65f + 0.5f * (1 - std::min(float(seconds) / 10, 1.0f)));
      } else {
        bool isWinning = GameplayUtility::GetWinnerID(*manager) == GameplayUtility::GetLocalID(*manager);
        text->SetTextColor(isWinning ? winningColor : losingColor);
        text->TextMesh()->SetEnabled(true);
      }
      text->SetTextValue(LocalizationOrder::FixOrder(seconds));
      if (scaleAnimation) scaleAnimation->Restart();
      shown = seconds;
    }
    co_await Seconds(0.1);
  }
  End();
}

}  // namespace game
