/*
 * Fills an offer with one view for each item that a joined friend brings, cloned from a template.
 * Refresh rebuilds the whole row from the title's settings, at creation and whenever the element
 * shows. A click on the button marks the offer accepted, which the base class reports once the
 * element hides.
 */
#include "menu/economy/offers/InviteFriendsOffer.h"

#include "menu/social/friends/AddFriendsUI.h"
#include "models/TitleSettings.h"
#include "online/data/Title.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(InviteFriendsOffer);

void InviteFriendsOffer::OnCreate() {
  // The template itself stays hidden, which is why Refresh switches each clone on.
  etalonVisualizer->GetObject()->SetActive(false);
  uiElement->onShowKadraEvents.Add(this, &InviteFriendsOffer::Refresh);
  inviteButton->onClickKadraEvent.Add(this, &InviteFriendsOffer::OnFriendInviteClicked);
  Refresh();
}

List<int> InviteFriendsOffer::IntervalsInMinutes() const {
  const Shared<OfferSettings>& settings = Title::Settings->Offers.Value;
  return settings ? settings->friendInvitePopUpIntervals : List<int>();
}

void InviteFriendsOffer::Refresh() {
  // Empties the list before the old views die, so without settings the row simply stays empty.
  for (const auto& view : std::exchange(spawnedVisualizers, {})) DestroyNow(view->GetObject());
  const Shared<OfferSettings>& settings = Title::Settings->Offers.Value;
  if (!settings) return;
  for (const Shared<TheoreticalItem>& item : settings->joinedFriendReward) {
    const auto& view = spawnedVisualizers.Add(Clone(etalonVisualizer, etalonVisualizer->GetTransform()->Parent()));
    view->GetObject()->SetActive(true);
    view->SetTarget(item);
  }
}

void InviteFriendsOffer::OnFriendInviteClicked() {
  Accepted = true;
  friendsUI->ShareInvite();
}

}  // namespace game
