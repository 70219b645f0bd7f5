#include "devtools/selfplay/SelfPlayingClientTestGameplay.h"

#include "backend/client/TesselClient.h"
#include "backend/client/modules/Matchmaker.h"
#include "devtools/DevTools.h"
#include "devtools/selfplay/Tour.h"
#include "devtools/selfplay/Walker.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "foundation/prefs/PersistentValue.h"
#include "match/bots/AI_Controller.h"
#include "match/hero/Hero.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/history/AttackEventsHistory.h"
#include "match/rules/history/MatchEventsHistory.h"
#include "menu/economy/result/RewardResultUI.h"
#include "menu/shell/MenuManager.h"
#include "models/TitleSettings.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "telemetry/analytics/AnalyticsTracker.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/settings/GameSettings.h"

namespace game {

REGISTER(SelfPlayingClientTestGameplay);
REGISTER(SelfPlayingClientTestGameplay::Resolution);

namespace {

using Self = SelfPlayingClientTestGameplay;

constexpr float kSilence = -80;                    // dB
constexpr int kOften = 600, kSeldom = 6 * kOften;  // frames

template <class History>
void Forget() {
  if (History::HasInstanceCheck()) DestroyNow(Ref<Component>(History::Inst()));
}

Text Scores() {
  Text line = "| ";
  for (const auto& [id, team] : *Teams::Dict) line += Format("{0} | ", team->GetTotalScore());
  return line + Format(" {0}", int(ModeManagerBase::Inst()->ElapsedSinceStatusChange()));
}

}  // namespace

// ---- A client among many

void Self::OnAwake() {
  if (overrideHeadless) net::NetworkServer::OverrideHeadlessValue(isHeadless);
  NetworkCharacter::OnSpawned->Add(this, &Self::OnCharacterSpawned);
  Hero::OnSpawned->Add(this, &Self::OnSpawned);
  MenuManager::IsReady->AddListener({this, &Self::OnMenuReady}, true);
  ModeEventsBase::OnMatchStatusChange->Add(this, &Self::OnMatchStatusChange);
  ModeEventsBase::OnGameplayModeChanged->Add(this, &Self::OnGameplayModeChanged);
  TesselManager::Inst()->Client->Matchmaker->OnTicketUnassigned.Add(this, [this](const Shared<tessel::Ticket>& ticket) {
    if (debug && ticket)
      Log::Info(Format("Ticket cancelled, time elapsed: {0}", net::NetworkTime::ElapsedSinceUTC(ticket->timestamp)));
  });
  Scenes::OnActiveChanged->Add(this, [this](const Text&, const Text&) { OnActiveSceneChanged(); });
  OnActiveSceneChanged();
  App::OnQuitting->Add(this, [] { OnQuitting(); });

  if (DevTools::IsDeveloper()) return;
  if (disableDebugStackTraceInBuilds) Log::SetStacks(Log::Kind::Info, false);
  if (disableErrorStackTraceInBuilds)
    for (Log::Kind kind : {Log::Kind::Error, Log::Kind::Warning}) Log::SetStacks(kind, false);
}

void Self::OnFirstFrame() {
  if (setMatchesFinishedCount) MatchEventsHistory::MatchesFinished.SetValue(matchesFinishedCount);
  Start(SignIn());
}

Routine Self::SignIn() {
  while (!TesselManager::Inst()->IsReady.Value) {
    Walker::AnswerInterruption();
    co_await RealSeconds(0.5);
  }
}

void Self::OnActiveSceneChanged() {
  m_Results.Stop();
  if (disableCameras)
    for (const Ref<Camera>& camera : Scenes::FindAll<Camera>(WithInactive)) camera->SetEnabled(false);
  if (disableAudio && GameTools::GameSettings::HasInstanceCheck())
    for (const char* volume : {"Master Volume", "Music Volume", "SFX Volume"})
      GameTools::SoundSettings::Inst().SetFloat(volume, kSilence, true);
}

void Self::OnMenuReady(bool isReady) {
  if (!isReady) return;
  Log::Info("Menu Scene Ready, PlayerID: " + LocalPlayerInfo::PlayerID());
  if (PersistentBool isNamed(LocalPlayerInfo::PlayerID() + "_tag"); !isNamed) {
    TesselManager::Inst()->User->PostDisplayName("self_play_test_user");
    isNamed.SetValue(true);
  }
  OtherSettings& settings = *Title::Settings->Other.Value;
  settings.localFTUEMatchCount = 0;
  settings.startLocalMatchDelayFTUE = settings.startLocalMatchDelay;
}

std::filesystem::path Self::UserIndexesLocation() { return Files::DataFolder() / "test_users"; }

void Self::OnQuitting() {
  std::error_code ignored;
  if (std::optional<int> index = std::exchange(*userIndex, std::nullopt))
    std::filesystem::remove(UserIndexesLocation() / Format("user_{0}.tmp", *index).Str(), ignored);
}

void Self::OnDestroying() {
  MonoSingleton::OnDestroying();
  m_Thumbs.LetGo();
  if (!HasInstance()) OnQuitting();
}

// ---- The match

// Before the hero is complete, so that the brain hears of his superpower.
void Self::OnCharacterSpawned(NetworkCharacter* character) {
  Ref<PlayerData> record = character->Data();
  if (!net::NetworkServer::IsActive() || !record || record->Get<AI_Controller>()) return;
  record->GetObject()->AddComponent<AI_Controller>()->hero = character->Hero();
  character->IgnoreNetworkInput = true;
}

void Self::OnSpawned(Hero* hero) {
  if (disableRenderers)
    for (const Ref<Renderer>& renderer : hero->GetAllInChildren<Renderer>()) renderer->SetEnabled(false);
}

void Self::OnEachFrame() {
  net::NetworkServer::IsActive() ? m_Thumbs.LetGo() : m_Thumbs.Play();  // brains work on the host only
  if (debug && Clock::Frames() % kOften == 0) Report();
}

void Self::Report() const {
  if (setScreenResolution && (Screen::Width() != screenResolution.x || Screen::Height() != screenResolution.y))
    Screen::SetResolution(screenResolution.x, screenResolution.y);
  if (Clock::Frames() % kSeldom == 0) Log::Info(Format("RealTime Since Startup: {0}", Clock::Real()));
  if (ModeManagerBase::HasInstance()) Log::Info(Scores());
}

// The bots learn nothing from a test client.
void Self::OnGameplayModeChanged(GameplayMode mode) {
  if (debug) Log::Info(Format("Gameplay Mode changed: {0}", mode));
  Forget<MatchEventsHistory>();
  Forget<AttackEventsHistory>();
}

void Self::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status != MatchStatus::Active && status != MatchStatus::Finished) return;
  if (debug)
    Log::Info(Format("{0} {1} {2}, Matchmaking Duration : {3}", net::NetworkServer::IsActive() ? "Local" : "Online",
                     status == MatchStatus::Active ? "Match Started" : "Match Finished",
                     ModeManagerBase::Inst()->GameplayMode(), *AnalyticsTracker::MatchmakingDuration));
  if (status != MatchStatus::Finished) return;
  Tour::CountMatch();
  m_Results.Start(LeaveResults());
}

// The routine ends with the scene.
Routine Self::LeaveResults() {
  co_await Seconds(1);
  if (!GameUI::HasInstanceCheck()) co_return;
  Ref<FinalResultUI> result = GameUI::Inst()->GetInChildren<FinalResultUI>();
  Ref<RewardResultUI> reward = GameUI::Inst()->GetInChildren<RewardResultUI>();
  auto showsResult = [result] { return result->uiElement->IsVisible(); };
  co_await Until(showsResult);
  while (showsResult()) {
    co_await Walker::Press(result->continueButton, showsResult);
    co_await Seconds(0.5);
  }
  co_await Until([&] { return reward->uiElement->IsVisible(); });
  while (true) {
    co_await Walker::Press(reward->exitButton);
    co_await Seconds(0.5);
  }
}

}  // namespace game
