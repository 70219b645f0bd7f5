#pragma once

#include "engine/base/Event.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

// Tells, late in the frame, that its object has gained or lost children. A new order is no news.
class TransformChildrenChangeListener : public Component {
  DESCRIBED(TransformChildrenChangeListener, Component)

 public:
  Event<> onTransformChildrenChanged;

  static void AddListener(Object* go, const Callback<>& callback);
  static void RemoveListener(const Ref<Object>& go, const Callback<>& callback);  // it goes with the last

  void OnCreate() override { HaveChildrenChanged(); }
  void OnLateFrame() override;

 private:
  bool HaveChildrenChanged();

  int64_t m_Version = -1;
  uint32_t childInstanceIdSum = 0;
};

}  // namespace game
