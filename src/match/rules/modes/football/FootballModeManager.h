#pragma once

#include "match/rules/ModeManagerBase.h"

namespace game {

class Goalpost;

// A point for each goal, and a kick-off after it. Tells all peers who has the ball and who keeps the goals.
class FootballModeManager : public ModeManagerBase {
  DESCRIBED(FootballModeManager, ModeManagerBase)

 public:
  static constexpr double ROUND_RESET_DELAY = 4;  // seconds from a goal to the kick-off

  // From the match's beginning to its kick-off: by then the last bot may move, too.
  static double SecondsToKickOff(const GameModeSettings& rules);

  static Ref<FootballModeManager> Instance();  // none while another mode runs

  // 0 = nobody.
  uint8_t BlueGoalkeeperControllerId() const { return m_blueGoalkeeperControllerId; }
  void SetBlueGoalkeeperControllerId(uint8_t id);
  uint8_t RedGoalkeeperControllerId() const { return m_redGoalkeeperControllerId; }
  void SetRedGoalkeeperControllerId(uint8_t id);
  uint8_t GoalkeeperOf(uint8_t teamId) const;
  uint8_t BallOwnerControllerId() const { return m_ballOwnerControllerId; }
  void SetBallOwnerControllerId(uint8_t id);

  game::GameplayMode GameplayMode() const override { return game::GameplayMode::Football; }
  void OnActive() override;
  Ref<NetworkCharacter> SpawnCharacter(PlayerData* record) override;

  void OnFirstFrame() override;

 private:
  void OnGoalpostIsInsideValueChanged(Goalpost* goal);
  void LineUp(PlayerData& record);

  void OnBlueGoalkeeperControllerIdChange(uint8_t id);
  void OnRedGoalkeeperControllerIdChange(uint8_t id);
  void OnBallOwnerControllerIdChange(uint8_t id);

  double nextRoundStart = kNoDeadline;  // game time

  SyncVar<uint8_t> m_blueGoalkeeperControllerId{this, &FootballModeManager::OnBlueGoalkeeperControllerIdChange};
  SyncVar<uint8_t> m_redGoalkeeperControllerId{this, &FootballModeManager::OnRedGoalkeeperControllerIdChange};
  SyncVar<uint8_t> m_ballOwnerControllerId{this, &FootballModeManager::OnBallOwnerControllerIdChange};
};

}  // namespace game
