/*
 * Plays a clip into a borrowed render texture and, in an interface, shows that in a RawImage
 * fitted to the rect. SetClip leads to Refresh, which replaces the texture if the size differs and
 * may start playback; disabling pauses and gives the texture back. UIVideoPlayer overrides both
 * texture methods, so the picture follows each change. Every tenth frame it also pauses or resumes
 * by whether a corner of it is on the screen.
 */
#include "ui/windows/UIVideoPlayer.h"

#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/world/Clock.h"

namespace game {

REGISTER(VideoPlayerBase);
REGISTER(UIVideoPlayer);

void VideoPlayerBase::OnCreate() {
  Player()->OnError.Add(this,
                        [this](const Text& message) { Log::Error("[" + Name() + "] Video player error: " + message); });
}

void VideoPlayerBase::OnDisabled() {
  Player()->Pause();
  RemoveRenderTexture();
}

void VideoPlayerBase::SetClip(const Ref<VideoClip>& clip) {
  if (clip == Clip()) return;
  Player()->SetClip(clip);
  Refresh();
}

void VideoPlayerBase::Refresh() {
  Ref<VideoClip> clip = Clip();
  if (!clip) return RemoveRenderTexture();
  // A texture of the right size is kept. Otherwise the old one goes back before another is taken,
  // so that none is left unreturned.
  if (!rendTexture || rendTexture->width != clip->Width() || rendTexture->height != clip->Height()) {
    RemoveRenderTexture();
    SetRenderTexture(RenderTexture::Take(clip->Width(), clip->Height()));
  }
  // Otherwise it would show a former film, or whatever was in its memory.
  if (rendTexture) {
    const std::vector<Color32> pixels(size_t(rendTexture->width) * size_t(rendTexture->height), back);
    rendTexture->Write(0, 0, rendTexture->width, rendTexture->height,
                       {reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * sizeof(Color32)});
  }
  if (Player()->playOnCreation && Player()->IsActiveAndEnabled() && !Player()->IsPlaying()) Player()->Play();
}

void VideoPlayerBase::SetRenderTexture(const Ref<RenderTexture>& texture) {
  rendTexture = texture;
  Player()->target = texture;
}

void VideoPlayerBase::RemoveRenderTexture() {
  if (rendTexture) RenderTexture::Return(rendTexture);
  rendTexture = nullptr;
  Player()->target = nullptr;
}

// ---- In an interface

void UIVideoPlayer::SetRenderTexture(const Ref<RenderTexture>& texture) {
  VideoPlayerBase::SetRenderTexture(texture);
  Show(texture, aspectMode);
}

void UIVideoPlayer::RemoveRenderTexture() {
  VideoPlayerBase::RemoveRenderTexture();
  // The still stands in only while there is no clip. With a clip set, the image stays empty until
  // a texture arrives.
  Show(still && !Clip() ? still->texture : Ref<Texture>(), AspectMode::FitIn);
}

void UIVideoPlayer::SetStill(const Ref<Sprite>& sprite) {
  still = sprite;
  if (!Clip()) RemoveRenderTexture();
}

void UIVideoPlayer::Show(const Ref<Texture>& texture, AspectMode mode) {
  Ref<RawImage> image = Get<RawImage>();
  if (image) image->texture = texture;
  if (!texture) return;
  auto& rect = static_cast<UiRect&>(*GetTransform());
  // The first size is kept as the room to fit into, since the rect's present size may already be
  // the result of an earlier fit.
  if (initialSize.x <= 0) initialSize = rect.Size();
  Utility::AdjustRectSize(rect, mode, initialSize, float(texture->width) / float(texture->height));
}

void UIVideoPlayer::OnEachFrame() {
  if (Clock::Frames() % 10 != 0) return;
  auto& rect = static_cast<UiRect&>(*GetTransform());
  Ref<Canvas> canvas = Canvas::Of(rect);
  bool isSeen = UIUtility::CountCornersVisibleFrom(rect, canvas ? canvas->GetCamera() : Ref<Camera>()) > 0;
  bool wasSeen = std::exchange(isVisable, isSeen);
  if (!isSeen && Player()->IsPlaying()) Player()->Pause();  // also what has begun out of sight
  // Resuming needs the change from unseen to seen, so a film that something else paused in full
  // view stays paused.
  if (isSeen && !wasSeen && Player()->IsPaused()) Player()->Play();
}

int UIUtility::CountCornersVisibleFrom(const UiRect& rect, const Ref<Camera>& camera) {
  int count = 0;
  for (Vector3 corner : rect.WorldCorners()) {
    if (camera) corner = camera->WorldToScreen(corner);
    // The right and upper borders are exclusive. A rect that exactly fills the screen counts 1,
    // for its corner at 0, 0, which is enough for the caller. Without a camera the world corners
    // are taken as screen points.
    count += corner.x >= 0 && corner.x < float(Screen::Width()) && corner.y >= 0 && corner.y < float(Screen::Height());
  }
  return count;
}

}  // namespace game
