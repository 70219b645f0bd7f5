/*
 * Puts its object at the weighted mean of the members' positions, after dropping those whose
 * target is gone. Radius measures from that place, so its centre is as fresh as the last
 * OnLateFrame.
 */
#include "engine/graphics/rig/TargetGroup.h"

#include "engine/world/Transform.h"

namespace engine {

REGISTER(GroupMember);
REGISTER(TargetGroup);

void TargetGroup::Add(Transform* target, float weight, float radius) {
  GroupMember& member = members.Add({});
  member.target = target;
  member.weight = weight;
  member.radius = radius;
}

void TargetGroup::Remove(const Transform* target) {
  if (GroupMember* member = members.Find([&](const GroupMember& member) { return member.target == target; }))
    members.RemoveAt(int(member - members.begin()));
}

bool TargetGroup::IsEmpty() const {
  return !members.Find([](const GroupMember& member) { return bool(member.target); });
}

float TargetGroup::Radius() const {
  float radius = 0;
  for (const GroupMember& member : members)
    if (member.target)
      radius = std::max(radius, Distance(member.target->Position(), GetTransform()->Position()) + member.radius);
  return radius;
}

void TargetGroup::OnLateFrame() {
  // The loop below reads each target without a check, so the empty ones must go first.
  members.RemoveIf([](const GroupMember& member) { return !member.target; });
  Vector3 sum;
  float weight = 0;
  for (const GroupMember& member : members) {
    sum += member.target->Position() * member.weight;
    weight += member.weight;
  }
  // Weights 1 and 3 at x = 0 and 4 give 12 / 4 = 3; without any weight the object stays where it
  // is.
  if (weight > 0) GetTransform()->SetPosition(sum / weight);
}

}  // namespace engine
