/*
 * Keeps the tree of transforms and their poses in the world. Local values are what is stored;
 * Refresh() derives the world pose from the parent's and caches it, and a change calls Touch(),
 * which marks the cached poses from there down as stale and tells the watchers. Setters for world
 * values convert into the parent's space and end in the local ones. SetParent() moves a transform
 * between sibling lists, which are a parent's children or a scene's roots.
 */
#include "engine/world/Transform.h"

#include "engine/base/Log.h"
#include "engine/world/Life.h"

namespace engine {

REGISTER(Transform);

namespace {

// A scale of 0 inverts to 0.
Vector3 Unscaled(Vector3 v, Vector3 scale) {
  return Vector3::Each([](float part, float by) { return by == 0 ? 0 : part / by; }, v, scale);
}

}  // namespace

void Transform::Refresh() const {
  if (m_Parent) {
    const WorldPose& parent = m_Parent->World();
    // Scale first, then rotation, then position: below an unturned parent at x = 10 with scale 2,
    // a local x of 1 lies at 12.
    m_World.position = parent.position + parent.rotation * (parent.scale * LocalPosition());
    m_World.rotation = parent.rotation * localRotation;
    m_World.scale = parent.scale * LocalScale();
  } else {
    m_World = {LocalPosition(), localRotation, LocalScale()};
  }
  m_IsFresh = true;
}

// What is stale has only stale ones below it.
void Transform::Touch() {
  // Refreshing a transform takes its parent's pose first, so nothing fresh lies below a stale one
  // and the walk can end here. Several changes before the next read therefore reach the watchers
  // once.
  if (!m_IsFresh) return;
  m_IsFresh = false;
  for (TransformWatcher* watcher = m_Watchers; watcher; watcher = watcher->m_Next) watcher->OnMoved();
  for (Transform* child : m_Children) child->Touch();
}

void Transform::Watch(TransformWatcher& watcher) {
  watcher.m_Next = std::exchange(m_Watchers, &watcher);
  // Touch() passes over stale transforms, so the pose is brought up to date here; otherwise the
  // next move would go unnoticed.
  World();
}

void Transform::Unwatch(TransformWatcher& watcher) {
  // Walks over the links, not the watchers, so the first one needs no case of its own. A watcher
  // that isn't in the list changes nothing.
  for (TransformWatcher** at = &m_Watchers; *at; at = &(*at)->m_Next)
    if (*at == &watcher) {
      *at = watcher.m_Next;
      return;
    }
}

void Transform::SetPosition(Vector3 position) {
  if (!m_Parent) return SetLocalPosition(position);
  const WorldPose& parent = m_Parent->World();
  // Undoes Refresh() in reverse order: for a parent at x = 10 with scale 2, a world x of 12
  // becomes (12 - 10) / 2 = 1. On an axis where the parent's scale is 0, the result is 0.
  SetLocalPosition(Unscaled(Inverse(parent.rotation) * (position - parent.position), parent.scale));
}

void Transform::SetRotation(Quaternion rotation) {
  SetLocalRotation(m_Parent ? Inverse(m_Parent->Rotation()) * rotation : rotation);
}

void Transform::SetPose(Vector3 position, Quaternion rotation) {
  SetPosition(position);
  SetRotation(rotation);
}

void Transform::SetLocalPosition(Vector3 position) {
  localPosition = position;
  Touch();
}

void Transform::SetLocalRotation(Quaternion rotation) {
  // Normalized each time, so that rounding doesn't add up when Turn() multiplies again and again.
  localRotation = Normalized(rotation);
  Touch();
}

void Transform::SetLocalScale(Vector3 scale) {
  localScale = scale;
  Touch();
}

Vector3 Transform::ToWorld(Vector3 point) const {
  const WorldPose& world = World();
  return world.position + world.rotation * (world.scale * point);
}

Vector3 Transform::ToLocal(Vector3 point) const {
  const WorldPose& world = World();
  return Unscaled(Inverse(world.rotation) * (point - world.position), world.scale);
}

void Transform::LookAt(Vector3 point, Vector3 up) { SetRotation(Look(point - Position(), up)); }

void Transform::Turn(Vector3 euler, Space space) {
  // Multiplying on the right turns about the transform's own axes, on the left about those of the
  // world.
  if (space == Space::Self)
    SetLocalRotation(localRotation * Euler(euler));
  else
    SetRotation(Euler(euler) * Rotation());
}

Matrix4 Transform::WorldMatrix() const {
  const WorldPose& world = World();
  return Matrix4::Pose(world.position, world.rotation, world.scale);
}

Transform* Transform::Root() const {
  const Transform* root = this;
  while (root->m_Parent) root = root->m_Parent;
  return const_cast<Transform*>(root);
}

Transform* Transform::Child(int index) const {
  if (index < 0 || index >= ChildCount()) ThrowIndexFault(index, ChildCount());
  return m_Children[size_t(index)];
}

Ref<Transform> Transform::FindChild(std::string_view path) const {
  // For "Arm/Hand" the name is "Arm", and the search goes on in that child with "Hand". The first
  // child of that name decides; a later one of the same name isn't tried.
  std::string_view name = path.substr(0, path.find('/'));
  for (Transform* child : m_Children)
    if (child->Name().View() == name)
      return name.size() == path.size() ? Ref(child) : child->FindChild(path.substr(name.size() + 1));
  return {};
}

bool Transform::IsBelow(const Transform* other) const {
  // Starts at the transform itself, so SetParent() also refuses to put one below itself.
  for (const Transform* at = this; at; at = at->m_Parent)
    if (at == other) return true;
  return false;
}

const ClassInfo& Transform::ChildClass() const { return ClassOf<Transform>(); }

std::vector<Transform*>& Transform::Siblings() const {
  // Needs a parent or a scene; callers check this first, since an object can have neither.
  return m_Parent ? m_Parent->m_Children : GetObject()->m_Scene->roots;
}

void Transform::Detach() {
  if (!m_Parent && !GetObject()->m_Scene) return;
  std::erase(Siblings(), this);
  if (m_Parent) ++m_Parent->m_ChildrenVersion;
  m_Parent = nullptr;
}

void Transform::SetParent(Transform* parent, bool keepPlace) {
  if (parent == m_Parent) return;
  if (parent && parent->IsBelow(this)) {
    Log::Error("\"" + Name() + "\" can't be put below \"" + parent->Name() + "\": that is a part of it.");
    return;
  }
  // Read before the links change, since the pose follows from the old parent.
  WorldPose place = World();
  // Without a new parent it becomes a root of the scene it is already in.
  Scene* scene = parent ? parent->GetObject()->m_Scene : GetObject()->m_Scene;
  // Comes before the new parent and scene are set, because Siblings() finds the old list through
  // the old ones.
  Detach();
  m_Parent = parent;
  if (scene != GetObject()->m_Scene) Life::Current->SetScene(*GetObject(), scene);
  if (parent || scene) Siblings().push_back(this);
  if (parent) ++parent->m_ChildrenVersion;
  // Needed even if the place isn't kept: the local values stay, but under another parent they mean
  // another world pose.
  Touch();
  if (keepPlace) {
    SetPose(place.position, place.rotation);
    SetLocalScale(parent ? Unscaled(place.scale, parent->WorldScale()) : place.scale);
  }
  Life::Current->UpdateActivity(*GetObject());
}

int Transform::SiblingIndex() const {
  if (!m_Parent && !GetObject()->m_Scene) return 0;
  const auto& siblings = Siblings();
  return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Transform::SetSiblingIndex(int index) {
  if (!m_Parent && !GetObject()->m_Scene) return;
  auto& siblings = Siblings();
  std::erase(siblings, this);
  // Clamped after the removal, so the size no longer counts this one: among three siblings, index
  // 9 becomes 2, the last place.
  siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
  if (m_Parent) ++m_Parent->m_ChildrenVersion;
}

}  // namespace engine
