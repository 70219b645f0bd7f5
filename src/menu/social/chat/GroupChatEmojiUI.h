#pragma once

#include "engine/base/Event.h"
#include "engine/world/Component.h"
#include "foundation/scene/SceneCallbacks.h"

namespace engine {
class ScrollView;
class Sprite;
}  // namespace engine

namespace game {

class ChatPreset;
class GroupChatBaseUI;
class UIButtonBase;

// A button for each emote that the player owns and has not switched off, which sends it to the chat.
class GroupChatEmojiUI : public Component, public ISceneStartListener {
  DESCRIBED(GroupChatEmojiUI, Component)

 public:
  FIELD(chatUI, Ref<GroupChatBaseUI>);
  FIELD(preset, Ref<ChatPreset>);
  FIELD(templateEmoji, Ref<UIButtonBase>);  // its image shows the emote
  FIELD(scrollRect, Ref<ScrollView>);

  void OnSceneStart() override;
  void OnFirstFrame() override;
  void OnEnabled() override { HideSwitchedOff(); }

 private:
  void SpawnEmotes();
  void HideSwitchedOff();
  void Offer(const Text& itemId, const Ref<Sprite>& picture, const Callback<>& send);

  List<Ref<UIButtonBase>> spawned;
};

}  // namespace game
