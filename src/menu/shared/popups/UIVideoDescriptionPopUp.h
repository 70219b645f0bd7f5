#pragma once

#include "foundation/core/ResourceReference.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {

// Explains one thing with a film that loops.
class UIVideoDescriptionPopUp : public UIPopupBase<UIVideoDescriptionPopUp> {
  DESCRIBED(UIVideoDescriptionPopUp, UIPopupWindow)

 public:
  FIELD(descriptionText, Ref<LocalizedText>);
  FIELD(videoPlayer, Ref<UIVideoPlayer>);

  UIVideoDescriptionPopUp& SetDescription(const Text& text);
  UIVideoDescriptionPopUp& SetVideo(const VideoClipResource& resource);  // unloaded when it closes
  UIVideoDescriptionPopUp& SetVideo(const Ref<VideoClip>& clip);
  UIVideoDescriptionPopUp& SetStill(const Ref<Sprite>& sprite);  // shown where there is no film

  void Open() override;
  void Close() override;

 private:
  VideoClipResource videoResource;
};

}  // namespace game
