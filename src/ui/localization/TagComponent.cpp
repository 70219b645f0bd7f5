/*
 * Reads the tag of an object, taking Unassigned where it has no TagComponent.
 */
#include "ui/localization/TagComponent.h"

namespace game {

REGISTER(TagComponent);

Tag TagComponent::GetEditorTag(const Component& component) {
  Ref<TagComponent> tag = component.Get<TagComponent>();
  return tag ? tag->editorTag : Tag::Unassigned;
}

}  // namespace game
