/*
 * Shows a hero's message in a bubble that pops up, stays a while and shrinks away. Say is where a
 * message arrives: it empties the bubble, sets the time to hide, and lets Fill find the content.
 * One routine waits for hideTimestamp, reading it anew each time, so a later message or the end of
 * a film can move the moment. The content is cleared when the shrinking ends.
 */
#include "match/presentation/hud/chat/PlayerSayBubbleUI.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/UiRect.h"
#include "engine/world/Clock.h"
#include "engine/world/Scenes.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "match/presentation/hud/chat/GameplayChatController.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {

REGISTER(PlayerSayBubbleUI);

void PlayerSayBubbleUI::OnCreate() {
  // At zero scale the bubble is there but unseen until the first Say.
  GetTransform()->SetLocalScale({});
  showTween = Tweens::Scale(GetTransform(), Vector3(1), animationDuraion).From(0).Ease(Ease::OutBack);
  hideTween = Tweens::Scale(GetTransform(), {}, animationDuraion).From(1).Ease(Ease::InBack);
  hideTween.OnDone(this, &PlayerSayBubbleUI::Clear);
  sayVideo->Player()->OnEnd.Add(this, &PlayerSayBubbleUI::ViedoLoopPointReached);
  // From here on the character's messages come to Say. The bubble must lie under a Hero that
  // already has its character.
  GetInParents<Hero>()->Character()->OnChatSaid = {this, &PlayerSayBubbleUI::Say};
}

void PlayerSayBubbleUI::Say(uint16_t id) {
  Clear();
  // Comes before Fill, which replaces it for a film. With the default values, a text said at 10
  // stays until 12.15, so that growing doesn't eat into its two seconds.
  hideTimestamp = Clock::Now() + duraion + animationDuraion;
  Get<UiRect>()->SetSizeDelta(defaultSize);
  // Others talk before and after the HUD is shown, too.
  if (auto chat = Scenes::Find<GameplayChatController>(WithInactive)) Fill(*chat->preset, id);
  // If the bubble is up, its routine is still waiting and will see the new time; a second one
  // isn't needed.
  if (std::exchange(isVisable, true)) return;
  hideTween.Pause();  // or its end would clear the new message
  showTween.Restart();
  Start(WaitThenHide());
}

void PlayerSayBubbleUI::Fill(const ChatPreset& preset, uint16_t id) {
  // The lists are tried in turn: emotes, films, texts. A film without its clip is treated as a
  // picture and keeps the usual time.
  if (ChatSpriteMessage emote; preset.GetEmote(id, emote)) return ShowPicture(emote.sprite);
  if (ChatVideoMessage film; preset.GetVideo(id, film)) {
    if (!film.video) return ShowPicture(film.preview);
    // A film of 3 seconds begun at 10 gets until 13.65 by default. This is an upper estimate, for
    // the player's own end signal sets a new time.
    hideTimestamp = Clock::Now() + film.video->Length() + animationDuraion + 0.5;
    sayVideo->SetClip(film.video);
    sayVideo->GetObject()->SetActive(true);
  } else if (ChatTextMessage text; preset.GetText(id, text)) {
    Get<UiRect>()->SetSizeDelta(textSize);
    sayText->SetKey(text.textKey);
    sayText->GetObject()->SetActive(true);
  }
}

void PlayerSayBubbleUI::ShowPicture(const Ref<Sprite>& picture) {
  saySprite->sprite = picture;
  saySprite->GetObject()->SetActive(bool(picture));
}

Routine PlayerSayBubbleUI::WaitThenHide() {
  co_await Until([this] { return Clock::Now() >= hideTimestamp; });
  // Set before the shrinking begins, so a message that comes during it pops the bubble up again
  // and starts a new wait.
  isVisable = false;
  hideTween.Restart();
}

void PlayerSayBubbleUI::ViedoLoopPointReached() { hideTimestamp = Clock::Now() + 0.2; }

void PlayerSayBubbleUI::Clear() {
  ShowPicture(nullptr);
  sayVideo->GetObject()->SetActive(false);
  sayVideo->Player()->Stop();
  sayText->GetObject()->SetActive(false);
  sayText->SetTextValue("");
}

}  // namespace game
