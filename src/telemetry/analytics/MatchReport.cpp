/*
 * Sums up a finished match from the local player's point of view, for both analytics to send.
 * MatchReport::Of first rules out matches that are not reported, then fills in the player's own
 * record, and lets AddAccount and AddTeams add what comes from the account and from the teams.
 */
#include "telemetry/analytics/MatchReport.h"

#include "engine/world/Clock.h"
#include "foundation/math/MathX.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/MatchResult.h"
#include "match/rules/ModeManagerBase.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/FirstSteps.h"
#include "telemetry/analytics/AnalyticsTracker.h"

namespace game {
namespace {

// Without a TesselManager the trophies and friends stay 0. Friends are counted among the same ids
// that give realPlayers, one for each id on the friend list.
void AddAccount(MatchReport& report) {
  if (!TesselManager::HasInstanceCheck()) return;
  const TesselUserData& user = *TesselManager::Inst()->User;
  report.totalTrophies = user.TotalTrophies();
  for (const Text& id : *AnalyticsTracker::LastMatchUserIds)
    report.friendPlayers += user.Data.Value && user.Data.Value->friends.Contains(id);
}

// Scores are read as blue against red and swapped for a player of any other team. With blue at 3
// and red at 5, a red player gets 5 as his own score and 3 as the opposite one.
void AddTeams(MatchReport& report, uint8_t ownTeam) {
  report.hasTeams = true;
  report.teamScore = MathX::RoundToInt(Teams::GetTeam(Team::BLUE)->GetTotalScore());
  report.oppositeTeamScore = MathX::RoundToInt(Teams::GetTeam(Team::RED)->GetTotalScore());
  if (ownTeam != Team::BLUE) std::swap(report.teamScore, report.oppositeTeamScore);
}

}  // namespace

std::optional<MatchReport> MatchReport::Of(const MatchResultMessage& message) {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  // The null check has to stand before the question about the mode.
  if (*FirstSteps::TutorialMatch || !match || match->GameplayMode() == GameplayMode::Practice) return {};
  Ref<PlayerData> record = GameplayUtility::FindLocalRecord(message);
  if (!record) return {};
  // The duration runs from the loading of the scene, not from the moment the match became active.
  MatchReport report{.type = net::NetworkServer::IsActive() ? "Offline" : "Online",
                     .result = message.IsDraw()                              ? "Draw"
                               : GameplayUtility::IsWinner(message, *record) ? "Won"
                                                                             : "Lost",
                     .mode = EnumText(match->GameplayMode()),
                     .scene = Scenes::ActiveName(),
                     .heroId = record->HeroId(),
                     .score = MathX::RoundToInt(record->Score()),
                     .heroTrophies = record->Trophies(),
                     .realPlayers = AnalyticsTracker::LastMatchUserIds->Count(),
                     .heroLevel = record->Level(),
                     .isBestPlayer = message.mvpBonus.playerId == record->PlayerID(),
                     .duration = RoundEven(Clock::SinceSceneLoaded())};
  AddAccount(report);
  if (message.gameplayType == GameplayType::Team) AddTeams(report, record->TeamID());
  return report;
}

}  // namespace game
