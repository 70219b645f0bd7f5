#pragma once

#include "engine/canvas/RawImage.h"
#include "engine/graphics/Sprite.h"
#include "engine/video/VideoClip.h"
#include "engine/video/VideoPlayer.h"
#include "ui/widgets/AspectMode.h"

namespace engine {
class Camera;
}

namespace game {

// Lends the video player beside it a texture of its film's size, as long as both are on.
class VideoPlayerBase : public Component {
  DESCRIBED(VideoPlayerBase, Component)

 public:
  FIELD(back, Color) = Color(1, 1, 1, 0);  // fills it until the first picture is there

  Ref<VideoPlayer> Player() const { return Get<VideoPlayer>(); }
  Ref<VideoClip> Clip() const { return Player()->Clip(); }
  void SetClip(const Ref<VideoClip>& clip);
  void Refresh();

  virtual void SetRenderTexture(const Ref<RenderTexture>& texture);
  virtual void RemoveRenderTexture();

  void OnCreate() override;
  void OnEnabled() override { Refresh(); }
  void OnDisabled() override;

 private:
  Ref<RenderTexture> rendTexture;
};

// Shows it on the raw image beside it, and pauses while that can't be seen.
class UIVideoPlayer : public VideoPlayerBase {
  DESCRIBED(UIVideoPlayer, VideoPlayerBase)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(aspectMode, AspectMode) = AspectMode::None;
  FIELD(still, Ref<Sprite>);  // shown, whole, while there is no film

  void SetStill(const Ref<Sprite>& sprite);
  void SetRenderTexture(const Ref<RenderTexture>& texture) override;
  void RemoveRenderTexture() override;

  void OnEachFrame() override;

 private:
  void Show(const Ref<Texture>& texture, AspectMode mode);

  bool isVisable = false;
  Vector2 initialSize = Vector2(-1);
};

namespace UIUtility {

int CountCornersVisibleFrom(const UiRect& rect, const Ref<Camera>& camera);  // none: it lies over the screen

}  // namespace UIUtility
}  // namespace game
