#pragma once

#include "foundation/time/TaskContainer.h"
#include "menu/social/boards/LeaderboardVisualizer.h"
#include "models/TitleSettings.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

class DailyLeaderboardLabel;
class LeaderboardRewardVisualizer;
class TimeVisualizer;

// A board that starts anew in periods. Whoever stood high enough in the last one is offered his reward.
class PeriodLeaderboardVisualizer : public LeaderboardVisualizer, public ITaskListener {
  DESCRIBED(PeriodLeaderboardVisualizer, LeaderboardVisualizer)

 public:
  using Tier = LeaderboardSettings::LeaderboardReward;

  FIELD(prevToggle, Ref<UIToggle>);  // of the last period; in one group with that of the present one
  FIELD(timeVisualizer, Ref<TimeVisualizer>);
  FIELD(leaderboardRewardVisualizers, List<Ref<LeaderboardRewardVisualizer>>);

  // The player's own entry, if he has one, in this period and the last.
  std::optional<tessel::GetLeaderboardResponse> LatestEntry, PrevEntry;

  void FetchPlayerEntries();
  void CheckReadyToClaimRewards();

  void OnSceneStart() override;
  void OnSceneReady() override;
  void OnTesselReady() override;
  void OnVisualized() override;
  void TaskInvoke() override;

 protected:
  virtual const List<Tier>& Tiers() const = 0;
  virtual int LastClaimedVersion(const PlayerInfo& info) const = 0;
  virtual NotificationTag Tag() const = 0;
  virtual void ClaimRewards() = 0;
  virtual bool IsInView() const;
  virtual void OnPlayerEntryUpdated();

  template <class Operation>
  void Claim(Operation& operation);
  void OnLeaderboardReceived(const tessel::GetLeaderboardResponse& reply) override;

 private:
  const Tier* TierOf(std::optional<int> rank, uint32_t totalPlayerCount) const;
  void OnPeriodChosen(bool isPrevious);
  void OfferReward();
  void OnClaimed(const List<Shared<TheoreticalItem>>& items, const Shared<PlayerInfo>& playerInfo, int rank,
                 float percentage);

  bool m_IsReadyToClaim = false, m_IsClaiming = false;
  std::optional<tessel::GetLeaderboardResponse> m_Offered;  // another period may end before he answers
};

// Trophies won in a day.
class DailyLeaderboardVisualizer : public PeriodLeaderboardVisualizer {
  DESCRIBED(DailyLeaderboardVisualizer, PeriodLeaderboardVisualizer)

 public:
  FIELD(labels, List<Ref<DailyLeaderboardLabel>>);

 protected:
  const List<Tier>& Tiers() const override;
  int LastClaimedVersion(const PlayerInfo& info) const override;
  NotificationTag Tag() const override { return NotificationTag::Leaderboard_Daily_Reward; }
  void ClaimRewards() override;
  bool IsInView() const override;
  void OnPlayerEntryUpdated() override;
};

// Matches as the best player.
class MVPLeaderboardVisualizer : public PeriodLeaderboardVisualizer {
  DESCRIBED(MVPLeaderboardVisualizer, PeriodLeaderboardVisualizer)

 protected:
  const List<Tier>& Tiers() const override;
  int LastClaimedVersion(const PlayerInfo& info) const override;
  NotificationTag Tag() const override { return NotificationTag::Leaderboard_MVP_Reward; }
  void ClaimRewards() override;
};

}  // namespace game
