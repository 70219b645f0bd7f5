#pragma once

#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

class ChatPreset;
class LocalizedTextMesh;
class UIVideoPlayer;

// What a hero says, in a bubble over it.
class PlayerSayBubbleUI : public Component {
  DESCRIBED(PlayerSayBubbleUI, Component)

 public:
  FIELD(sayText, Ref<LocalizedTextMesh>);

  void Say(uint16_t id);  // an unknown one: an empty bubble
  void Clear();

  void OnCreate() override;

 private:
  void ShowPicture(const Ref<Sprite>& picture);
  void Fill(const ChatPreset& preset, uint16_t id);
  Routine WaitThenHide();
  void ViedoLoopPointReached();

  FIELD(saySprite, Ref<Image>);
  FIELD(sayVideo, Ref<UIVideoPlayer>);
  FIELD(duraion, float) = 2;  // seconds that a text or picture stays
  FIELD(animationDuraion, float) = 0.15f;
  FIELD(defaultSize, Vector2) = Vector2(140, 140);
  FIELD(textSize, Vector2) = Vector2(200, 140);

  Tween showTween, hideTween;
  bool isVisable = false;
  double hideTimestamp = 0;  // game time
};

}  // namespace game
