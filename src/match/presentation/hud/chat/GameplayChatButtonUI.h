/*
 * Declares a button that owns its message through the common interface, so that a click needn't
 * know which kind it is.
 */
#pragma once

#include "match/presentation/hud/chat/ChatPreset.h"
#include "ui/core/UIButton.h"

namespace engine {
class Image;
}  // namespace engine

namespace game {

class LocalizedTextMesh;

// Says one message.
class GameplayChatButtonUI : public UIButton {
  DESCRIBED(GameplayChatButtonUI, UIButton)

 public:
  // Null until the first Visualize; a later one frees the former message.
  std::unique_ptr<IChatMessage> Current;

  void Visualize(const ChatSpriteMessage& message);
  void Visualize(const ChatVideoMessage& message);
  void Visualize(const ChatTextMessage& message);

  void OnCreate() override;

 private:
  void OnClick();

  // For emotes and films; text messages use the field below instead.
  FIELD(image, Ref<Image>);
  FIELD(text, Ref<LocalizedTextMesh>);
};

}  // namespace game
