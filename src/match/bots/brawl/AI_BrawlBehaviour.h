#pragma once

#include "match/bots/AI_States.h"

namespace game {

class AI_BrawlBehaviour;
class BrawlPointObject;

class AI_Brawl_Idle : public AI_State {
 public:
  explicit AI_Brawl_Idle(AI_BrawlBehaviour& behaviour);
  void Update() override;

 private:
  AI_BrawlBehaviour& m_Brawl;
};

// Walks to the points that lie about.
class AI_Brawl_CollectPoints : public AI_State {
 public:
  explicit AI_Brawl_CollectPoints(AI_Behaviour& behaviour);
  bool TryCollectPoints(BrawlPointObject* point);  // false for none, and for one too far away
  BrawlPointObject* FindNearest() const;           // at any distance, or null

  void Update() override;
  void Finish() override;

 private:
  void OnPointActivityChanged(BrawlPointObject* point);

  Ref<BrawlPointObject> target;
};

// Beats enemies, finishes off who is down, takes the points, and keeps them: the more a bot has, the sooner it runs.
class AI_BrawlBehaviour : public AI_Behaviour {
 public:
  AI_Brawl_Idle idle{*this};
  AI_Attacking attacking{*this};
  AI_RunToSafeSpot runToSafeSpot{*this};
  AI_RandomAction randomAction{*this};
  AI_Revive revive{*this};
  AI_ReviveTeammate reviveTeammate{*this};
  AI_Brawl_CollectPoints collectPoints{*this};

  AI_State& Idle() override { return idle; }

 private:
  void OnInitialize() override;
  void OnPlayerScoreChange(PlayerData* player, float score, float oldScore);
  void OnPlayerKnockedOut(const Hit& hit);
};

}  // namespace game
