#pragma once

#include "foundation/math/RandomDrop.h"
#include "foundation/time/CoroutineX.h"
#include "match/bots/AI_Module.h"

namespace game {

// Fights: goes after a target and hits it, and carries it to a place where it is lost once it is down.
class AI_Attack : public AI_Module {
 public:
  enum class AttackType { Punch, Headbutt, JumpKick, PowerPunch };
  enum class AttackState { None, Attack, Kill };

  explicit AI_Attack(Component* host) : m_Current(host) {}

  bool AggressiveMode = false;  // hits whoever comes near, too
  RandomDrop<AttackType> AttackTypes{
      {AttackType::Punch, AttackType::Headbutt, AttackType::JumpKick, AttackType::PowerPunch}, {1, 0.15f, 0.1f, 0.15f}};
  Ref<Hero> Target;
  bool TryToKill = false;  // it

  AttackState State() const { return m_State; }  // follows the target's health
  void SetState(AttackState state);
  double TimeSinceStateChanged() const;

  void SetTarget(Hero* target, bool tryToKill);
  void UpdateAttackTypes();                                // only what its hero has learnt
  bool TryAttackTarget(Vector3 place, bool punchAllowed);  // whether it was near enough, and time to
  virtual Ref<Hero> FindEnemyToAttack();

 private:
  void OnInitialize() override;
  void OnUpdate() override;
  void HitWhoeverIsNear();
  void Press(AttackType type);
  Routine Attack();
  Routine Kill();
  void OnIgnoreChanged(Hero* hero, bool isIgnored);

  AttackState m_State = AttackState::None;
  double stateChangeTimestamp = 0, nextHitTime = 0;
  CoroutineX m_Current;
};

}  // namespace game
