/*
 * Turns the backend's authentication state and the game connection's round trip into a warning
 * sign, a pop-up or a toast. State changes drive the messages: a failure before the first sign-in
 * opens the pop-up, a later one starts the quieter outage routine. The sign itself is recomputed
 * from scratch at each state change and every 60 frames, so it needs no bookkeeping. Without a
 * TesselManager nothing is subscribed, and only the round trip can raise the sign.
 */
#include "menu/shell/NetworkErrorIndicatorUI.h"

#include "backend/client/TesselClient.h"
#include "backend/client/messaging/NetworkClient.h"
#include "engine/world/Clock.h"
#include "net/NetworkClient.h"
#include "net/NetworkTime.h"
#include "online/Errands.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(NetworkErrorIndicatorUI);

namespace {

using AuthState = TesselAuth::AuthState;

constexpr double kLongestConnecting = 7, kSlowRoundTrip = 0.25;  // s
constexpr float kTimeToRead = 6;                                 // s
constexpr int kFramesBetweenChecks = 60;

using Session::Auth;

// Without the address: a friend's home is nothing for those who watch the player's screen.
Text WhatToDo() { return Localization::Translate(TesselAuth::IsAtFriends() ? "#host_is_off" : "#unable_to_connect"); }

// The main pop-up is shared, so its title tells whether the network error is what it shows now.
// This keeps the error from being opened twice, and keeps a recovery from clearing somebody else's
// message.
bool ShowsNetworkError(const UIPopup& popup) {
  return popup.IsOpen() && popup.titleText->GetTextValue() == LoKeys::NetworkError.Value();
}

}  // namespace

void NetworkErrorIndicatorUI::OnCreate() {
  uiElement = GetInChildren<UIElementBase>();
  uiElement->Hide();
  if (!TesselManager::HasInstanceCheck()) return;
  Auth().State.AddListener({this, &NetworkErrorIndicatorUI::OnStateChanged}, true);
  Auth().OnUnableToFetchSettings.Add(this, &NetworkErrorIndicatorUI::ShowUnableToConnect);
}

void NetworkErrorIndicatorUI::OnEachFrame() {
  if (Clock::Frames() % kFramesBetweenChecks == 0) Check();
}

void NetworkErrorIndicatorUI::OnStateChanged(AuthState state) {
  // Stays true from here on, so that each later loss counts as an outage and not as a failed
  // start.
  if (state == AuthState::Authenticated) tesselHasAuthenticated = true;
  if (state == AuthState::None && !tesselHasAuthenticated) ShowUnableToConnect();
  if (state == AuthState::None && tesselHasAuthenticated && !outage.IsStarted()) outage.Start(TellOfOutage());
  if (state == AuthState::Connecting) waitForConnection.Start(WaitForConnection());
  if (state == AuthState::Connected || state == AuthState::Authenticated) HideUnableToConnect();
  Check();
}

Routine NetworkErrorIndicatorUI::WaitForConnection() {
  // Ends early as soon as the state is no longer Connecting; only an attempt still pending after 7
  // s is reported.
  for (double end = Clock::Now() + kLongestConnecting; Clock::Now() < end;) {
    co_await NextFrame();
    if (Auth().State.Value != AuthState::Connecting) co_return;
  }
  ShowUnableToConnect();
}

// Once for each, and without a pop-up: the menu goes on.
Routine NetworkErrorIndicatorUI::TellOfOutage() {
  double due = Clock::Now() + kLongestConnecting;
  // A loss that is mended within 7 s is never told.
  co_await Until([=] { return Errands::IsSignedIn() || Clock::Now() >= due; });
  Ref<UIPopup> toast = UIPopup::Toast();
  bool isTold = toast && opensPopUp && !Errands::IsSignedIn();
  if (isTold) toast->Clear().SetTitleValue(WhatToDo()).SetCloseTimer(kTimeToRead).Open();
  // The toast is shared too. The count taken after opening marks this message: if it was 4 and is
  // still 4 after the sign-in, the text is still ours and is cleared; at 5 it is left alone.
  int filling = isTold ? toast->TimesEmptied() : 0;
  co_await Until(&Errands::IsSignedIn);
  if (isTold && toast && toast->TimesEmptied() == filling) toast->Clear();
}

void NetworkErrorIndicatorUI::Check() {
  // The instance is asked for first, because Auth() is of use only with one.
  bool isDown = TesselManager::HasInstance() &&
                (Auth().Reconnect.IsStarted() || (tesselHasAuthenticated && !Errands::IsSignedIn()));
  bool isSlow = net::NetworkClient::IsActive() && net::NetworkTime::Rtt() > kSlowRoundTrip;
  isDown || isSlow ? uiElement->Show() : uiElement->Hide();
}

void NetworkErrorIndicatorUI::ShowUnableToConnect() {
  if (TesselManager::Inst()->Client->Client->Connected()) return;
  // Stands before the pop-up checks, so a reconnect is tried even where opensPopUp is off or the
  // error already shows.
  Auth().TryReconnect();
  Ref<UIPopup> popup = UIPopup::Main();
  if (!opensPopUp || !popup || ShowsNetworkError(*popup)) return;
  popup->Clear()
      .SetTitle(LoKeys::NetworkError)
      .AddTextValue(WhatToDo())
      .AddButton(LoKeys::TryAgain, {&Auth(), &TesselAuth::ForceReconnect}, ButtonStyle::Red)
      .Open();
}

void NetworkErrorIndicatorUI::HideUnableToConnect() {
  if (Ref<UIPopup> popup = UIPopup::Main(); popup && ShowsNetworkError(*popup)) popup->Clear();
}

}  // namespace game
