#include "match/rules/ModeManagerBase.h"

#include "engine/world/Scenes.h"
#include "match/net/Hook.h"
#include "match/net/NetworkCharacter.h"
#include "match/net/NetworkPlayer.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameModeSettings.h"
#include "match/rules/ModeEventsBase.h"
#include "match/rules/PlayerData.h"
#include "match/rules/SceneData.h"
#include "match/rules/SceneSettings.h"
#include "net/NetworkTime.h"

namespace game {

REGISTER(ModeManagerBase);

Ref<ModeManagerBase> ModeManagerBase::Inst() {
  if (*s_Inst && !(*s_Inst)->IsEnding()) return *s_Inst;
  for (const Ref<ModeManagerBase>& manager : Scenes::FindAll<ModeManagerBase>())
    if (!manager->IsEnding()) return *s_Inst = manager;
  return {};
}

void ModeManagerBase::OnCreate() {
  *s_Inst = this;
  MatchMaxDuration = GameModeFloatPair::Override(SceneSettings()->overrideGameplayDuration, GameplayMode(),
                                                 Settings()->MaxDuration);
  if (net::NetworkServer::IsActive()) SetMatchStatus(game::MatchStatus::Idle);
  ModeEventsBase::RaiseOnGameplayModeChanged(GameplayMode());
}

const Shared<GameModeSettings>& ModeManagerBase::Settings() const { return SceneData::Inst()->Mode()->Settings(); }
Shared<SceneSettings> ModeManagerBase::SceneSettings() const { return SceneData::Inst()->Settings(); }

// ---- Replicated values

void ModeManagerBase::SetMatchStatus(game::MatchStatus status) {
  if (Hook::AssignError() || status == m_MatchStatus) return;
  if (net::NetworkServer::IsActive()) m_StatusChangeTimestamp = net::NetworkTime::Time();
  PrevMatchStatus = m_MatchStatus;
  m_MatchStatus = status;
  ModeEventsBase::RaiseOnMatchStatusChange(status, PrevMatchStatus);
}

void ModeManagerBase::SetTargetScoreCoundown(double deadline) {
  if (Hook::AssignError() || deadline == m_TargetScoreCoundown) return;
  m_TargetScoreCoundown = deadline;
  ModeEventsBase::RaiseOnTargetScoreCoundownChange(deadline);
}

void ModeManagerBase::SetMaxPlayerScore(float score) {
  if (Hook::AssignError()) return;
  m_maxPlayerScore = score;
  ModeEventsBase::RaiseOnMaxScoreChanged();
}

void ModeManagerBase::SetMaxTeamScore(float score) {
  if (Hook::AssignError()) return;
  m_maxTeamScore = score;
  ModeEventsBase::RaiseOnMaxScoreChanged();
}

void ModeManagerBase::OnMatchStatusSync(game::MatchStatus status) {
  Hook::Apply([&] { SetMatchStatus(status); });
}
void ModeManagerBase::OnTargetScoreCoundownSync(double deadline) {
  Hook::Apply([&] { SetTargetScoreCoundown(deadline); });
}
void ModeManagerBase::OnMaxPlayerScoreSync(float score) {
  Hook::Apply([&] { SetMaxPlayerScore(score); });
}
void ModeManagerBase::OnMaxTeamScoreSync(float score) {
  Hook::Apply([&] { SetMaxTeamScore(score); });
}

double ModeManagerBase::ElapsedSinceStatusChange() const {
  return std::max(0.0, net::NetworkTime::Time() - m_StatusChangeTimestamp);
}

double ModeManagerBase::MatchTimeLeft() const {
  bool isTimed = m_MatchStatus == game::MatchStatus::Active &&
                 IsFlagSet(Settings()->causesToFinish, GameFinishCause::MaxDuration);
  double left = MatchMaxDuration - ElapsedSinceStatusChange();
  return isTimed && left > 0 ? left : kNoDeadline;
}

// ---- The end

void ModeManagerBase::ResetAllPlayerScores() {
  if (!net::HostOnly()) return;
  for (PlayerData& record : *PlayerData::Spawned) record.SetScore(Settings()->initialPlayerScore);
}

bool ModeManagerBase::DestroyCharacters() {
  if (!net::HostOnly()) return false;
  bool wereThere = false;
  for (PlayerData& record : *PlayerData::Spawned)
    if (Ref<NetworkCharacter> character = record.Character()) {
      Ref<Object> object = character->GetObject();
      character->NetworkDestroy();
      DestroyNow(object);
      wereThere = true;
    }
  return wereThere;
}

void ModeManagerBase::ExitMatch() {
  if (!net::HostOnly()) return;
  NetworkPlayer::Spawned->ForEachFromLast([](NetworkPlayer& player) { player.ServerKickOut(); });
}

void ModeManagerBase::Terminate() {
  if (!net::HostOnly()) return;
  DestroyCharacters();
  ResetAllPlayerScores();
  net::NetworkServer::Destroy(GetObject());
}

}  // namespace game
