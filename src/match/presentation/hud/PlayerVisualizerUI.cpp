/*
 * Fills one player's card with avatar, name, level, trophies, score and a friend button, skipping
 * whichever of these widgets the card lacks. In a race the score text shows his place; in modes
 * with a point icon it shows his points with that icon. Cards are reused from a list, in which an
 * inactive object means a free place.
 */
#include "match/presentation/hud/PlayerVisualizerUI.h"

#include "engine/base/Format.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "match/players/PlayerBackendData.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/ShownName.h"
#include "match/presentation/hud/score/PointIcon.h"
#include "match/rules/ModeManagerBase.h"
#include "online/TesselManager.h"
#include "online/social/FriendRequests.h"
#include "online/social/TesselFriends.h"
#include "ui/core/UIButtonBase.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"
#include "ui/numbers/UINumericalTextTweener.h"
#include "ui/widgets/SpriteContainer.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(PlayerVisualizerUI);

namespace {

// Of equal ones who joined first is ahead.
int PlaceByScore(const PlayerData& player) {
  int ahead = 0;
  bool isBefore = true;
  // With scores 5, 7, 5 in the order of the list, the first player has one ahead and is 2nd; the
  // last has both ahead and is 3rd.
  for (const PlayerData& other : *PlayerData::Created) {
    if (&other == &player) isBefore = false;
    if (other.Score() > player.Score() || (isBefore && other.Score() == player.Score())) ++ahead;
  }
  return ahead + 1;
}

// What a team has earned together is shared in fractions. Rounded one by one they would not add up to its total.
int WholeScore(const PlayerData& player) {
  float before = 0;
  for (const Ref<PlayerData>& mate : Teams::GetTeam(player.TeamID())->Players) {
    // Each share is the difference between two rounded running sums, so the shares add up to the
    // rounded total. Three mates with 0.4 each get 0, 1 and 0, together 1, just as 1.2 rounds to
    // 1.
    if (mate.Get() == &player) return MathX::RoundToInt(before + player.Score()) - MathX::RoundToInt(before);
    before += mate->Score();
  }
  // Reached only if the player isn't listed in his team.
  return MathX::RoundToInt(player.Score());
}

}  // namespace

void PlayerVisualizerUI::OnCreate() {
  if (addFriendButton) addFriendButton->onClickKadraEvent.Add(this, &PlayerVisualizerUI::OnAddFriendClicked);
}

void PlayerVisualizerUI::Visualize(const PlayerData& player) {
  itemId = player.HeroId();
  if (avatarImage && !itemId.IsEmpty()) avatarImage->sprite = sprites->GetSprite(itemId);
  if (nameText) {
    nameText->text = ShownName(player);
    nameText->color = player.IsControlledLocally() ? localPlayerNameColor : defaultNameColor;
  }
  if (levelText) levelText->Tween(float(player.Level() + 1));  // players count from 1
  if (trophiesText) trophiesText->Tween(float(player.Trophies()));
  if (addFriendButton) OfferFriendship(player);
  if (!scoreText || !ModeManagerBase::HasInstance()) return;
  GameplayMode mode = ModeManagerBase::Inst()->GameplayMode();
  if (mode == GameplayMode::Race)
    scoreText->SetTextValue(LocalizationOrder::FixOrder(Format("#{0}", PlaceByScore(player))));
  else if (Text icon = PointIcon(mode); !icon.IsEmpty())
    ShowScore(WholeScore(player), icon);
}

void PlayerVisualizerUI::ShowScore(int score, const Text& icon) {
  SetScoreString(score, icon);
  // This must follow SetScoreString, which switches the object on whatever the score.
  scoreText->GetObject()->SetActive(score != 0);  // the name takes its room
}

void PlayerVisualizerUI::OfferFriendship(const PlayerData& player) {
  playerId = player.Backend()->IsAI() ? Text() : player.PlayerID();
  // HasInstanceCheck stands before Inst(), so the friends are looked up only where there is a
  // manager. The player's own card, AI players and existing friends get no button.
  addFriendButton->GetObject()->SetActive(!playerId.IsAbsent() && !player.IsControlledLocally() &&
                                          TesselManager::HasInstanceCheck() &&
                                          !TesselManager::Inst()->Friends->Profiles.Contains(playerId));
}

void PlayerVisualizerUI::OnAddFriendClicked() {
  if (playerId.IsEmpty()) return UIPopup::Toast()->Clear().SetCloseTimer(3).SetTitle(FriendRequests::inviteSent).Open();
  // The button goes once the request has succeeded, and stays after a failure for another try.
  FriendRequests::Send(playerId, {this, [this](bool ok) { addFriendButton->GetObject()->SetActive(!ok); }});
}

void PlayerVisualizerUI::SetScoreString(int score, const Text& spriteText) {
  scoreText->GetObject()->SetActive(true);
  // Above 6 a number stands before a single icon, so 7 gives 7x and the icon. Up to 6 the icons
  // stand in rows of three: 5 gives three, a break and two. A negative score gives one icon, and 0
  // gives an empty text.
  if (score > 6) return scoreText->SetTextValue(LocalizationOrder::FixOrder(Format("{0}x{1}", score, spriteText)));
  Text rows;
  for (int i = 0; i < (score < 0 ? 1 : score); ++i) rows += (i == 3 ? "<br>" : "") + spriteText;
  scoreText->SetTextValue(rows);
}

Ref<PlayerVisualizerUI> PlayerVisualizerUI::GetEmptyOne(const List<Ref<PlayerVisualizerUI>>& places) {
  for (const Ref<PlayerVisualizerUI>& place : places)
    if (!place->GetObject()->IsActive()) {
      // Switching the object on is what marks it as taken, so two calls in a row give two
      // different places. With no free place left the result is an empty reference.
      place->GetObject()->SetActive(true);
      return place;
    }
  return {};
}

void PlayerVisualizerUI::Free(const List<Ref<PlayerVisualizerUI>>& places) {
  // Frees the whole list at once; what the cards last showed stays in them until the next
  // Visualize.
  for (const Ref<PlayerVisualizerUI>& place : places) place->GetObject()->SetActive(false);
}

}  // namespace game
