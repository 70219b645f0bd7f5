#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/video/VideoClip.h"
#include "foundation/core/ResourceReference.h"
#include "ui/core/ActionTriggerBase.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

// Opens the pop-up that explains with a film.
class VideoDescriptionTrigger : public ActionTriggerBase {
  DESCRIBED(VideoDescriptionTrigger, ActionTriggerBase)

 public:
  FIELD(videoResource, VideoClipResource);
  FIELD(still, Ref<Sprite>);  // shown where there is no film
  FIELD(title, LocalizedKey);
  FIELD(description, LocalizedKey);

  void Invoke() override;
};

}  // namespace game
