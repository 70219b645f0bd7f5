/*
 * Carries out each kind of backend command. RemoteActionsManager asks ReadyForExecution each frame
 * and calls Execute, which leads to Invoke here. Commands that hold others don't run them
 * directly: they put them into the manager's ScheduleOnNextFrame or, for pop-up buttons, schedule
 * them on a press. What a command can ask for is bounded, by kMostShown for lists and by
 * MayOpenPage for web pages.
 */
#include "online/remote/RemoteActionKinds.h"

#include <deque>
#include <ranges>

#include "backend/protocol/Accounts.h"
#include "engine/world/App.h"
#include "engine/world/Browser.h"
#include "engine/world/Clock.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/TesselTime.h"
#include "online/remote/RemoteActionsManager.h"
#include "services/Analytics.h"
#include "ui/localization/Localization.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(EmptyAction);
REGISTER(RepeatingAction);
REGISTER(ArrayOfActions);
REGISTER(ApplicationQuitAction);
REGISTER(OpenUrlAction);
REGISTER(PopUpContent);
REGISTER(PopUpButton);
REGISTER(UIPopUpAction);
REGISTER(RewardItemsLocallyAction);
REGISTER(FetchRemoteActionsAction);
REGISTER(LogFirebaseEventAction);

namespace {

// The times of the latest requests for a page, oldest first, at most three between calls.
PerWorld<std::deque<double>> s_PageTimes;

constexpr int kMostShown = 30;  // of what a command lists: lines, buttons, presents

// Goes through the manager's second list, so that a command which brings others can't make them
// run within the same frame.
void ScheduleOnNextFrame(const Shared<RemoteAction>& action) {
  RemoteActionsManager::Inst()->ScheduleOnNextFrame.Add(action);
}

// Gives an empty callback when the button has no command. Otherwise the command is held by the
// callback and scheduled anew at each press.
Callback<> Scheduling(const Shared<RemoteAction>& action) {
  if (!action) return {};
  return {RemoteActionsManager::Inst().Get(), [action] { RemoteActionsManager::Schedule(action); }};
}

// They cover the game, and each stays open. Who asks again and again gets no more until he rests.
bool MayOpenPage() {
  constexpr size_t kMost = 3;
  constexpr double kWithin = 60;  // s
  std::deque<double>& asked = *s_PageTimes;
  // Refused requests are noted as well. After requests at 0, 10 and 20 s, one at 30 s is refused
  // and pushes out the 0; one at 75 s is allowed, since the oldest is then the one at 10 s.
  const bool isCalm = asked.size() < kMost || Clock::Real() - asked.front() >= kWithin;
  asked.push_back(Clock::Real());
  if (asked.size() > kMost) asked.pop_front();
  return isCalm;
}

// Its end would take a pop-up along, counted but unread. The first scene ends just when the commands arrive.
bool IsSceneEnding() { return UISceneLoader::IsLoading() || Scenes::ActiveName() == "Start"; }

}  // namespace

void RepeatingAction::Invoke() {
  ScheduleOnNextFrame(action.command);
  // The first run counts as none: with a repeatCount of 2 the inner command is handed on three
  // times.
  if (currentCount >= repeatCount) return;
  ++currentCount;
  int64_t now = TesselTime::ServerUtc();
  // Counts from now, not from the last due time, so a late run moves the later ones, too. The min
  // keeps a huge interval from overflowing the sum. Changing utc here is possible only because the
  // manager has already taken the command out of its sorted list.
  utc = now + std::min(intervalInMilliseconds, INT64_MAX - now);
  ScheduleOnNextFrame(Shared<RemoteAction>(shared_from_this()));
}

void ArrayOfActions::Invoke() {
  for (const RemoteActionJsonConverter& entry : array) ScheduleOnNextFrame(entry.command);
}

void ApplicationQuitAction::Invoke() { App::Quit(); }

void OpenUrlAction::Invoke() {
  // A refused page is not tried again: the command has run and, if it has a limit, was counted.
  if (MayOpenPage()) Browser::Open(url);
}

Ref<UIPopup> UIPopUpAction::Window() const {
  // The type comes from JSON and may be any number. The throw reaches the Guard in RunIfReady,
  // which then drops the command instead of asking again each frame.
  if (popUpType < PopUpType::Window || popUpType > PopUpType::Dark) throw ArgumentRangeFault("popUpType");
  return UIPopup::GetWindow(popUpType);
}

bool UIPopUpAction::ReadyForExecution() const {
  // The time is checked first, so a wrong window type shows only once the command is due. A
  // missing or open window, or an ending scene, means waiting.
  return RemoteAction::ReadyForExecution() && Window() && !Window()->IsOpen() && !IsSceneEnding();
}

void UIPopUpAction::Invoke() {
  // Relies on ReadyForExecution having found the window. Clear comes first, so that nothing of the
  // window's last use remains.
  UIPopupWindow& popup = Window()->Clear().SetTitleValue(Localization::Translate(titleText)).SetCloseTimer(closeTimer);
  for (const PopUpContent& line : content | std::views::take(kMostShown)) {
    if (line.type == ContentType::NetworkImage) popup.AddImage(line.value);
    if (line.type == ContentType::Text) popup.AddTextValue(Localization::Translate(line.value));
  }
  for (const PopUpButton& button : buttons | std::views::take(kMostShown))
    popup.AddButtonWithText(Localization::Translate(button.text), Scheduling(button.action.command), button.style,
                            button.closesPopUp);
  if (closeButton.command) popup.AddCloseButtons(Scheduling(closeButton.command));
  popup.Open();
}

bool RewardItemsLocallyAction::ReadyForExecution() const {
  return RemoteAction::ReadyForExecution() && *RemoteActionsManager::Menu;
}

void RewardItemsLocallyAction::Invoke() {
  List<Shared<TheoreticalItem>> present;
  // Cuts before it filters: empty entries among the first 30 use up places and are left out of the
  // present.
  for (const Shared<TheoreticalItem>& item : items | std::views::take(kMostShown))
    if (item) present.Add(item);
  (*RemoteActionsManager::Menu)->Reward(present, chestId, skipSummary);
}

bool FetchRemoteActionsAction::ReadyForExecution() const {
  return RemoteAction::ReadyForExecution() && *RemoteActionsManager::Menu;
}

void FetchRemoteActionsAction::Invoke() {
  tessel::CombinedDataParams wanted;
  // Asks for the remote settings alone. Their arrival in User->RemoteSettings is what brings the
  // manager new commands.
  wanted.remoteSettings = true;
  TesselManager::Inst()->User->FetchCombinedData(wanted);
}

void LogFirebaseEventAction::Invoke() {
  constexpr int kLongestName = 100;  // it is remembered each time, and a command may repeat
  // Cut before the check for blanks, so a name that starts with 100 of them counts as empty.
  const Text name = eventName.Cut(kLongestName);
  if (name.Trim().IsEmpty()) return Log::Error("Event name is null");
  Log::Info("Logging Firebase remote event: " + name);
  services::Analytics::Inst().LogEvent(name);
}

}  // namespace game
