#pragma once

#include <memory>

class btSequentialImpulseConstraintSolver;

namespace engine {

// What a joint carried in the last step.
struct JointLoad {
  static constexpr int kRows = 6;
  float impulses[kRows] = {};  // the next step starts from them: standing heroes drift half as far
  int rows = 0;
  float force = 0, torque = 0;
};

// Bullet's plain solver with joints that remember their loads.
std::unique_ptr<btSequentialImpulseConstraintSolver> MakeSolver();

}  // namespace engine
