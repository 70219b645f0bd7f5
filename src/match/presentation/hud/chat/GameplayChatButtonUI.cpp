/*
 * Makes a button out of a message: Visualize keeps a copy of it and shows its picture or text, and
 * a click hands the copy's id to the chat controller. Visualize must come before the first click,
 * which reads Current.
 */
#include "match/presentation/hud/chat/GameplayChatButtonUI.h"

#include "engine/canvas/Image.h"
#include "match/presentation/hud/chat/GameplayChatController.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(GameplayChatButtonUI);

void GameplayChatButtonUI::OnCreate() {
  UIButton::OnCreate();
  onClickKadraEvent.Add(this, &GameplayChatButtonUI::OnClick);
  // Buttons that show a picture can do without a text.
  if (text) LocalizedScene::Inst()->Register(text.Get());
}

void GameplayChatButtonUI::Visualize(const ChatSpriteMessage& message) {
  Current = std::make_unique<ChatSpriteMessage>(message);
  image->sprite = message.sprite;
}

void GameplayChatButtonUI::Visualize(const ChatVideoMessage& message) {
  Current = std::make_unique<ChatVideoMessage>(message);
  image->sprite = message.preview;
}

void GameplayChatButtonUI::Visualize(const ChatTextMessage& message) {
  Current = std::make_unique<ChatTextMessage>(message);
  // Needs the text field, as the other two overloads need the image.
  text->SetKey(message.textKey);
}

void GameplayChatButtonUI::OnClick() { GameplayChatController::Inst()->OnClicked(Current->Id()); }

}  // namespace game
