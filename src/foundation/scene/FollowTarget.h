#pragma once

#include "engine/world/Transform.h"
#include "foundation/core/Engine.h"

namespace game {

enum class AutoFindMethod { None, InChilds, InChildsOfRoot, InScene };
ENUM_NAMES(AutoFindMethod, None, InChilds, InChildsOfRoot, InScene)

// Keeps its object where another one is, axis by axis.
class FollowTarget : public Component {
  DESCRIBED(FollowTarget, Component)
  ORDER(100)  // after what it follows

 public:
  FIELD(target, Ref<Transform>);
  FIELD(autodFindMethod, AutoFindMethod) = AutoFindMethod::None;
  FIELD(targetName, Text);  // a part of the name will do, but not in the scene

  FIELD(interpolate, bool) = true;
  FIELD(followXDimension, bool) = true;
  FIELD(followYDimension, bool) = true;
  FIELD(followZDimension, bool) = true;
  FIELD(XLerpSpeed, float) = 30;
  FIELD(YLerpSpeed, float) = 30;
  FIELD(ZLerpSpeed, float) = 30;
  FIELD(offset, Vector3) = Vector3(0, 1, 0);
  FIELD(offsetScale, float) = 1;

  virtual void FindTarget();
  CALLABLE(SnapToTarget) void SnapToTarget() { Follow(Vector3(1)); }
  void Interpolate();

  void OnFirstFrame() override { FindTarget(); }
  void OnLateFrame() override;

 private:
  void Follow(Vector3 share);  // of the way
};

}  // namespace game
