#pragma once

#include "foundation/core/AutorefMono.h"

namespace game {

class ChatPreset;
class SpriteContainer;
class StorefrontPackVisualizer;
class UIButton;

// Explains a pack's hero or its emotes, and lets the hero be tried.
class StorefrontPackInfoButton : public AutorefMono {
  DESCRIBED(StorefrontPackInfoButton, AutorefMono)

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
