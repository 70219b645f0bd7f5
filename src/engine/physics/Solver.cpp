/*
 * Starts each joint from most of the impulses it carried in the last step, so that solving begins
 * near the answer. When Bullet has laid out the constraint rows, the stored impulses go into them;
 * after the iterations the new ones are saved in the joint's JointLoad, with the force and torque
 * they add up to. Each joint that has rows needs a JointLoad as its user pointer.
 */
#include "engine/physics/Solver.h"

#include <btBulletDynamicsCommon.h>

namespace engine {
namespace {

constexpr float kKept = 0.9f;  // of the last step's impulses

class Solver : public btSequentialImpulseConstraintSolver {
 public:
  BT_DECLARE_ALIGNED_ALLOCATOR();

 protected:
  void convertJoints(btTypedConstraint** joints, int count, const btContactSolverInfo& info) override {
    btSequentialImpulseConstraintSolver::convertJoints(joints, count, info);
    m_Joints = joints;
    m_Count = count;
    // A new load has 0 rows, so nothing is kept. If 5 rows became 6, only the first 3 start from
    // old impulses.
    EachJoint([this](JointLoad& load, btSolverConstraint* rows, int rowCount) {
      // Limits come and go: then only the first three rows, which hold the anchor, are still the same.
      int kept = rowCount == load.rows ? rowCount : std::min({rowCount, load.rows, 3});
      for (int i = 0; i < std::min(kept, JointLoad::kRows); ++i) Start(rows[i], load.impulses[i] * kKept);
    });
  }

  btScalar solveGroupCacheFriendlyFinish(btCollisionObject** bodies, int count,
                                         const btContactSolverInfo& info) override {
    // Must come before the base call, which empties the row pool.
    EachJoint([&](JointLoad& load, btSolverConstraint* rows, int rowCount) {
      load.rows = rowCount;
      btVector3 force(0, 0, 0), torque(0, 0, 0);
      for (int i = 0; i < rowCount; ++i) {
        btScalar impulse = rows[i].m_appliedImpulse;
        if (i < JointLoad::kRows) load.impulses[i] = impulse;
        // The lever arm of a force is no torque in the joint.
        if (rows[i].m_contactNormal1.isZero())
          torque += rows[i].m_relpos1CrossNormal * impulse;
        else
          force += rows[i].m_contactNormal1 * impulse;
      }
      load.force = force.length() / info.m_timeStep;
      load.torque = torque.length() / info.m_timeStep;
    });
    m_Count = 0;
    return btSequentialImpulseConstraintSolver::solveGroupCacheFriendlyFinish(bodies, count, info);
  }

 private:
  template <class Visit>
  void EachJoint(Visit visit) {
    // All joints share one pool in joint order, so row advances by each joint's count. A joint
    // without rows keeps its former load.
    for (int i = 0, row = 0; i < m_Count; ++i) {
      int rows = m_tmpConstraintSizesPool[i].m_numConstraintRows;
      if (rows > 0)
        visit(*static_cast<JointLoad*>(m_Joints[i]->getUserConstraintPtr()), &m_tmpSolverNonContactConstraintPool[row],
              rows);
      row += rows;
    }
  }

  // The bodies' solver velocities must get the impulse too, as the iterations only apply what they
  // add to m_appliedImpulse.
  void Start(btSolverConstraint& row, btScalar impulse) {
    impulse = std::clamp(impulse, row.m_lowerLimit, row.m_upperLimit);
    row.m_appliedImpulse = impulse;
    btSolverBody& a = m_tmpSolverBodyPool[row.m_solverBodyIdA];
    btSolverBody& b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
    a.internalApplyImpulse(row.m_contactNormal1 * a.internalGetInvMass(), row.m_angularComponentA, impulse);
    b.internalApplyImpulse(row.m_contactNormal2 * b.internalGetInvMass(), row.m_angularComponentB, impulse);
  }

  btTypedConstraint** m_Joints = nullptr;
  int m_Count = 0;
};

}  // namespace

std::unique_ptr<btSequentialImpulseConstraintSolver> MakeSolver() { return std::make_unique<Solver>(); }

}  // namespace engine
