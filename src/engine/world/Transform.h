#pragma once

#include <span>

#include "engine/base/Maths.h"
#include "engine/world/Component.h"

namespace engine {

enum class Space { World, Self };

// Mirrors poses elsewhere, as physics does.
class TransformWatcher {
 public:
  // Somebody has moved the transform or what is above it. Comes once until the transform is read again.
  virtual void OnMoved() = 0;

 private:
  friend class Transform;
  TransformWatcher* m_Next = nullptr;
};

// Place, rotation and size of an object, relative to its parent's. World scale is the product of the scales: no shear.
class Transform : public Component {
  DESCRIBED(Transform, Component)

 public:
  Vector3 Position() const { return World().position; }
  Quaternion Rotation() const { return World().rotation; }
  Vector3 EulerAngles() const { return engine::EulerAngles(Rotation()); }
  Vector3 WorldScale() const { return World().scale; }
  void SetPosition(Vector3 position);
  void SetRotation(Quaternion rotation);
  void SetEulerAngles(Vector3 degrees) { SetRotation(Euler(degrees)); }
  void SetPose(Vector3 position, Quaternion rotation);

  virtual Vector3 LocalPosition() const { return localPosition; }
  Quaternion LocalRotation() const { return localRotation; }
  Vector3 LocalEulerAngles() const { return engine::EulerAngles(localRotation); }
  virtual Vector3 LocalScale() const { return localScale; }
  virtual void SetLocalPosition(Vector3 position);
  void SetLocalRotation(Quaternion rotation);
  void SetLocalEulerAngles(Vector3 degrees) { SetLocalRotation(Euler(degrees)); }
  void SetLocalScale(Vector3 scale);

  Vector3 Right() const { return Rotation() * Vector3::Right(); }
  Vector3 Up() const { return Rotation() * Vector3::Up(); }
  Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
  Vector3 ToWorld(Vector3 point) const;  // full pose
  Vector3 ToLocal(Vector3 point) const;
  Vector3 DirectionToWorld(Vector3 direction) const { return Rotation() * direction; }  // rotation only
  Vector3 DirectionToLocal(Vector3 direction) const { return Inverse(Rotation()) * direction; }
  void LookAt(Vector3 point, Vector3 up = Vector3::Up());
  void Turn(Vector3 euler, Space space = Space::Self);
  Matrix4 WorldMatrix() const;

  Transform* Parent() const { return m_Parent; }
  Transform* Root() const;
  std::span<Transform* const> Children() const { return m_Children; }
  Transform* Child(int index) const;
  int ChildCount() const { return int(m_Children.size()); }
  Ref<Transform> FindChild(std::string_view path) const;  // "Body/Head"
  bool IsBelow(const Transform* other) const;             // itself included

  // Last child of its new parent; none means top level. Keeps its place in the world, or else its local pose.
  void SetParent(Transform* parent, bool keepPlace = true);
  int SiblingIndex() const;
  void SetSiblingIndex(int index);
  void MoveToFirst() { SetSiblingIndex(0); }
  void MoveToLast() { SetSiblingIndex(INT_MAX); }
  int ChildrenVersion() const { return m_ChildrenVersion; }  // grows with each change of them

  void Watch(TransformWatcher& watcher);
  void Unwatch(TransformWatcher& watcher);

 protected:
  virtual const ClassInfo& ChildClass() const;  // the transform of objects that are made below
  void Touch();                                 // its place in the world changed

 private:
  friend class Life;
  struct WorldPose {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
  };
  const WorldPose& World() const {
    if (!m_IsFresh) Refresh();
    return m_World;
  }
  void Refresh() const;
  std::vector<Transform*>& Siblings() const;
  void Detach();

  FIELD(localPosition, Vector3);
  FIELD(localRotation, Quaternion);
  FIELD(localScale, Vector3) = Vector3(1);

  Transform* m_Parent = nullptr;
  std::vector<Transform*> m_Children;
  int m_ChildrenVersion = 0;
  mutable WorldPose m_World;
  mutable bool m_IsFresh = false;
  TransformWatcher* m_Watchers = nullptr;
};

}  // namespace engine
