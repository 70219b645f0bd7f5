#include "menu/shell/NavigationManager.h"

#include "engine/input/Input.h"
#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "foundation/time/TaskMaster.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LoKeys.h"
#include "ui/widgets/UIBackKey.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(NavigationManager);

namespace {

constexpr double kSettled = 0.5;  // s; the key that led home must not lead out as well

}  // namespace

void NavigationManager::Update() {
  if (!Input::WentBack() || !arenaElement->IsVisible() || PrivacyConsent::IsOpened()) return;
  if (UIBackKey::IsTaken()) return;  // by a panel over the home screen
  if (Clock::Real() - arenaElement->StateTimestamp() <= kSettled || UIPopup::Main()->IsOpen()) return;
  UIPopup::Main()
      ->Clear()
      .AddText(areYouSureWannaExit)
      .AddButton(LoKeys::Cancel, {}, ButtonStyle::Red)
      .AddButton(LoKeys::Ok, [] { App::Quit(); })
      .AddCloseButtons()
      .Open();
}

void NavigationManager::ShowProcessing(float processingTimeOut, const Callback<>& timeoutCallback) {
  processingPanel->Show();
  TaskMaster::AddDelayed({this, [=, this] { OnTimeOut(timeoutCallback); }}, processingTimeOut, PROCESSING_TASK_ID);
}

void NavigationManager::OnTimeOut(const Callback<>& callback) {
  if (!processingPanel->IsVisible()) return;
  ShowMainMenu();
  if (callback)
    Tools::SafeInvoke(callback);
  else
    UIPopup::Main()->Clear().AddText(LoKeys::TimeOut).AddButton(LoKeys::Ok).Open();
}

void NavigationManager::ShowMainMenu() {
  TaskMaster::Inst()->Actions.Remove(PROCESSING_TASK_ID);
  arenaElement->Show();
}

}  // namespace game
