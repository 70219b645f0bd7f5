#pragma once

#include "foundation/core/ModuleBase.h"
#include "menu/social/rooms/RoomScreens.h"

namespace game {

class LocalizedText;
class RoomUI;

// What the room plays, and where.
class RoomVisualizerUI : public MonoModuleBase<RoomUI> {
  DESCRIBED(RoomVisualizerUI, Component)

 public:
  FIELD(modeImage, Ref<Image>);  // these three may be missing
  FIELD(modeText, Ref<LocalizedText>);
  FIELD(sceneImage, Ref<Image>);
  FIELD(modeSprites, Ref<SpriteContainer>);
  FIELD(sceneSprites, Ref<SpriteContainer>);
  FIELD(gameplaySettings, Ref<GameplaySettings>);

 protected:
  void OnInitialize() override;

 private:
  void Visualize(const Shared<RoomModel>& room);
};

}  // namespace game
