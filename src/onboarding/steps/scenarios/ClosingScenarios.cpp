/*
 * Closes the chain: one step gives the menu back, the next offers to invite friends. The unlocking
 * step counts as finished as soon as it begins, so its effect lies in OnFinish. The invitation
 * waits until the player is outside rooms, speaks a line, shows the offer, and asks the manager to
 * check once the offer has been processed.
 */
#include "onboarding/steps/scenarios/ClosingScenarios.h"

#include "menu/economy/offers/InviteFriendsOffer.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "onboarding/tutorial/monolog/TutorialMonolog.h"
#include "onboarding/tutorial/monolog/TutorialMonologManager.h"

namespace game {

REGISTER(FTUEUnlockUI);
REGISTER(FTUEShowInviteFriendOffer);

namespace {

const LocalizedKey kInviteFriends = "#dg_invite_friends_get_rewards";

InviteFriendsOffer& Offer() { return *MenuManager::Inst()->freindAddUI->inviteFriends; }

}  // namespace

void FTUEUnlockUI::OnBegin() {
  // Has to be set before Check, or the step would still count as unfinished.
  isFinished = true;
  manager->Check();
}

void FTUEUnlockUI::OnFinish() { manager->tutorialScenario->ShowUI(); }

// ---- Friends

bool FTUEShowInviteFriendOffer::IsFinished() const { return Offer().ShownCount() > 0; }

void FTUEShowInviteFriendOffer::OnBegin() {
  // Removed first, so that a repeated OnBegin leaves a single subscription.
  Offer().OnProcessed.Remove({this, &FTUEShowInviteFriendOffer::OnOfferShown});
  Offer().OnProcessed.Add(this, &FTUEShowInviteFriendOffer::OnOfferShown);
  Start(SpeakOutsideRooms({this, &FTUEShowInviteFriendOffer::ShowFriendsOffer}));
}

void FTUEShowInviteFriendOffer::ShowFriendsOffer() {
  // Without a monolog manager the offer comes at once, with no text before it.
  if (!TutorialMonologManager::HasInstanceCheck()) return Offer().Show();
  for (const Ref<TutorialMonolog>& box : TutorialMonologManager::Inst()->Monologs) box->Stop();
  PrepareMonolog(TutorialMonolog::BOTTOM_ID)
      ->QueueText(kInviteFriends.Value())
      .AddCallback({this, [] { Offer().Show(); }})
      .Play();
}

void FTUEShowInviteFriendOffer::OnOfferShown(OfferBase*, bool) {
  DespawnMonologs();
  manager->Check();
}

}  // namespace game
