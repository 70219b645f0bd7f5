#pragma once

#include "foundation/core/MonoSingleton.h"

namespace engine {
class Image;
}  // namespace engine

namespace game {

class ChatPreset;
class GameplayChatButtonUI;
class UIButton;
class UIElement;
struct GestureEvent;

// The HUD's chat: a button that opens a panel of all texts and of the emotes that the player owns.
class GameplayChatController : public MonoSingleton<GameplayChatController> {
  DESCRIBED(GameplayChatController, MonoSingleton<GameplayChatController>)

 public:
  FIELD(preset, Ref<ChatPreset>);

  void OnClicked(uint16_t id);  // says it

  void OnCreate() override;
  void OnEnabled() override;

 private:
  void AddButtons();
  void OnGestureEvent(GestureEvent gesture);
  Routine ButtonUninteractable();
  void EndCoolDown();

  FIELD(uiElement, Ref<UIElement>);
  FIELD(chatButton, Ref<UIButton>);
  FIELD(emoteEtalon, Ref<GameplayChatButtonUI>);
  FIELD(videoEtalon, Ref<GameplayChatButtonUI>);
  FIELD(textEtalon, Ref<GameplayChatButtonUI>);
  FIELD(chatButtonImage, Ref<Image>);  // fills during the cool-down
};

}  // namespace game
