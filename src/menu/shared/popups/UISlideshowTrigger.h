/*
 * Describes slides as data that content fills in, and a trigger that shows them in order. A slide
 * has fields for both kinds of graphic, and its type decides which one is used.
 */
#pragma once

#include "engine/graphics/Sprite.h"
#include "engine/video/VideoClip.h"
#include "foundation/core/ResourceReference.h"
#include "ui/core/ActionTriggerBase.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class UISlideshowPopUp;

struct SlideshowSlide {
  enum class GraphicType { Sprite, Video };

  DESCRIBED(SlideshowSlide)
  FIELD(type, GraphicType) = GraphicType::Sprite;
  FIELD(sprite, Ref<Sprite>);
  // Read only when the type is Video, just as sprite is read only for Sprite.
  FIELD(video, VideoClipResource);
  FIELD(title, LocalizedKey);
  FIELD(description, LocalizedKey);

  void AddTo(UISlideshowPopUp& popup);
};
ENUM_NAMES(SlideshowSlide::GraphicType, Sprite, Video)

// Opens the slideshow with slides that content lists.
class UISlideshowTrigger : public ActionTriggerBase {
  DESCRIBED(UISlideshowTrigger, ActionTriggerBase)

 public:
  FIELD(slides, List<SlideshowSlide>);

  void Invoke() override;
};

}  // namespace game
