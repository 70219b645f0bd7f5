/*
 * Shows a film or a still with a description. The setters return the pop-up, so that calls can be
 * chained up to Open. Close stops the player, empties it and unloads a film that was given as a
 * resource.
 */
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"

namespace game {

REGISTER(UIVideoDescriptionPopUp);

UIVideoDescriptionPopUp& UIVideoDescriptionPopUp::SetDescription(const Text& text) {
  descriptionText->SetTextValue(text);
  return *this;
}

UIVideoDescriptionPopUp& UIVideoDescriptionPopUp::SetVideo(const VideoClipResource& resource) {
  // Kept so that Close can unload it.
  videoResource = resource;
  bool exists = bool(Resources::Load<VideoClip>(resource.resourcePath));  // else the still shows, which is no fault
  return SetVideo(exists ? videoResource.Value() : nullptr);
}

UIVideoDescriptionPopUp& UIVideoDescriptionPopUp::SetVideo(const Ref<VideoClip>& clip) {
  videoPlayer->SetClip(clip);
  return *this;
}

UIVideoDescriptionPopUp& UIVideoDescriptionPopUp::SetStill(const Ref<Sprite>& sprite) {
  videoPlayer->SetStill(sprite);
  return *this;
}

void UIVideoDescriptionPopUp::Open() {
  UIPopupWindow::Open();
  videoPlayer->Player()->Play();
}

void UIVideoDescriptionPopUp::Close() {
  UIPopupWindow::Close();
  videoPlayer->Player()->Stop();
  videoPlayer->SetClip({});
  videoPlayer->SetStill({});
  // Unloads only after the player has let go of the clip. The member is emptied in the same step,
  // so a second Close doesn't unload it again.
  if (videoResource.IsSet()) std::exchange(videoResource, {}).Unload();
}

}  // namespace game
