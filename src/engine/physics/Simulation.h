#pragma once

#include "engine/physics/Joint.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/Touches.h"
#include "engine/world/Clock.h"

class btBroadphaseInterface;
class btCollisionConfiguration;
class btCollisionDispatcher;
class btCollisionObject;
class btDiscreteDynamicsWorld;
class btSequentialImpulseConstraintSolver;

namespace engine {

// One world's physics on Bullet. The components hold what was asked for, this takes it over and carries it out.
class Simulation {
 public:
  static inline PerWorld<Simulation> Current;
  Simulation();
  ~Simulation();

  Vector3 Gravity() const { return m_Gravity; }
  void SetGravity(Vector3 gravity);
  void ResetGravity();

  void Enter(Collider& collider);
  void Enter(RigidBody& body);
  void Enter(Joint& joint);
  void Leave(Collider& collider);
  void Leave(RigidBody& body);
  void Leave(Joint& joint);
  void MarkMoved(Collider& collider);
  void MarkMoved(RigidBody& body);

  void Step();
  void ShowBetweenSteps();
  void ShowLastStep();

  // For queries: with everything in its present place.
  btDiscreteDynamicsWorld& Updated();

  // Of a collider's shape, in its body's axes and scale 1.
  static BodyPose PoseIn(const RigidBody& body, const Collider& collider);

 private:
  static constexpr float kStep = float(engine::kStep);
  class BulletWorld;

  // Taking over
  void List(Collider& collider);
  void List(RigidBody& body);
  void TakeOver();
  void FindChanges();
  void Update(Collider& collider);
  void Update(RigidBody& body);
  void Build(RigidBody& body);
  void SetDepth(RigidBody& body);
  void Put(RigidBody& body, const BodyPose& pose);
  void Place(RigidBody& body, const BodyPose& pose);
  void Detach(Collider& collider);
  void Remove(btCollisionObject& object);
  void WakeNear(btCollisionObject& object);

  // A step
  void Push(RigidBody& body);
  void Carry(RigidBody& body);
  void Sweep(RigidBody& body);
  void Settle(RigidBody& body);
  void Write(RigidBody& body, const BodyPose& pose);

  std::vector<Collider*> m_Colliders, m_ChangedColliders;
  std::vector<RigidBody*> m_Bodies, m_ChangedBodies;  // parents first
  std::vector<Joint*> m_Joints;
  Touches m_Touches;
  Vector3 m_Gravity;
  double m_StepTime = 0;     // of the last one
  bool m_IsWriting = false;  // transforms move because bodies did
  bool m_IsSorted = true;
  bool m_AreBoxesOld = false;  // bodies have moved since queries could find them

  std::unique_ptr<btCollisionConfiguration> m_Configuration;
  std::unique_ptr<btCollisionDispatcher> m_Dispatcher;
  std::unique_ptr<btBroadphaseInterface> m_Broadphase;
  std::unique_ptr<btSequentialImpulseConstraintSolver> m_Solver;
  std::unique_ptr<BulletWorld> m_World;
  std::unique_ptr<btRigidBody> m_Ground;  // what joints without a second body hold on to
};

}  // namespace engine
