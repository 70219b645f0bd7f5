/*
 * Raises an event when an object gains or loses children. Each late frame compares the transform's
 * version, and only if that has moved, a sum over the children's ids. The component is added with
 * the first callback and destroyed with the last.
 */
#include "menu/shared/scroll/TransformChildrenChangeListener.h"

#include "engine/world/Object.h"
#include "engine/world/Transform.h"

namespace game {

REGISTER(TransformChildrenChangeListener);

void TransformChildrenChangeListener::AddListener(Object* go, const Callback<>& callback) {
  Ref<TransformChildrenChangeListener> listener = go->Get<TransformChildrenChangeListener>();
  // A component that is ending would take the new callback down with it.
  if (!listener || listener->IsEnding()) listener = go->AddComponent<TransformChildrenChangeListener>();
  listener->onTransformChildrenChanged.Add(callback);
}

void TransformChildrenChangeListener::RemoveListener(const Ref<Object>& go, const Callback<>& callback) {
  Ref<TransformChildrenChangeListener> listener = go ? go->Get<TransformChildrenChangeListener>() : nullptr;
  if (!listener) return;
  listener->onTransformChildrenChanged.Remove(callback);
  if (!listener->onTransformChildrenChanged.HasListeners()) DestroyNow(listener);
}

void TransformChildrenChangeListener::OnLateFrame() {
  if (HaveChildrenChanged()) onTransformChildrenChanged.Raise();
}

bool TransformChildrenChangeListener::HaveChildrenChanged() {
  int64_t version = GetTransform()->ChildrenVersion();
  if (std::exchange(m_Version, version) == version) return false;
  uint32_t sum = 0;
  for (const auto& child : GetTransform()->Children()) sum += uint32_t(child->Id());
  // Children 5 and 7 add up to 12 in either order, so sorting them raises nothing. The unsigned
  // sum may wrap around without harm to the comparison.
  return std::exchange(childInstanceIdSum, sum) != sum;
}

}  // namespace game
