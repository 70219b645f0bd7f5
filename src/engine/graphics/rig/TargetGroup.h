#pragma once

#include "engine/world/Component.h"

namespace engine {

struct GroupMember {
  DESCRIBED(GroupMember)
  FIELD(target, Ref<Transform>);
  FIELD(weight, float) = 1;
  FIELD(radius, float) = 0;
};

// Its object stands in the weighted centre of its members.
class TargetGroup : public Component {
  DESCRIBED(TargetGroup, Component)
  ORDER(150)

 public:
  void Add(Transform* target, float weight = 1, float radius = 0);
  void Remove(const Transform* target);
  bool IsEmpty() const;
  float Radius() const;  // of the sphere around its centre that holds all members

  void OnLateFrame() override;

 private:
  FIELD(members, List<GroupMember>);
};

}  // namespace engine
