#pragma once

#include <map>

#include "match/net/sync/NetworkTransform.h"

namespace game {

// A body of bones that the host moves and the clients show, with the settings of a hero's.
class Dancer : public Component {
  DESCRIBED(Dancer, Component)

 public:
  static constexpr int kBones = 14;
  struct Pose {
    Vector3 place;
    std::array<Quaternion, kBones> turns;
  };

  bool isResting = false;
  float speed = 1;
  std::map<double, Pose> history;  // on the host, by its clock

  void OnCreate() override;
  void OnEachFrame() override;

  Pose Now() const;
  Pose At(double time) const;  // on the host

 private:
  double m_Beat = 0;
};

}  // namespace game
