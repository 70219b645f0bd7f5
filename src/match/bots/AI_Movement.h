#pragma once

#include "match/bots/AI_Module.h"
#include "match/bots/NavigationAgent.h"

namespace game {

// Walks a bot to a place, or after somebody.
class AI_Movement : public AI_Module {
 public:
  NavigationAgent Agent;
  bool HasDestination = false;
  Vector3 Destination;
  Vector3 Position;  // the hero's, as last seen
  float ArriveRadius = 0.5f;
  float StickLimit = 1;  // on each axis: less for slow steps

  Ref<Transform> FollowTarget() const { return m_FollowTarget; }
  void SetFollowTarget(Transform* target);
  void Head(Vector3 way);           // pushes the stick so, for now; but it looks where it steps
  bool CanLeap(Vector3 way) const;  // and land on something
  void SetDestination(Vector3 destination, float arriveRadius = 0.5f);
  void UnsetDestination();

  float DistanceSqr() const;        // level
  double TimeElapsed() const;       // since it set out
  double StuckTimeElapsed() const;  // -1 without a destination

 private:
  void OnInitialize() override;
  void OnUpdate() override;
  void StartMovement(Vector3 destination);
  void AgentRecalculate();
  void Anchor();  // the way anew, from where it really is
  void WriggleIfHanging();
  Vector3 OverGround(Vector3 way) const;
  Vector3 NearestGround() const;
  Vector3 AwayFromEdge(float margin) const;  // zero where none is so near
  void StepBack();
  bool IsAbyss(Vector3 place) const;
  bool IsOnWay(Vector3 place) const;
  bool IsObstacleAhead(Vector3 way) const;

  Ref<Transform> m_FollowTarget;
  Vector3 m_BackStep;        // the stick, while it steps back
  float m_GroundHeight = 0;  // where it last stood
  double destinitionSetTimestamp = 0, nextJumpCheck = 0, lastAgentRecalculate = 0, m_NextWriggle = 0, m_NextLook = 0;
};

}  // namespace game
