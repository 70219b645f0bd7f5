#pragma once

#include <span>

#include "engine/world/Component.h"
#include "engine/world/Transform.h"

namespace engine {

class Scene;

// A named place in the scene that carries components, the transform first.
class Object final : public Tracked, public Lookup<Object> {
 public:
  ~Object() override;

  int Id() const { return m_Id; }
  const Text& Name() const { return m_Name; }
  void SetName(Text name) { m_Name = std::move(name); }
  int Layer() const { return m_Layer; }  // an index: Layers::Index("Hero")
  void SetLayer(int layer) { m_Layer = layer; }
  Transform* GetTransform() const { return m_Transform; }
  Object* GetObject() const { return const_cast<Object*>(this); }
  Text SceneName() const;  // empty for templates

  bool IsActive() const { return m_Active; }
  bool IsActiveInHierarchy() const { return m_ActiveInHierarchy; }
  void SetActive(bool active);
  bool IsEnding() const { return m_Marked; }  // marked for destruction, or closed

  template <class T>
  T* AddComponent() {
    static_assert(std::is_base_of_v<Component, T>);
    return static_cast<T*>(AddComponent(ClassOf<T>()));
  }
  Component* AddComponent(const ClassInfo& info);
  std::span<Component* const> Components() const { return m_Components; }

  const Object& LookupRoot_() const { return *this; }

 private:
  friend class Life;
  friend class Transform;
  friend class Scenes;
  Object() = default;

  Text m_Name;
  int m_Id = 0;
  int m_Layer = 0;
  Transform* m_Transform = nullptr;
  std::vector<Component*> m_Components;
  Scene* m_Scene = nullptr;  // of its root; none for templates
  bool m_Active = true;
  bool m_ActiveInHierarchy = false;
  bool m_Marked = false;
  bool m_Closed = false;
};

// Where something is made: below an object, or with none at the top level of the active scene.
struct Below {
  Below(std::nullptr_t = nullptr) {}
  Below(const Object* parent) : transform(parent ? parent->GetTransform() : nullptr) {}
  Below(const Component* parent) : transform(parent ? parent->GetTransform() : nullptr) {}
  template <class T>
  Below(const Ref<T>& parent) : Below(parent.Get()) {}

  Transform* transform = nullptr;
};

Object* NewObject(Text name = "", Below parent = {});

// At the end of the frame, or after so many seconds of game time; an object goes with all below it.
void Destroy(const Ref<Object>& object, double delay = 0);
void Destroy(const Ref<Component>& component, double delay = 0);
void DestroyNow(const Ref<Object>& object);
void DestroyNow(const Ref<Component>& component);

struct ClonePlace {
  ClonePlace(Below parent = {}) : parent(parent) {}  // the same local pose
  ClonePlace(Vector3 position, Quaternion rotation, Below parent = {})
      : parent(parent), worldPose(std::pair(position, rotation)) {}

  Below parent;
  std::optional<std::pair<Vector3, Quaternion>> worldPose;
};
Object* CloneObject(const Object& source, const ClonePlace& place, bool active);
// Null where the copy destroyed itself at once.
Component* CloneComponent(const Component& source, const ClonePlace& place, bool active);

namespace detail {

template <class T>
std::remove_const_t<T>* CloneAny(T& source, const ClonePlace& place, bool active) {
  if constexpr (std::is_same_v<std::remove_const_t<T>, Object>) {
    return CloneObject(source, place, active);
  } else {
    return static_cast<std::remove_const_t<T>*>(CloneComponent(source, place, active));
  }
}

}  // namespace detail

// A copy of an object with all below it, before its first hook filled with the source's described members. References
// inside the source point into the copy. A component's copy comes with a copy of its object.
//   Clone(ball);  Clone(ball, parent);  Clone(ball, position, rotation, parent);
template <class Source, class... Place>
auto Clone(const Source& source, const Place&... place) {
  return detail::CloneAny(*source, ClonePlace(place...), true);
}
// The same, switched off: fill it, then SetActive(true).
template <class Source, class... Place>
auto CloneInactive(const Source& source, const Place&... place) {
  return detail::CloneAny(*source, ClonePlace(place...), false);
}

}  // namespace engine
