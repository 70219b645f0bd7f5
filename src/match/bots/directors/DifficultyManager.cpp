/*
 * Chooses how hard the bots play, on the server only. Init runs once for each match: it finds the
 * mode's settings and then either gives the default bucket to all bots or follows the player. When
 * following, attack events are counted, and after each interval the coefficient is compared with a
 * target band and moves the stored bucket by one step at most. CurrentBucket turns the stored
 * index into one that fits the mode, and AssignSettings gives each bot the entry for its own
 * difficulty.
 */
#include "match/bots/directors/DifficultyManager.h"

#include "match/bots/AI_Controller.h"
#include "match/bots/AI_ModeSettingsPreset.h"
#include "match/bots/directors/TargetBand.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "models/ShippedData.h"
#include "models/TitleSettings.h"
#include "online/TesselManager.h"
#include "online/data/ServerSettings.h"
#include "online/data/Title.h"

namespace game {

REGISTER(DifficultyManager);

using net::NetworkServer;

void DifficultyManager::OnCreate() {
  ModeEventsBase::OnGameplayModeChanged->Add({this, [this](GameplayMode) { Init(); }});
}

void DifficultyManager::Init() {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  // The match is stored before anything else happens, which makes repeated calls harmless. It also
  // ends the recursion, since Init can reach AssignSettings, and that calls Init again.
  if (!match || std::exchange(m_Match, match) == match) return;
  if (!NetworkServer::IsActive()) return Destroy(Ref<Component>(this));
  // Without this, a second match would add the same handlers again and count each attack twice.
  StopListening();
  m_ModeSettings = FindModeSettings(match->GameplayMode());
  m_Target = TargetBand::Default(match->Settings()->targetDifficultyCoefficients);
  m_AiKoRate = m_AiKillRate = 1;
  // Neutral means that nobody's results are followed: the mode's default bucket is used and the
  // stored index is left alone.
  m_IsNeutral = NetworkServer::IsHeadless() || match->GameplayMode() == GameplayMode::Practice;
  m_IsNeutral ? AssignSettingsToAll() : FollowPlayer();
}

// The backend's, else the arena's, else those that the game brings along.
Shared<AI_ModeSettings> DifficultyManager::FindModeSettings(GameplayMode mode) const {
  if (auto server = Title::Settings->Server.Value)
    if (auto settings = AI_ModeSettings::Find(server->aiSettings, mode)) return settings;
  for (const Ref<AI_ModeSettingsPreset>& preset : presets)
    if (preset && preset->settings.Mode == mode) return Shared<AI_ModeSettings>::Make(preset->settings);
  auto shipped = FromJson<ServerSettings>(ShippedData::TitleData(GD::TitleDataKey::SERVER_SETTINGS));
  // May be null for a mode that isn't listed here either; CurrentBucket answers that with -1 and
  // no bot gets settings.
  return AI_ModeSettings::Find(shipped.aiSettings, mode);
}

void DifficultyManager::FollowPlayer() {
  AttackEventsHistory::OnAttackEvent->Add(this, &DifficultyManager::OnAttackEvent);
  ModeEventsBase::OnMatchStatusChange->Add(this, &DifficultyManager::OnMatchStatusChange);
  // At least 1, as the remainder below can't be taken by 0.
  int interval = std::max(checkDifficultyInterval, 1);
  int ahead = (LastDifficultyBucketChange - AttackEventsHistory::TotalAttackEventCount) % interval;
  // In C++ a remainder keeps the sign of its left side, hence the added interval. With an interval
  // of 10, the last change at 25 and 32 events so far, ahead is -7 and the next check comes after
  // 3 more events, at 35.
  nextCoefficientCheck = (ahead + interval) % interval;
  if (*AttackEventsHistory::IsReady) return UpdateCoefficients();
  // The history may still be loading, and UpdateCoefficients refuses to work before it is ready.
  AttackEventsHistory::OnReady->Add(this, &DifficultyManager::UpdateCoefficients);
}

void DifficultyManager::StopListening() {
  AttackEventsHistory::OnAttackEvent->Remove(this, &DifficultyManager::OnAttackEvent);
  AttackEventsHistory::OnReady->Remove(this, &DifficultyManager::UpdateCoefficients);
  ModeEventsBase::OnMatchStatusChange->Remove(this, &DifficultyManager::OnMatchStatusChange);
}

// ---- Which bucket

void DifficultyManager::OnAttackEvent(AttackEventsHistory::AttackEvent) {
  if (--nextCoefficientCheck > 0) return;
  nextCoefficientCheck = checkDifficultyInterval;
  UpdateCoefficients();
}

void DifficultyManager::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status != MatchStatus::Active || !m_Match) return;
  // The band is fitted when the match becomes active. The coefficients are updated when
  // FitToPlayers returns true and the history is ready; otherwise the next check uses the new
  // band.
  if (TargetBand::FitToPlayers(m_Target, m_Match->Settings()->targetDifficultyCoefficients) &&
      *AttackEventsHistory::IsReady)
    UpdateCoefficients();
  if (debug) Log::Info(Format("TargetDifficultyCoefficient is changed min: {0}, max: {1}", m_Target.min, m_Target.max));
}

void DifficultyManager::UpdateCoefficients() {
  if (!AttackEventsHistory::HasInstanceCheck()) return;
  if (!*AttackEventsHistory::IsReady) return Log::Error("EventsHistoryStorage Is Not Ready");
  if (m_IsNeutral) return AssignSettingsToAll();
  // Both rates look back over the same number of events as lies between two checks.
  m_AiKoRate = AttackEventsHistory::GetAIKnockOutRate(checkDifficultyInterval);
  m_AiKillRate = AttackEventsHistory::GetAIKillRate(checkDifficultyInterval);
  const OtherSettings& other = *Title::Settings->Other.Value;
  // During the first matches the index is fixed and the results don't move it, but the bots still
  // get their settings below.
  if (TesselManager::HasInstanceCheck() && MatchEventsHistory::MatchesStarted < other.localFTUEMatchCount)
    BucketIndex.SetValue(other.localFTUEMatchDifficultyIndex);
  else if (AttackEventsHistory::TotalAttackEventCount >= LastDifficultyBucketChange + checkDifficultyInterval)
    EvaluateBucket();
  AssignSettingsToAll();
}

void DifficultyManager::EvaluateBucket() {
  float coefficient = DifficultyCoefficient();
  if (debug)
    Log::Info(Format("DifficultyCoefficient = {0}, targt.min: {1}, target.max: {2}", coefficient, m_Target.min,
                     m_Target.max));
  int bucket = CurrentBucket();
  // Strict comparisons: a coefficient on either edge of the band changes nothing. The lowest
  // bucket can't be lowered, and the highest can't be raised.
  if (coefficient < m_Target.min && bucket > 0) {
    BucketIndex.SetValue(bucket - 1);
    if (debug) Log::Info(Format("lowering the ai difficulty bucket to {0}", bucket - 1));
  } else if (coefficient > m_Target.max && bucket >= 0 && bucket + 1 < m_ModeSettings->difficultyBuckets.Count()) {
    BucketIndex.SetValue(bucket + 1);
    if (debug) Log::Info(Format("upgrading the ai difficulty bucket to {0}", bucket + 1));
  }
  // Set even if the bucket stayed, so the next evaluation waits for a whole interval in either
  // case.
  LastDifficultyBucketChange.SetValue(AttackEventsHistory::TotalAttackEventCount);
}

// -1 where the mode has none. The stored index may stem from a mode with more.
int DifficultyManager::CurrentBucket() const {
  // A bucket of 0 or more thus also tells callers that m_ModeSettings is there.
  if (!m_ModeSettings || m_ModeSettings->difficultyBuckets.IsEmpty()) return -1;
  // A negative index means that none was chosen yet, so the mode's default is stored on first use,
  // although the method is const.
  if (!m_IsNeutral && BucketIndex < 0) BucketIndex.SetValue(m_ModeSettings->defaultBucketIndex);
  int wanted = m_IsNeutral ? m_ModeSettings->defaultBucketIndex : BucketIndex.Value();
  // Just the returned value is limited: a stored 5 in a mode with 3 buckets gives 2 and stays 5.
  // Once EvaluateBucket lowers it from there, 1 is stored.
  return std::clamp(wanted, 0, m_ModeSettings->difficultyBuckets.Count() - 1);
}

// ---- What a bot gets

bool DifficultyManager::AssignSettings(AI_Controller& ai) {
  // A bot may ask before the mode change was announced, so the match is set up here if need be.
  Init();
  int bucket = CurrentBucket();
  if (bucket < 0) return false;
  auto own = m_ModeSettings->difficultyBuckets[bucket].settings.Find(
      [&](const auto& settings) { return settings && settings->difficulty == ai.Difficulty(); });
  // True only if the bot's settings really changed. The caller has to raise OnSettingsChanged
  // then, as this method doesn't.
  return own && std::exchange(ai.settings, *own) != *own;
}

void DifficultyManager::AssignSettingsToAll() {
  // Bots that already had the right settings hear nothing, so this can be called after each check.
  for (AI_Controller& bot : *AI_Controller::Spawned)
    if (AssignSettings(bot)) bot.OnSettingsChanged.RaiseGuarded(bot.settings);
}

}  // namespace game
