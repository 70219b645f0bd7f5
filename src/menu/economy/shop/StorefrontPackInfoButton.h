#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class ChatPreset;
class SpriteContainer;
class StorefrontPackVisualizer;
class UIButton;

// Explains a pack's hero or its emotes, and lets the hero be tried.
class StorefrontPackInfoButton : public Component {
  DESCRIBED(StorefrontPackInfoButton, Component)

 public:
  FIELD(packVisualizer, Ref<StorefrontPackVisualizer>);
  FIELD(infoButton, Ref<UIButton>);
  FIELD(tryButton, Ref<UIButton>);
  FIELD(chatPreset, Ref<ChatPreset>);
  FIELD(portraits, Ref<SpriteContainer>);  // for heroes without a film

  void OnVisualizationUpdated();
  void OnInfoClick();
  void OnTryClick();

  void OnCreate() override;

 private:
  void ExplainHero(const Text& heroId);
  void ShowEmotes();
};

}  // namespace game
