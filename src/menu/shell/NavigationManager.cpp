/*
 * Handles waits for an answer and the back key on the home screen. ShowProcessing covers the
 * screen against touches, delays a waiting panel and sets a time-out; EndProcessing takes back the
 * cover and both tasks, also when Update finds that the awaited element is no longer visible.
 * Outside a wait, Update turns the back key into a question whether to quit.
 */
#include "menu/shell/NavigationManager.h"

#include "engine/input/Input.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "ui/core/UICanvas.h"
#include "ui/localization/LoKeys.h"
#include "ui/widgets/UIBackKey.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(NavigationManager);

namespace {

constexpr double kSettled = 0.5;   // s; the key that led home must not lead out as well
constexpr float kPatience = 0.3f;  // s; most answers come sooner, and the screen stays as it is
// An id of its own lets KeepScreen drop the panel and leave the time-out running.
constexpr int kPanelTask = NavigationManager::PROCESSING_TASK_ID + 1;

}  // namespace

void NavigationManager::Update() {
  if (IsProcessing()) {
    if (!m_Waiting || !m_Waiting->IsVisible()) EndProcessing();
    return;
  }
  if (!Input::WentBack() || !arenaElement->IsVisible() || Attention::IsTaken(Attention::ToQuit)) return;
  if (UIBackKey::IsTaken()) return;  // by a panel over the home screen
  if (Clock::Real() - arenaElement->StateTimestamp() <= kSettled) return;
  UIPopup::Main()
      ->Clear()
      .AddText(areYouSureWannaExit)
      .AddButton(LoKeys::Cancel, {}, ButtonStyle::Red)
      .AddButton(
          LoKeys::Ok, [] { App::Quit(); }, ButtonStyle::Yellow)
      .AddCloseButtons()
      .Open();
}

void NavigationManager::ShowProcessing(float processingTimeOut, const Callback<>& timeoutCallback) {
  Ref<UIElement> shown = ShownScreen();
  // Asked again while the panel is up, it keeps the earlier asker.
  if (shown != processingPanel) m_Asker = shown;
  touchCover->SetActive(true);
  m_Waiting = shown;
  // An answer after 0.2 s ends the wait before the panel shows; with no screen visible the panel
  // comes at once.
  if (m_Waiting)
    TaskMaster::AddDelayed({this, &NavigationManager::ShowPanel}, kPatience, kPanelTask);
  else
    ShowPanel();
  TaskMaster::AddDelayed({this, [=, this] { OnTimeOut(timeoutCallback); }}, processingTimeOut, PROCESSING_TASK_ID);
}

Ref<UIElement> NavigationManager::ShownScreen() const {
  auto found = UICanvas::Inst()->uiElements.Find(
      [this](const auto& each) { return each && each->group == processingPanel->group && each->IsVisible(); });
  return found ? *found : nullptr;
}

Callback<> NavigationManager::WayBack(const Ref<UIElement>& asker) const {
  // The screen shown now wins over the asker, but not during a wait or while a reward is current.
  const bool isElsewhere = !IsProcessing() && ShownScreen() && !Manager()->rewardManager->Current;
  Ref<UIElement> goal = isElsewhere ? ShownScreen() : asker;
  return {goal.Get(), [goal] { goal->Show(); }};
}

void NavigationManager::ShowPanel() {
  if (!IsProcessing()) return;
  processingPanel->Show();
  // From now on Update watches the panel; the screen before it may go without ending the wait.
  m_Waiting = processingPanel;
}

// The cover itself is the state; there is no second flag to keep in step.
bool NavigationManager::IsProcessing() const { return touchCover && touchCover->IsActive(); }

void NavigationManager::KeepScreen() { TaskMaster::Inst()->Actions.Remove(kPanelTask); }

void NavigationManager::EndProcessing() {
  KeepScreen();
  TaskMaster::Inst()->Actions.Remove(PROCESSING_TASK_ID);
  touchCover->SetActive(false);
}

void NavigationManager::EndProcessingAt(UIElement& screen) {
  EndProcessing();
  screen.Show();
}

void NavigationManager::OnTimeOut(const Callback<>& callback) {
  if (!IsProcessing()) return;
  // Home first, which ends the wait, so the callback or the message starts from there.
  ShowMainMenu();
  if (callback)
    Tools::SafeInvoke(callback);
  else
    UIPopup::Main()->Clear().AddText(LoKeys::TimeOut).AddButton(LoKeys::Ok).Open();
}

void NavigationManager::ShowMainMenu() { EndProcessingAt(*arenaElement); }

}  // namespace game
