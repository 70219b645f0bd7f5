/*
 * Offers the player's emotes and videos as buttons cloned from a template, each sending its id
 * through the chat. The list is filled at the start and again on inventory updates, and a button
 * once made stays, only shown or hidden.
 */
#include "menu/social/chat/GroupChatEmojiUI.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "menu/social/chat/GroupChatBaseUI.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/core/UIButtonBase.h"

namespace game {

REGISTER(GroupChatEmojiUI);

void GroupChatEmojiUI::OnSceneStart() {
  TesselManager::Inst()->Inventory->Emotes.OnUpdated.Add(this, &GroupChatEmojiUI::SpawnEmotes);
  SpawnEmotes();
}

void GroupChatEmojiUI::OnFirstFrame() {
  // The fresh buttons must be laid out before the scroll position is set.
  Canvas::UpdateNow();
  scrollRect->SetNormalizedPosition({1, 1});
}

void GroupChatEmojiUI::SpawnEmotes() {
  for (const ChatSpriteMessage& emote : preset->emotes)
    Offer(emote.itemId, emote.sprite, {this, [this, id = emote.mId] { chatUI->SendEmoji(id); }});
  for (const ChatVideoMessage& film : preset->videos)
    Offer(film.itemId, film.preview, {this, [this, id = film.mId] { chatUI->SendVideo(id); }});
  HideSwitchedOff();
}

void GroupChatEmojiUI::HideSwitchedOff() {
  for (const Ref<UIButtonBase>& button : spawned)
    button->GetObject()->SetActive(LocalPlayerInfo::OffersEmote(button->Name()));
}

void GroupChatEmojiUI::Offer(const Text& itemId, const Ref<Sprite>& picture, const Callback<>& send) {
  if (TesselManager::Inst()->Inventory->GetItemAmount(itemId, GD::ItemClass::EMOTE) <= 0) return;
  // The object's name serves as the key: an item that has a button is skipped, which makes
  // repeated calls of SpawnEmotes harmless. HideSwitchedOff reads the same name, so it mustn't be
  // changed elsewhere.
  if (spawned.Find([&](const Ref<UIButtonBase>& button) { return button->Name() == itemId; })) return;
  UIButtonBase& button = *spawned.Add(Clone(templateEmoji, templateEmoji->GetTransform()->Parent()));
  button.Get<Image>()->sprite = picture;
  button.onClickKadraEvent.Add(send);
  button.GetObject()->SetName(itemId);
}

}  // namespace game
