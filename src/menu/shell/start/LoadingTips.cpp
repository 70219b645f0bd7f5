/*
 * Keeps the loading window's tip in step with the sign-in state, from the first frame on.
 */
#include "menu/shell/start/LoadingTips.h"

#include "online/TesselManager.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(LoadingTips);

void LoadingTips::OnFirstFrame() {
  loadingWindow = UILoadingWindow::Inst();
  loadingWindow->ShowTip(ConnectingToServerKey);
  if (TesselManager::HasInstanceCheck())
    TesselManager::Inst()->Auth->State.AddListener({this, &LoadingTips::OnStateChanged}, true);
}

void LoadingTips::OnStateChanged(TesselAuth::AuthState state) {
  using enum TesselAuth::AuthState;
  // A started reconnect outranks the state. In the remaining states only the connecting tip is
  // hidden, so any other tip stays.
  if (state == FetchingEndpoints || state == Connecting || TesselManager::Inst()->Auth->Reconnect.IsStarted())
    loadingWindow->ShowTip(ConnectingToServerKey);
  else if (state == Authenticating)
    loadingWindow->ShowTip(LoadingKey);
  else if (loadingWindow->tipsText->DictKey() == ConnectingToServerKey.key)
    loadingWindow->HideTips();
}

}  // namespace game
