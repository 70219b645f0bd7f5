/*
 * Runs the chat panel and sends what is picked in it. The panel's buttons are cloned from three
 * templates at creation. A click on one comes back to OnClicked, which hides the panel, starts the
 * cool-down and sends the id through the local network player, or straight to the local character
 * if there is none. Gestures elsewhere close the panel. The cool-down is a routine that fills the
 * chat button's image frame by frame and then makes the button usable again.
 */
#include "match/presentation/hud/chat/GameplayChatController.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/input/Joystick.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "foundation/core/Tools.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/NetworkPlayer.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/chat/GameplayChatButtonUI.h"
#include "match/rules/ModeManagerBase.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/records/GameModeSettings.h"
#include "ui/core/UIElement.h"
#include "ui/core/UIGestureManager.h"

namespace game {

REGISTER(GameplayChatController);

namespace {

constexpr double kUsualInterval = 3;  // seconds, where no mode runs

template <class Message>
void AddButton(const Ref<GameplayChatButtonUI>& etalon, const Message& message, const char* prefix) {
  // The clone is inactive until it has its message and name, so it isn't shown half made. A clone
  // at sibling index 3 becomes "emote_3".
  GameplayChatButtonUI* button = CloneInactive(etalon, etalon->GetTransform()->Parent());
  button->Visualize(message);
  button->GetObject()->SetName(Format("{0}_{1}", prefix, button->GetTransform()->SiblingIndex()));
  button->GetObject()->SetActive(true);
}

bool IsOnStick(Vector2 point) {  // the panel may lie over it
  return Tools::Exists(GameUI::Inst()->gameplayUI->uiJoysticks, [&](const Ref<Joystick>& stick) {
    const UiRect& rect = *stick->Get<UiRect>();
    // A point that can't be placed on the stick's rectangle counts as off it, and so does any
    // point while the stick is disabled.
    const std::optional<Vector2> at = Canvas::PointOn(rect, point);
    return stick->IsActiveAndEnabled() && at && rect.LocalRect().Contains(*at);
  });
}

// The first hero that is controlled here and isn't a bot speaks, and the return ends the search.
// If there is none, nothing is said.
void SayWithoutHost(uint16_t id) {
  for (Hero& hero : *Hero::Spawned)
    if (NetworkCharacter& character = *hero.Character(); character.IsControlledLocally() && !character.IsAI())
      return character.OnChatSaid(id);
}

}  // namespace

void GameplayChatController::OnCreate() {
  chatButton->onClickKadraEvent.Add(this, [this] { uiElement->Show(); });
  AddButtons();
  // One handler serves all three events; it knows a back press by the gesture's type.
  for (auto* closes : {&UIGestureManager::OnTap, &UIGestureManager::OnLongTap, &UIGestureManager::OnBackButtonPressed})
    (*closes)->Add(this, &GameplayChatController::OnGestureEvent);
}

// A cool-down cut short by disabling would otherwise leave the button locked and its image partly
// filled.
void GameplayChatController::OnEnabled() { EndCoolDown(); }

void GameplayChatController::AddButtons() {
  // The templates carry no message and are there to be cloned. Films pass the same test of
  // ownership as emotes; texts pass none.
  for (const auto& etalon : {emoteEtalon, videoEtalon, textEtalon}) etalon->GetObject()->SetActive(false);
  for (const ChatSpriteMessage& emote : preset->emotes)
    if (LocalPlayerInfo::OffersEmote(emote.itemId)) AddButton(emoteEtalon, emote, "emote");
  for (const ChatVideoMessage& film : preset->videos)
    if (LocalPlayerInfo::OffersEmote(film.itemId)) AddButton(videoEtalon, film, "video");
  for (const ChatTextMessage& text : preset->texts) AddButton(textEtalon, text, "text");
}

// Not by the touch that opened it, nor by the other thumb, which steers.
void GameplayChatController::OnGestureEvent(GestureEvent gesture) {
  // A back press closes the panel whatever its position says.
  const bool isOther = gesture.type != GestureType::OnBackButtonPressed && IsOnStick(gesture.Position);
  // If the panel was shown at 5.00, a tap at 5.05 is ignored and one at 5.20 closes it.
  if (uiElement->IsVisible() && Clock::Real() - uiElement->StateTimestamp() > 0.1 && !isOther) uiElement->Hide();
}

void GameplayChatController::OnClicked(uint16_t id) {
  uiElement->Hide();
  GameEvents::OnPlayerUsedGameplayEmote->RaiseGuarded();
  Start(ButtonUninteractable());
  if (NetworkPlayer::HasLocal())
    (*NetworkPlayer::Local)->CmdChatSay(id);
  else
    SayWithoutHost(id);
}

Routine GameplayChatController::ButtonUninteractable() {
  chatButton->SetInteractable(false);
  Ref<ModeManagerBase> mode = ModeManagerBase::Inst();
  // The interval is read once, so the routine doesn't need the mode again if that ends meanwhile.
  double start = Clock::Now(), interval = mode ? mode->Settings()->minIntervalBetweenChatMessage : kUsualInterval;
  // With an interval of 3 begun at 10, the image is half full at 11.5. An interval of zero skips
  // the loop and so the division too.
  while (Clock::Now() < start + interval) {
    chatButtonImage->fillAmount = float((Clock::Now() - start) / interval);
    co_await NextFrame();
  }
  EndCoolDown();
}

void GameplayChatController::EndCoolDown() {
  chatButtonImage->fillAmount = 1;
  chatButton->SetInteractable(true);
}

}  // namespace game
