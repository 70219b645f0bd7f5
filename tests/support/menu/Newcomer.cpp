/*
 * Plays the game from whatever the screen shows at the moment. PlayUntil alternates between Act
 * and a short run of game time until the caller's condition holds or its glances run out. Act
 * looks for things in a fixed order, from the log-in and pop-ups down to the screen's own button,
 * and the first match ends its turn. See adds new sights to the story and lets the test step in
 * through beforeTap. Conditions and actions run in the world of `me`, while m_Test moves time for
 * everyone.
 */
#include "support/menu/Newcomer.h"

#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/rules/ModeManagerBase.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "net/NetworkServer.h"
#include "onboarding/steps/spotlight/UITutorialManager.h"
#include "onboarding/tutorial/TutorialManager.h"
#include "support/menu/Pupil.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"

namespace game {
namespace {

constexpr double kGlance = 0.3;  // s
constexpr int kMostGlances = 500;

const UITutorialStep* SpotlightStep() {
  bool isOn = UITutorialManager::HasInstanceCheck() && UITutorialManager::Inst()->IsPlaying();
  return isOn ? UITutorialManager::Inst()->Step() : nullptr;
}

bool IsOpen(const Ref<UIPopup>& popup) { return popup && popup->IsOpen(); }
bool IsLoading() { return UILoadingWindow::HasInstanceCheck() && UILoadingWindow::Inst()->IsVisible(); }

}  // namespace

int Newcomer::Step() {
  return me->In([] { return FirstSteps::Index.Value(); });
}

// The condition is asked before Act, so one that already holds costs no tap. 500 glances of 0.3 s
// make 150 s of game time, and the waits inside Act come on top. A fatal failure only leaves the
// function it happened in, so the loop must look for it.
void Newcomer::PlayUntil(const std::function<bool()>& test) {
  for (int glance = 0; glance < kMostGlances && !testing::Test::HasFatalFailure() && !me->In(test); ++glance) {
    me->In([this] { Act(); });
    m_Test.Run(kGlance);
  }
  ASSERT_TRUE(me->In(test)) << "Lost in step " << Step() << " on " << me->CurrentScreen().Str() << " after" << story;
}

void Newcomer::PlayUntilStep(int index) {
  PlayUntil([=, this] { return Step() >= index; });
}

void Newcomer::PlayUntilSpot(const std::string& caption) {
  // The caption is given without the "#" of its key: "spot_claim" matches "#spot_claim".
  PlayUntil([&] { return SpotlightStep() && SpotlightStep()->caption.key == Text("#" + caption); });
}

void Newcomer::See(const std::string& sight) {
  // Only a direct repeat is dropped: Home, Home is told once, but Home, Shop, Home three times.
  if (std::exchange(m_LastSight, sight) == sight) return;
  story += " " + sight;
  if (beforeTap) beforeTap(sight);
}

// True means that the path was there at first, not that it was tapped. Act then ends its turn, and
// a tap held back here can be tried at the next glance.
bool Newcomer::TapIfThere(std::string_view path, const std::string& sight) {
  if (!me->Find(path)) return false;
  const bool wasLoading = IsLoading();  // the log-in lies above that
  m_Test.Run(kGlance);                  // it may be coming or going
  const Text screen = me->CurrentScreen();
  // beforeTap may change the screen in here, so cover is judged afterwards and the path is sought
  // once more. Tap would fail the test on something covered or gone.
  if (me->Find(path)) See(sight);
  // By what has come meanwhile.
  bool isCovered = IsOpen(UIPopup::Main()) || IsLoading() != wasLoading || me->CurrentScreen() != screen;
  if (me->Find(path) && !isCovered) me->Tap(path);
  return true;
}

void Newcomer::Act() {
  if (TapIfThere("LogIn/Guest", "login")) return;
  if (IsLoading()) return;
  if (AnswerPopUp()) return;
  if (TutorialManager::HasInstanceCheck()) return PassTutorial();
  if (TapIfThere("Earnings/Exit", "earnings") || TapIfThere("Result/Continue", "result")) return;
  if (ModeManagerBase::HasInstance()) return PlayMatch();
  if (me->Find("Body/Next/Anywhere")) return void(TapIfThere("Body/Next/Hint", "guide"));
  if (SpotlightStep()) return FollowSpotlight();
  if (PresentBoxScene::HasInstanceCheck()) return OpenPresent();
  if (TapIfThere("FirstHero/Pick", "picked") || TapIfThere("FirstHero/Middle", "pick")) return;
  const std::string screen = me->CurrentScreen().Str();
  if (screen != "Reward" && TapIfThere("InviteFriendsOffer/Close", "invite")) return;
  if (!staysInTeam && TapIfThere("Side/Leave", "team")) return;
  const char* button = screen == "Home"     ? "Bottom/Play"
                       : screen == "Modes"  ? "Body/Action"
                       : screen == "Reward" ? "Next"
                                            : "Head/Back";
  if (std::string_view(button) == "Head/Back" && me->Find(screen + "/WayBack")) See("way_back");
  // On "Search", or with no screen, he only lets time pass.
  if (screen != "Search" && !screen.empty()) TapIfThere(screen + "/" + button, screen);
}

bool Newcomer::AnswerPopUp() {
  if (IsOpen(UIPopup::Dark()) && !IsOpen(UIPopup::Main())) {
    m_Test.Run(kGlance);
    See("name");
    me->Type(UIPopup::Dark()->inputField->Name().View(), "Robin");
    me->TapText("Save");
    return true;
  }
  if (!IsOpen(UIPopup::Main())) return false;
  m_Test.Run(2 * kGlance);  // a new question takes no tap
  See("popup");
  if (!IsOpen(UIPopup::Main())) return true;  // it was answered by time
  me->Tap(*UIPopup::Main()->GetAllInChildren<UIPopupButtonBase>(ActiveOnly).Last()->Get<UiRect>());
  return true;
}

void Newcomer::FollowSpotlight() {
  const UITutorialStep& step = *SpotlightStep();
  const std::string sight = step.caption.key.Str().substr(1);
  m_Test.Run(1.2);
  // The step may have ended during the wait, so its address is compared before anything more is
  // read from it.
  if (IsOpen(UIPopup::Main()) || SpotlightStep() != &step) return;
  EXPECT_TRUE(me->Shows(step.caption.key.View())) << sight;
  ASSERT_TRUE(step.position && step.position->IsActiveAndEnabled()) << sight << " points at nothing";
  EXPECT_LT(Distance(UITutorialManager::Inst()->CirclePosition(), step.Goal()), 25) << sight;
  See(sight);
  if (SpotlightStep() == &step && !IsOpen(UIPopup::Main())) me->Tap("Spotlight/Opening");
}

void Newcomer::PassTutorial() {
  See("tutorial");
  if (tutorial == Skipped) {
    TapIfThere("Front/Skip", "skip");
  } else if (tutorial == Played && !TutorialManager::IsTutorialFinished) {
    Pupil pupil(m_Test);
    ASSERT_TRUE(pupil.PlayUntil([] { return TutorialManager::IsTutorialFinished.Value(); }, 180));
    pupil.LetGo();
  } else if (Clock::SinceSceneLoaded() > 1) {
    // Reached when the tutorial is cut short, and also once a played one has finished.
    TutorialManager::Inst()->Finish(false);
  }
}

void Newcomer::PlayMatch() {
  ModeManagerBase& match = *ModeManagerBase::Inst();
  if (match.MatchStatus() != MatchStatus::Active || me->CurrentScreen() != "Hud") return;
  if (!net::NetworkServer::IsActive()) return See("match");  // it ends when its host says so
  See(Scenes::ActiveName().Str());
  // Three points go to the side that is to win: with `wins` to the records controlled locally,
  // else to those outside the local team. They must be set before FinishMatch.
  for (PlayerData& record : *PlayerData::Created)
    if (wins ? record.IsControlledLocally() : record.TeamID() != Teams::LocalTeam()) record.SetScore(3);
  match.FinishMatch();
}

void Newcomer::OpenPresent() {
  if (TapIfThere("PresentBoxScene/Select", "revealed")) return;
  See("present");
  for (int tap = 0; tap < 8 && !me->Find("PresentBoxScene/Select"); ++tap) {
    Input::Press(1, Screen::Size() / 2);
    m_Test.Run(0.06);
    Input::Release(1);
    m_Test.Run(0.06);
  }
}

}  // namespace game
