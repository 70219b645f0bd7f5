#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

enum class Tag { Unassigned, SceneIndependent, Any };
ENUM_NAMES(Tag, Unassigned, SceneIndependent, Any)

// Says which registry of texts its object belongs to. Without one it is the scene's.
class TagComponent : public Component {
  DESCRIBED(TagComponent, Component)

 public:
  FIELD(editorTag, Tag) = Tag::Unassigned;

  static Tag GetEditorTag(const Component& component);
  static bool CompareEditorTag(const Component& component, Tag tag) {
    return tag == Tag::Any || tag == GetEditorTag(component);
  }
};

}  // namespace game
