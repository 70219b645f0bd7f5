#pragma once

#include "engine/world/Scenes.h"
#include "foundation/core/Tools.h"

// Looking for components by class and by parts of their objects' names, whatever the case: one that matches is enough,
// and no parts at all let every name pass. Inactive objects are searched, too.
//   Tools::FindChild<Transform>(this, {"leg", "foot"})
namespace game::Tools {

bool MatchesName(const Text& name, const List<Text>& nameFragments);

template <class T>
List<Ref<T>> FilterComponents(List<Ref<T>> components, const List<Text>& nameFragments) {
  components.RemoveIf([&](const Ref<T>& component) { return !MatchesName(component->Name(), nameFragments); });
  return components;
}

// ---- In the active scene

template <class T>
List<Ref<T>> FindInSceneAll(Inactive inactive = WithInactive) {
  auto all = List<Ref<T>>::Empty();
  for (const Ref<Object>& root : Scenes::Roots()) all.Append(root->GetAllInChildren<T>(inactive));
  return all;
}
template <class T>
Ref<T> FindInScene(Inactive inactive = WithInactive) {
  for (const Ref<Object>& root : Scenes::Roots())
    if (Ref<T> found = root->GetInChildren<T>(inactive)) return found;
  return {};
}

template <class T>
List<Ref<T>> FindAll(const List<Text>& nameFragments = {}) {
  return FilterComponents(FindInSceneAll<T>(), nameFragments);
}
template <class T>
Ref<T> Find(const List<Text>& nameFragments = {}) {  // without fragments: in all scenes, but only active ones
  if (nameFragments.IsEmpty()) return Scenes::Find<T>();
  auto found = FindAll<T>(nameFragments);
  return found.IsEmpty() ? Ref<T>() : found.First();
}

// ---- Below and above a component, its own object first

template <class T>
List<Ref<T>> FindAllChilds(const Component* from, const List<Text>& nameFragments = {}) {  // once for each match
  auto below = from->GetAllInChildren<T>();
  if (nameFragments.IsEmpty()) return below;
  auto found = List<Ref<T>>::Empty();
  for (const Ref<T>& component : below)
    for (const Text& fragment : nameFragments)
      if (ContainsIgnoreCase(component->Name(), fragment)) found.Add(component);
  return found;
}
template <class T>
Ref<T> FindChild(const Component* from, const List<Text>& nameFragments = {}) {
  auto found = FilterComponents(from->GetAllInChildren<T>(), nameFragments);
  return found.IsEmpty() ? Ref<T>() : found.First();
}
template <class T>
List<Ref<T>> FindAllParents(const Component* from, const List<Text>& nameFragments = {}) {
  return FilterComponents(from->GetAllInParents<T>(), nameFragments);
}
template <class T>
Ref<T> FindParent(const Component* from, const List<Text>& nameFragments = {}) {
  auto found = FindAllParents<T>(from, nameFragments);
  return found.IsEmpty() ? Ref<T>() : found.First();
}

// The first of this exact name, depth first; with `debug` it is an error that there is none.
Ref<Transform> FindTransformViaName(const Ref<Transform>& parent, std::string_view name, bool debug = false);

// ---- Ending

// Leaves its parent at once, though it ends with the frame; a transform takes its object with it.
void SafeDestroy(const Ref<Object>& object);
void SafeDestroy(const Ref<Component>& component);

}  // namespace game::Tools
