#pragma once

#include <map>

#include "match/net/sync/NetworkTransform.h"

namespace game {

// A body whose 14 bones the host moves, shared with the settings of a hero's.
class Dancer : public Component {
  DESCRIBED(Dancer, Component)

 public:
  static constexpr int kBones = 14;
  struct Pose {
    Vector3 place;
    std::array<Quaternion, kBones> turns;
  };

  bool isResting = false;

  Pose Now() const;
  Pose At(double time) const;  // on the host, by its clock

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  List<Shared<TransformSynchSettings>> m_Bones;
  std::map<double, Pose> m_History;
  double m_Beat = 0;
};

}  // namespace game
