#pragma once

#include "engine/base/Event.h"
#include "foundation/core/MonoSingleton.h"
#include "match/rules/modes/football/InterceptBallAction.h"
#include "online/records/MatchTypes.h"

namespace game {

class DribblingBall;
class PlayerData;
struct IFootballEventRecord;

// A field's groundsman, on the host only: keeps a ball in play, gives heroes the reach of their roles, and tells all
// peers what happens to the ball.
class FootballFieldManager : public MonoSingleton<FootballFieldManager> {
  DESCRIBED(FootballFieldManager, MonoSingleton<FootballFieldManager>)

 public:
  static inline PerWorld<Event<>> OnKickOff;  // the ball is back in the middle

  FIELD(ballPrefab, Ref<BallController>);
  FIELD(ballSpawnPoint, Vector3);
  FIELD(interceptMaxJumpHeight, float) = 0.8f;
  FIELD(interceptMaxDistance, float) = 2.5f;
  FIELD(interceptTypes, InterceptType) = InterceptType::Feet | InterceptType::Head;
  FIELD(goalkeeperInterceptMaxJumpHeight, float) = 3;
  FIELD(goalkeeperInterceptMaxDistance, float) = 4;
  FIELD(goalkeeperInterceptTypes, InterceptType) = InterceptType::Feet | InterceptType::Head | InterceptType::Hands;

  void TrySpawnBallController();
  void ResetPositions();  // of the ball, for a kick-off
  void HoldUp();          // until everybody may run for it

  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  void DropWhenDue();
  void SetUp();
  void GiveRole(const Ref<PlayerData>& player, bool isKeeper) const;
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  void OnHeroSpawned(Hero* hero);
  void OnGoalkeeperChanged(int teamId, Ref<PlayerData> previous, Ref<PlayerData> current);
  void OnDribblerChanged(DribblingBall* state, Ref<Hero> hero);
  void OnBallEvent(BallController* ball, const IFootballEventRecord* record);

  double m_DropTime = 0;  // game time; 0: the ball is in play
};

}  // namespace game
