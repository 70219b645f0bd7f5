/*
 * Signs the player in by device, Facebook or Google Play Games. Whatever way is taken, Choose
 * records it in the session and installs a login method that the session can run again for later
 * connections. On the first frame LogInSilently waits for the social network, then signs in, tries
 * Play Games or shows the buttons; the buttons lead through LogIn or LogInBy to Begin. These paths
 * share m_Attempt: a new attempt or an accepted answer raises it, which voids the answers and
 * timeouts still pending from before.
 */
#include "menu/shell/start/LogInDialog.h"

#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/protocol/InternalMessages.h"
#include "engine/world/Device.h"
#include "menu/shell/NextMatch.h"
#include "online/GameEvents.h"
#include "online/GooglePlayServices.h"
#include "online/LocalPlayerInfo.h"
#include "online/LogInWay.h"
#include "online/TesselAuth.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "services/SocialLogin.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LocalizationEvents.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedScene.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(LogInDialog);

namespace {

using services::SocialLogin;

constexpr double kPatience = 5;  // s

template <class Request>
Request CreateRequest(Request request) {
  request.deviceId = LogInDialog::GetDeviceId();
  request.createAccount = true;
  request.playerVariables = LocalPlayerInfo::GetPlayerVariables();
  return request;
}

void Choose(LogInWay way);

// With the same request each time, unless he has unlinked that way since.
template <class Request>
void LogInWith(Request request) {
  TesselManager& session = *TesselManager::Inst();
  auto logIn = [&session, way = session.Auth->Way, request = CreateRequest(std::move(request))] {
    // The way may have changed after this method was installed, say from Guest to SocialNetwork.
    // Choose then installs the method for the new way, and the old request isn't sent.
    if (session.Auth->Way != way) return Choose(session.Auth->Way);
    // A copy, because the captured request has to serve the next connection too. The wanted data
    // is filled in on each run, since it may differ by then.
    Request wanted = request;
    wanted.dataRequest = session.Presence->WantedAtLogIn();
    session.Client->Auth->LogIn(std::move(wanted));
  };
  // Bound to the session and not to a dialog, because later connections use it as well.
  session.Auth->SetLogInMethod({&session, logIn});
}

void LogInWithDevice() {
  tessel::LogInWithDeviceIDRequest request;
  request.type = LogInDialog::GetDeviceType();
  LogInWith(request);
}

void LogInWithFacebook() {
  tessel::LogInWithFacebookRequest request;
  request.accessToken = SocialLogin::Inst().Token();
  request.deviceType = LogInDialog::GetDeviceType();
  LogInWith(request);
}

void LogInWithPlayServices() {
  tessel::LogInWithGooglePlayGamesServicesRequest request;
  request.playGamesId = GooglePlayServices::PlayGamesId();
  request.displayName = GooglePlayServices::DisplayName();
  request.deviceType = LogInDialog::GetDeviceType();
  LogInWith(request);
}

void Choose(LogInWay way) {
  // Must come before the request is built: LogInWith captures this value and later compares the
  // session's way with it.
  TesselManager::Inst()->Auth->Way = way;
  switch (way) {
    case LogInWay::Guest:
      return LogInWithDevice();
    case LogInWay::SocialNetwork:
      return LogInWithFacebook();
    case LogInWay::GamesServices:
      return LogInWithPlayServices();
  }
}

LogInWay FirstOpen() {
  for (LogInWay way : {LogInWay::SocialNetwork, LogInWay::GamesServices})
    if (LogInWays::IsOpen(way)) return way;
  return LogInWay::Guest;
}

// Where no start has asked his service yet.
void ChooseOnceOpen(LogInWay way) {
  // One callback serves both services. It ignores what they report and asks IsOpen again before
  // choosing.
  Callback<> onAnswer{&*TesselManager::Inst(), [=] {
                        if (LogInWays::IsOpen(way)) Choose(way);
                      }};
  if (way == LogInWay::SocialNetwork) return SocialLogin::Inst().Initialise(onAnswer);
  GooglePlayServices::Authenticate([=](bool) { onAnswer(); });
}

}  // namespace

Text LogInDialog::GetDeviceId() { return Device::Facts->id; }
tessel::DeviceType LogInDialog::GetDeviceType() { return tessel::DeviceType::Android; }

void LogInDialog::SetLogInMethod() {
  const std::optional<LogInWay> last = LogInWays::Last();
  // A last way that is closed isn't swapped for another one, which could lead to a different
  // account; its service is asked first. FirstOpen only counts for a player without a last way.
  if (last && !LogInWays::IsOpen(*last)) return ChooseOnceOpen(*last);
  Choose(last.value_or(FirstOpen()));
}

void LogInDialog::OnCreate() {
  loadingWindow = UILoadingWindow::Inst();
  loadingWindow->Show();
  facebookButton->onClickKadraEvent.Add(this, &LogInDialog::OnWithFacebook);
  playServicesButton->onClickKadraEvent.Add(this, &LogInDialog::OnWithPlayServices);
  guestButton->onClickKadraEvent.Add(this, &LogInDialog::OnAsGuest);
  if (gameCenterButton) Destroy(gameCenterButton->GetObject());
  loadingWindow->SetProgress(0, false);
  for (const Ref<LocalizedText>& text : GetAllInChildren<LocalizedText>())
    LocalizedMultiScene::Inst()->Register(text.Get());

  tessel::TesselClient& client = *TesselManager::Inst()->Client;
  client.Client->OnConnected.Add(this, &LogInDialog::OnTesselConnected);
  client.Auth->OnLogInError.Add(this, [this](const auto& error) {
    // Set before the buttons appear, so that OnAsGuest can go by the device instead of repeating
    // the refused way. Each error overwrites it, so only the latest one counts.
    m_IsUnrecognized = error.code == int(tessel::ErrorCode::Forbidden);
    if (error.code != int(tessel::ErrorCode::TooManyRequests)) OnLogInError();  // else it only takes longer
  });
  GameEvents::OnBackendAuthenticated->Add(this, [this] { ShowDialog(false); });  // an earlier attempt may have failed

  // Its buttons belong to the loading window.
  loadingWindow->OnVisable.Add(this, [this] { Get<Canvas>()->SetEnabled(true); });
  loadingWindow->OnInvisible.Add(this, [this] { Get<Canvas>()->SetEnabled(false); });
  LocalizationEvents::OnFontChanged->Add(this, [this](FontPreset*) { ShowPlayerId(); });
  ShowPlayerId();
}

void LogInDialog::ShowPlayerId() {
  Text id = LocalPlayerInfo::PlayerID();
  loadingWindow->SetPlayerIDLabel(id.IsEmpty() ? Text() : LocalizationOrder::FixOrder("ID: " + id));
}

// Outside services may never answer: after a while he goes on as if refused. A late answer still counts, unless
// something else has begun since.
Callback<bool> LogInDialog::OrSilence(std::function<void(bool)> onAnswer, std::function<void()> onSilence) {
  // Taking a new number also voids whatever was pending. If m_Attempt was 3, this attempt is 4: an
  // answer within 5 s raises it to 5, and the timeout then finds 4 != 5 and does nothing.
  const int attempt = ++m_Attempt;
  if (!onSilence) onSilence = [=] { onAnswer(false); };
  Start(BreakSilence(attempt, onSilence));
  return {this, [=, this](bool isIn) {
            if (attempt != m_Attempt) return;
            ++m_Attempt;  // nor does silence count any more
            onAnswer(isIn);
          }};
}

Routine LogInDialog::BreakSilence(int attempt, std::function<void()> onSilence) {
  co_await RealSeconds(kPatience);
  // The number isn't raised here, which is what lets a late answer through. Once a button has
  // begun something else, the numbers differ and the silence is ignored.
  if (attempt == m_Attempt) onSilence();
}

// ---- Without asking

Routine LogInDialog::LogInSilently() {
  SocialLogin& social = SocialLogin::Inst();
  // Shared, because the service may answer after this routine has ended, when a plain local would
  // be gone.
  auto hasAnswered = std::make_shared<bool>(social.IsInitialised());
  double end = Clock::Real() + kPatience;
  // Looks every 10 ms for at most 5 s. If Guard returns false there is nothing to wait for, and
  // the choice below is made at once.
  if (*hasAnswered || Guard("the social network", [&] { social.Initialise([=] { *hasAnswered = true; }); }))
    while (!*hasAnswered && Clock::Real() < end) co_await RealSeconds(0.01);

  const std::optional<LogInWay> last = LogInWays::Last();
  // Whoever came by Play Games last isn't moved to the social network, even if that is signed in.
  // A player without a last way signs in directly when the social network knows him; otherwise
  // Play Games is tried.
  if (last == LogInWay::Guest || (social.IsLoggedIn() && last != LogInWay::GamesServices))
    LogIn();
  else if (last == LogInWay::SocialNetwork)
    ShowDialog(true);  // it has forgotten him
  else
    OrAsk([this] { TryPlayServices(); });
}

void LogInDialog::TryPlayServices() {
  if (GooglePlayServices::IsAuthenticated()) return LogIn();
  if (*GooglePlayServices::HasLoggedOut) return ShowDialog(true);
  // Refusal and silence both arrive as false and normally bring up the buttons. A player without a
  // last way who has a match ordered goes on to LogIn instead, where FirstOpen falls back on the
  // device if no service is open.
  GooglePlayServices::Authenticate(OrSilence(
      [this](bool isIn) { isIn || (!LogInWays::Last() && NextMatch::IsOrdered()) ? LogIn() : ShowDialog(true); }));
}

void LogInDialog::OrAsk(FunctionRef<void()> attempt) {
  if (!Guard("signing in", attempt)) ShowDialog(true);
}

void LogInDialog::LogIn() { Begin(&SetLogInMethod); }

void LogInDialog::LogInBy(LogInWay way) {
  Begin([=] { Choose(way); });
}

void LogInDialog::Begin(FunctionRef<void()> attempt) {
  ++m_Attempt;
  // Has to precede the attempt: when that fails, OrAsk shows the buttons again, and hiding them
  // afterwards would leave him with nothing to press.
  ShowDialog(false);
  OrAsk(attempt);
}

// ---- The buttons

void LogInDialog::ShowDialog(bool show) {
  // The progress bar and the buttons take turns, so one of the two is always switched on.
  loadingWindow->progressSlider->GetObject()->SetActive(!show);
  for (const Ref<UIButton>& button : {facebookButton, guestButton, playServicesButton})
    button->GetObject()->SetActive(show);
}

void LogInDialog::OnWithFacebook() {
  ShowDialog(false);
  if (SocialLogin::Inst().IsLoggedIn()) {
    Log::Info("Facebook is logged in already");
    return LogInBy(LogInWay::SocialNetwork);
  }
  // The bool isn't read: after an answer as after silence, IsLoggedIn decides.
  auto onEnded = OrSilence(
      [this](bool) { SocialLogin::Inst().IsLoggedIn() ? LogInBy(LogInWay::SocialNetwork) : ShowDialog(true); });
  OrAsk([&] { SocialLogin::Inst().LogIn(TesselAuth::FB_PERMISSIONS(), [=] { onEnded(true); }); });
}

void LogInDialog::OnWithPlayServices() {
  ShowDialog(false);
  OrAsk([this] {
    if (GooglePlayServices::IsAuthenticated()) return LogInBy(LogInWay::GamesServices);
    // Only a real refusal tells him that there is no account. Silence has its own handler below,
    // which just shows the buttons.
    auto onAnswer = [this](bool isIn) {
      if (isIn) return LogInBy(LogInWay::GamesServices);
      ShowDialog(true);
      GooglePlayServices::TellOfNoAccount();
    };
    // The player may still be choosing an account.
    GooglePlayServices::Authenticate(OrSilence(onAnswer, [this] { ShowDialog(true); }));
  });
}

// An account elsewhere that is signed in is his all the same, unless he has played by another way or isn't let in by
// it.
void LogInDialog::OnAsGuest() {
  const std::optional<LogInWay> former = LogInWays::Former();
  // A former way of Guest, or one that is closed now, means the device. With an open service or no
  // former way, LogIn decides, by the last way or else the first open one.
  const bool hasOther = former && (former == LogInWay::Guest || !LogInWays::IsOpen(*former));
  hasOther || m_IsUnrecognized ? LogInBy(LogInWay::Guest) : LogIn();
}

void LogInDialog::OnTesselConnected() {
  if (loadingWindow->IsVisible()) loadingWindow->SetProgress(1, true);
}

// The session tries again by itself, but here it leaves the choice to him. What was only lost with its line is no
// refusal, and in the middle of the game nobody sees the buttons.
void LogInDialog::OnLogInError() {
  TesselManager& session = *TesselManager::Inst();
  // While another request is under way its own result will decide, so the buttons stay hidden.
  if (session.IsReady.Value || !session.Client->Client->Connected() || session.Client->Auth->IsRequesting()) return;
  // The empty method replaces the one that the session would otherwise run again while he is
  // choosing.
  session.Auth->SetLogInMethod({});
  ShowDialog(true);
  loadingWindow->HideTips();
}

}  // namespace game
