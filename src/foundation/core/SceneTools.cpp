/*
 * Holds the parts of the scene search that need no template, matching and walking by name, and the
 * two ways of ending an object.
 */
#include "foundation/core/SceneTools.h"

#include "engine/base/Log.h"

namespace game::Tools {

bool MatchesName(const Text& name, const List<Text>& nameFragments) {
  return nameFragments.IsEmpty() ||
         Exists(nameFragments, [&](const Text& fragment) { return ContainsIgnoreCase(name, fragment); });
}

Ref<Transform> FindTransformViaName(const Ref<Transform>& parent, std::string_view name, bool debug) {
  if (!parent || parent->Name() == name) return parent;
  Ref<Transform> found;
  // `debug` is not handed down, so a failed search is logged once by the outermost call, not by
  // each branch.
  for (Transform* child : parent->Children())
    if ((found = FindTransformViaName(child, name))) break;
  if (!found && debug) Log::Error(Text("Transform not found :") + name);
  return found;
}

void SafeDestroy(const Ref<Object>& object) {
  if (!object) return;
  object->GetTransform()->SetParent(nullptr);
  Destroy(object);
}

void SafeDestroy(const Ref<Component>& component) {
  // Any other component ends alone, and its object stays.
  if (component && component == component->GetTransform()) return SafeDestroy(component->GetObject());
  Destroy(component);
}

}  // namespace game::Tools
