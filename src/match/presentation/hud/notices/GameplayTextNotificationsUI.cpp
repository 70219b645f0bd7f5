/*
 * Puts the match's large texts on the screen: waiting and starting, seconds left, the leader,
 * scores and the time until respawn. They share topTextNotification, apart from the hourglass and
 * a saved goal that finds the top free, so each path either replaces the text shown or schedules
 * its own after it. What is up is recognised by comparing label 0 with a remembered key or text,
 * so the two must be kept in step. Texts that would meet the kill cam are delayed through
 * TaskMaster.
 */
#include "match/presentation/hud/notices/GameplayTextNotificationsUI.h"

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "foundation/math/MathX.h"
#include "foundation/time/EveryFrames.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/Teams.h"
#include "match/presentation/camera/SuperCoolEffect.h"
#include "match/presentation/hud/GameplayUI.h"
#include "match/presentation/hud/ShownName.h"
#include "match/presentation/hud/notices/ExtendedUINotification.h"
#include "match/presentation/hud/score/GameplayTimerUI.h"
#include "match/presentation/hud/score/PointIcon.h"
#include "match/presentation/sound/GameplaySfxManager.h"
#include "match/presentation/visuals/LocalTeamColorManager.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/rules/modes/race/RaceCheckpoint.h"
#include "match/rules/modes/race/RaceModeEvents.h"
#include "online/records/GameModeSettings.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/UITimerText.h"

namespace game {

REGISTER(GameplayTextNotificationsUI);

namespace {

// The kill cam comes first.
float AfterKillCam() {
  // The effect's whole length, counted from now, and a margin of 0.15; 0 when the scene has no
  // such effect.
  return SuperCoolEffect::HasInstanceCheck() ? SuperCoolEffect::Inst()->effectDuration + 0.15f : 0;
}

}  // namespace

void GameplayTextNotificationsUI::OnInitialize() {
  ModeEventsBase::OnMatchStatusChange->Add(this, &GameplayTextNotificationsUI::OnMatchStatusChange);
  NetworkCharacter::OnDestroyed->Add(this, &GameplayTextNotificationsUI::OnCharacterDestroyed);
  Hero::OnSpawned->Add(this, &GameplayTextNotificationsUI::OnHeroSpawned);
  ModeEventsBase::OnTeamScoreChange->Add(this, &GameplayTextNotificationsUI::OnTeamScoreChange);
  ModeEventsBase::OnPlayerScoreChange->Add(this, &GameplayTextNotificationsUI::OnPlayerScoreChange);
  ModeEventsBase::OnTargetScoreCoundownChange->Add(this, &GameplayTextNotificationsUI::OnTargetScoreCoundownChange);
  ModeEventsBase::OnGameplayModeChanged->Add(this, &GameplayTextNotificationsUI::OnGameplayModeChanged);
  FootballModeEvents::OnFootbalEvent->Add(this, &GameplayTextNotificationsUI::OnFootbalEvent);
  RaceModeEvents::OnPlayerReachedCheckpoint->Add(this, &GameplayTextNotificationsUI::OnPlayerReachedCheckpoint);
  // The mode may be known already and its event gone by; without this call the flags would wait
  // for the next change.
  if (ModeManagerBase::HasInstance()) OnGameplayModeChanged(ModeManagerBase::Inst()->GameplayMode());
}

void GameplayTextNotificationsUI::OnGameplayModeChanged(GameplayMode) {
  textNotifications = ModeManagerBase::Inst()->Settings()->showTextNotifications;
}

void GameplayTextNotificationsUI::ShowOnTop(const Text& text, float duration) {
  topTextNotification->Hide();
  topTextNotification->Clear();
  topTextNotification->SetLabelText(text, 0).Show(duration);
}

// Goes by the text, since scores share the label with other notices. An empty remembered text
// means no score yet, and must not match an empty label.
bool GameplayTextNotificationsUI::IsShowingScore() const {
  return topTextNotification->Element()->IsVisible() && !lastScoredTextValue.IsEmpty() &&
         topTextNotification->labels[0]->GetTextValue() == lastScoredTextValue;
}

Text GameplayTextNotificationsUI::SetTeamColor(const Text& text, uint8_t teamId) {
  // Other ids stay uncoloured. The colour is the one the local player sees for that team, which
  // need not match its id.
  if (teamId != Team::BLUE && teamId != Team::RED) return text;
  return SetRichColor(text, LocalTeamColorManager::IsBlue(teamId) ? blueColorCode : redColorCode);
}

// ---- How far the match is

void GameplayTextNotificationsUI::OnMatchStatusChange(MatchStatus status, MatchStatus) {
  if (status == MatchStatus::Finished) hourglassNotification->Hide();  // nobody comes back now
  bool isWaiting = status == MatchStatus::WaitingForPlayers;
  if (isWaiting || status == MatchStatus::Preparation) {
    if (isWaiting && ModeManagerBase::Inst()->GameplayMode() == GameplayMode::Practice) return;
    topTextNotification->Hide();
    // So long a time keeps it up until a later status takes it down below.
    topTextNotification->SetLabelKey(isWaiting ? waitingForPlayers : startingIn, 0).Show(999);
  } else if (const Text& key = topTextNotification->labels[0]->DictKey();
             key == waitingForPlayers.key || key == startingIn.key) {
    // Hides only the two texts from above: another may have taken the label since, and that one
    // stays.
    topTextNotification->Hide();
  }
}

void GameplayTextNotificationsUI::OnEachFrame() {
  if (timeLeftNotified || !EveryFrames(60) || !IsFlagSet(textNotifications, GameplayTextNotification::TimerSecondsLeft))
    return;
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  if (!manager || manager->MatchTimeLeft() >= manager->Settings()->notifyOnSecondsLeft) return;
  timeLeftNotified = true;
  constexpr int kRounding = 5;  // it is looked up about once a second, and some join later
  // Rounded up to fives, then capped. With a limit of 30, 29.4 left gives 5 * 6 = 30, and who
  // joins at 17.2 reads 20. With a limit of 32, 31.5 left gives 35, which the cap makes 32.
  const int left = kRounding * int(std::ceil(manager->MatchTimeLeft() / kRounding));
  const int seconds = std::min(left, manager->Settings()->notifyOnSecondsLeft);
  Text number = "<size=65>" + LocalizationOrder::FixOrder(seconds) + "</size>";
  ShowOnTop(Format(Localization::Count(XSecondsLeft.key, seconds), number), 1.5f);
  if (manager->Settings()->displayTimer == DisplayTimerSettings::OnlyAfterSecondsLeftNotification) {
    Ref<GameplayTimerUI> timer = Manager()->timerUI;
    TaskMaster::AddDelayed({timer.Get(), [timer] { timer->SetTimerDisplay(true); }},
                           topTextNotification->defaultDuraton);
  }
  timeLeftSfx.Play();
  if (GameplaySfxManager::HasInstanceCheck()) GameplaySfxManager::Inst()->EndGameStarted();
}

void GameplayTextNotificationsUI::OnTeamScoreChange(Team*, float, float) {
  if (!IsFlagSet(textNotifications, GameplayTextNotification::LeadingTeamChanged)) return;
  const Shared<Team>*first = Teams::Dict->Find(Team::BLUE), *second = Teams::Dict->Find(Team::RED);
  // Up to 0.05 apart counts as a tie and leaves winningTeam alone: 10 to 10.04 says nothing, and a
  // team that leads again after a tie isn't announced twice.
  if (!first || !second || std::abs((*first)->GetTotalScore() - (*second)->GetTotalScore()) <= 0.05f) return;
  uint8_t leader = Teams::GetID(ModeManagerBase::Inst()->GetHighestScoredTeam());
  if (std::exchange(winningTeam, leader) == leader) return;
  const LocalizedKey& color = LocalTeamColorManager::IsBlue(leader) ? blue : red;
  Text word = LocalizationOrder::FixOrder(color.Value().ToUpper());
  Text text = Format(XIsLeading.Value(), SetTeamColor(word, leader));
  // The score that brought the lead is read first. But the crown's comes each second, for as long as it is worn.
  if (IsShowingScore() && ModeManagerBase::Inst()->GameplayMode() != GameplayMode::Crown)
    topTextNotification->Schedule().SetLabelText(text).SetDuration(2);
  else
    ShowOnTop(text, 2);
}

void GameplayTextNotificationsUI::OnTargetScoreCoundownChange(double deadline) {
  if (deadline == ModeManagerBase::kNoDeadline) {  // a thief was in time
    // The label is compared first, since a later text may have replaced the countdown and must not
    // be hidden in its stead.
    if (!m_CountdownText.IsEmpty() && topTextNotification->labels[0]->GetTextValue() == m_CountdownText)
      topTextNotification->Hide();
    return;
  }
  float score;
  uint8_t leader = Teams::GetID(Teams::GetHighestScoredTeam(score));
  bool isWinning = leader == Teams::LocalTeam();
  Text text = Localization::Translate(isWinning ? "Winning, hold points!" : "We are losing, hurry up!");
  topTextNotification->Clear();
  // Remembered with its colour codes, just as the label gets it, or the comparison above would
  // fail.
  m_CountdownText = SetTeamColor(text, leader);
  topTextNotification->SetLabelText(m_CountdownText, 0).Show(3);
}

// ---- Scores

void GameplayTextNotificationsUI::OnPlayerScoreChange(PlayerData* player, float score, float oldScore) {
  if (!ModeManagerBase::HasInstance()) return;
  // The local player's change is handled in every mode; others are told of only in football, and
  // only when their score rises.
  if (player->IsControlledLocally()) return OnLocalPlayerScored(score - oldScore);
  if (ModeManagerBase::Inst()->GameplayMode() != GameplayMode::Football || score <= oldScore) return;
  Text text = SetRichColor(Format(ScoredAGoalKey.Value(), ShownName(*player)),
                           player->TeamID() == Teams::LocalTeam() ? blueColorCode : redColorCode);
  // The text is finished now and captured by value, so the player isn't needed any more when it
  // shows.
  TaskMaster::AddDelayed({this, [=, this] { ShowOnTop("<size=50>" + text + "</size>"); }}, AfterKillCam());
}

void GameplayTextNotificationsUI::OnLocalPlayerScored(float gain) {
  // A loss wipes the sum, so a gain right after it starts from its own value.
  if (gain < 0) lastScoredTime = lastScoredValue = 0;
  // Smaller gains are dropped, not saved up.
  if (gain < 0.9f) return;
  float points = Tools::Round(gain);
  // The window counts from the last gain, so it slides: single points at 10, 11 and 12 seconds
  // read 1, 2 and 3, while one at 13.5 starts from 1 again.
  if (Clock::Now() - lastScoredTime < 1.5) points += lastScoredValue;
  lastScoredValue = points;
  lastScoredTime = Clock::Now();
  GameplayMode mode = ModeManagerBase::Inst()->GameplayMode();
  Text icon = PointIcon(mode);
  if (icon.IsEmpty()) return;
  if (mode == GameplayMode::Football)
    return ShowScoredNotification(icon + " " + GoalScoredKey.Value() + " " + icon, 1.5f, AfterKillCam());
  Text text = "+";
  constexpr int kMostIcons = 50;  // the host may say any number
  // 3 points give a plus and three icons, 200 give fifty; the crown gives one icon for any gain.
  int icons = mode == GameplayMode::Crown ? 1 : std::min(MathX::ToInt(points), kMostIcons);
  for (int i = 0; i < icons; ++i) text += icon;
  ShowScoredNotification(text, 1.5f, SuperCoolEffect::IsPlayingNow() ? AfterKillCam() : 0);
}

// Of two scores in quick succession the second text, with their sum, takes the first one's place.
void GameplayTextNotificationsUI::ShowScoredNotification(const Text& text, float duration, float delay) {
  // The delayed call comes back with 0, so whether the top is busy is asked when the text is due,
  // not now.
  if (delay > 0.02f) {
    TaskMaster::AddDelayed({this, [=, this] { ShowScoredNotification(text, duration, 0); }}, delay);
    return;
  }
  // Must be worked out before the next line: IsShowingScore compares with lastScoredTextValue, and
  // once that holds the new text, an older score on show would count as busy.
  bool isBusy = topTextNotification->Element()->IsVisible() && !IsShowingScore();
  lastScoredTextValue = text;
  if (isBusy)
    topTextNotification->Schedule().SetLabelText(text).SetDuration(duration);
  else
    ShowOnTop(text, duration);
}

// With his place there, and its medal.
void GameplayTextNotificationsUI::OnPlayerReachedCheckpoint(Ref<PlayerData> player, Ref<RaceCheckpoint> checkpoint,
                                                            int reward) {
  // The place is the reward's position in the checkpoint's list: with 10, 5 and 3, a reward of 5
  // has index 1 and place 2. An unlisted reward gives 0, and nothing is shown.
  const int place = checkpoint ? checkpoint->scoreRewards.IndexOf(int16_t(reward)) + 1 : 0;
  if (place <= 0 || !player || !player->IsControlledLocally()) return;
  const Text text = Format("<sprite name=flag> #{0} <sprite name=rank_{0}>", place);
  ShowScoredNotification(LocalizationOrder::FixOrder(text), 1.5f, 0);
}

void GameplayTextNotificationsUI::OnFootbalEvent(FootballEventType type, Ref<PlayerData> player) {
  if (type != FootballEventType::GoalInterception || !player || !player->IsControlledLocally()) return;
  // A text already on top isn't cut short: the save is scheduled behind it. If the top is free,
  // topNotification, a separate element, shows it.
  if (topTextNotification->Element()->IsVisible()) {
    topTextNotification->Schedule().SetLabelText(GoalSaveKey.Value()).SetDuration(1.5f);
  } else {
    topNotification->Clear();
    topNotification->SetLabelKey(GoalSaveKey, 0).Show(1.5f);
  }
}

// ---- The local hero is gone

void GameplayTextNotificationsUI::OnCharacterDestroyed(NetworkCharacter* character) {
  Ref<ModeManagerBase> manager = ModeManagerBase::Inst();
  if (!manager || !character->IsControlledLocally()) return;
  const GameModeSettings& settings = *manager->Settings();
  // The hourglass needs a match active for over a second, a mode that respawns during play and a
  // delay above 1.
  if (manager->MatchStatus() != MatchStatus::Active || manager->ElapsedSinceStatusChange() <= 1 ||
      !IsFlagSet(settings.whenToRespawnCharacters, MatchStatus::Active) || settings.respawnDelay <= 1)
    return;
  Callback<> show{this, [this, seconds = settings.respawnDelay] { ShowHourglass(seconds); }};
  if (SuperCoolEffect::IsPlayingNow())
    TaskMaster::AddDelayed(show, 1.2);
  else
    show();
}

// The hourglass is late after a kill cam.
void GameplayTextNotificationsUI::OnHeroSpawned(Hero* hero) {
  // With a delay of 5, shown 1.2 late, it would run until 6.2, though the hero may be back at 5.
  if (hero->Character()->IsControlledLocally()) hourglassNotification->Hide();
}

void GameplayTextNotificationsUI::ShowHourglass(float seconds) {
  hourglassNotification->Show(seconds);
  hourglassTimer->Begin(seconds);
}

}  // namespace game
