/*
 * Shows the skip button after a delay and ends the tutorial through TutorialManager::Finish once
 * the player has confirmed.
 */
#include "onboarding/tutorial/TutorialTaskSkipTutorial.h"

#include "engine/world/Clock.h"
#include "foundation/time/TaskMaster.h"
#include "onboarding/tutorial/TutorialManager.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LoKeys.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(TutorialTaskSkipTutorial);

void TutorialTaskSkipTutorial::OnFirstFrame() {
  tutorialSkipButton->onClickKadraEvent.Add(this, &TutorialTaskSkipTutorial::OnSkipTutorialClicked);
  tutorialSkipButton->GetObject()->SetActive(false);
  // Bound to this component, like the callback below, since the scene may be left before the delay
  // is over.
  TaskMaster::AddDelayed({this, [this] { tutorialSkipButton->GetObject()->SetActive(true); }}, enableSkippingDelay);
}

void TutorialTaskSkipTutorial::OnSkipTutorialClicked() {
  Callback<> skip{this, [] { TutorialManager::Inst()->Finish(true); }};
  Ref<UIPopup> popup = UIPopup::Main();
  // With no popup to ask in, the click itself is enough.
  if (!popup) return skip();
  // A lesson may have slowed the game, and the question should not open in slow motion.
  Clock::SetScale(1);
  popup->Clear()
      .AddText(skipTutorialText)
      .AddButton(LoKeys::Cancel, {}, ButtonStyle::Red)
      .AddButton(skipText, skip, ButtonStyle::Yellow)
      .AddCloseButtons()
      .Open();
}

}  // namespace game
