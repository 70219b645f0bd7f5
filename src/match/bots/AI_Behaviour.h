#pragma once

#include "match/bots/AI_Module.h"

namespace game {

class AI_Behaviour;

// Decides what a bot is after.
class AI_BehaviourBase : public AI_Module {
 public:
  virtual void StartAction(Routine action);  // see AI_Actions
  virtual void Reset() {}
};

// One thing that a bot can be about. Some states are entered by events, between two updates.
class AI_State : public Tracked {
 public:
  explicit AI_State(AI_Behaviour& behaviour) : Behaviour(behaviour) {}

  virtual void Start() {}
  virtual void Update() {}
  virtual void Finish() {}

 protected:
  AI_Controller& Manager() const;
  void Enter();
  void Leave();  // to idle
  void StandStill();

  AI_Behaviour& Behaviour;
};

// As long as an action lasts that somebody else has started.
class AI_CoroutineAction : public AI_State {
  using AI_State::AI_State;
  void Update() override;
  void Finish() override;
};

// A behaviour is in one of its states; when that gives up, it is idle, and decides anew.
class AI_Behaviour : public AI_BehaviourBase {
 public:
  AI_State* State() const { return m_State; }
  void SetState(AI_State* state);  // null: idle
  virtual AI_State& Idle() = 0;

  void StartAction(Routine action) override;
  void Reset() override { SetState(nullptr); }

 protected:
  void OnInitialize() override;
  void OnUpdate() override { m_State->Update(); }

 private:
  AI_State* m_State = nullptr;
  AI_CoroutineAction m_CoroutineAction{*this};
};

}  // namespace game
