#include "online/TesselAuth.h"

#include "backend/client/BackendSettings.h"
#include "backend/client/messaging/NetworkClient.h"
#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Payments.h"
#include "backend/client/modules/UserAccounts.h"
#include "backend/protocol/PushMessages.h"
#include "engine/web/PublicAddress.h"
#include "engine/world/Clock.h"
#include "engine/world/Device.h"
#include "engine/world/Random.h"
#include "engine/world/Resources.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/DontDestroyOnLoad.h"
#include "foundation/core/Tools.h"
#include "foundation/download/DownloadManager.h"
#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/GooglePlayServices.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/SettingsDownload.h"
#include "online/TesselManager.h"
#include "online/TesselPresence.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/DeviceSettings.h"
#include "online/data/FirstSteps.h"
#include "online/data/MenuState.h"
#include "services/SocialLogin.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/NotificationTagManager.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(TesselConnectionSettings);

namespace {

constexpr const char* kNoGameCenter = "Attach Game Center is only available on iOS";
constexpr double kReconnectInterval = 7, kFetchInterval = 20;  // seconds

// Where a backend, or a router before it, takes connections and hangs up, all its players would come back at once, and
// again and again.
constexpr double kPause = 2, kLongestPause = 20;  // s, on the average; longer by the first with each time
constexpr double kSteady = 5;                     // s; who was signed in for so long comes back at once
constexpr double kRetryAfter = 15;                // s, on the average

std::pair<std::string_view, std::string_view> SplitEndpoint(std::string_view endpoint) {
  const size_t colon = endpoint.rfind(':');
  if (colon == endpoint.npos) return {};
  return {endpoint.substr(0, colon), endpoint.substr(colon + 1)};
}

double Spread(double seconds) { return seconds * double(Random::Float(0.5f, 1.5f)); }

// One that serves from outside has nothing to name in the player's own network.
WebRequest::Hosts HostsThatMayBeNamedBy(const Text& backend) {
  const Text host = backend.View().substr(0, backend.View().rfind(':'));
  const bool isNear = !host.IsEmpty() && !IsPublicAddress(host);  // none: it has hung up already
  return isNear ? WebRequest::Hosts::Any : WebRequest::Hosts::Public;
}

// Who signed out last: what is kept for him waits until somebody else signs in.
const PersistentString kSignedOut{"former_player_id"};

// Whoever names a backend means this one and no other, and only this time: it is never stored.
Text EndpointOfCommandLine() { return WorldSettings::Current->ArgumentAfter("-endpoint"); }

// What he has won before an outage is shown with its answer. That is still to come, and brings his belongings.
tessel::CombinedDataMessage WithoutWhatFollows(TesselManager& session, tessel::CombinedDataMessage data) {
  if (!session.IsReady || !session.Client->Payments->AreUnderWay()) return data;
  if (data.userInventory) session.Inventory->ExpiredItems.UpdateValue(data.userInventory->expiredItems);
  if (data.userData) session.Inventory->HoldSeasonRewards(*data.userData);
  data.userInventory = nullptr;
  data.userData = nullptr;
  return data;
}

// ---- Other ways to the same account

// One that this device can take, too; the same where there is none.
LogInWay OtherWayTo(const Shared<UserAccountInfo>& account, LogInWay way) {
  if (!account) return way;
  const std::pair<LogInWay, bool> ways[] = {{LogInWay::Guest, account->androidId == Device::Facts->id},
                                            {LogInWay::SocialNetwork, !account->facebookId.IsEmpty()},
                                            {LogInWay::GamesServices, !account->playGamesId.IsEmpty()}};
  for (auto [other, isLinked] : ways)
    if (other != way && isLinked && LogInWays::IsOpen(other)) return other;
  return way;
}

void Take(LogInWay way, TesselAuth& auth) {
  auth.Way = way;
  LogInWays::Remember(way);
}

// The next log-in by what isn't linked any more would make a new account, and the answer may get lost. So he takes
// another way before he asks.
template <class TRequest>
void Unlink(tessel::CloudRequest<TRequest>& operation, LogInWay way, TesselManager& session,
            std::function<void()> onUnlinked) {
  TesselAuth& auth = *session.Auth;
  const LogInWay former = auth.Way;
  if (former == way) Take(OtherWayTo(session.User->Account.Value, way), auth);
  auto onResponse = [=, &auth](const auto&) {
    onUnlinked();
    if (auth.Way == way) auth.ForgetAndReloadScene();  // what is left needs him to sign in there
  };
  auto onError = [=, &auth](const tessel::ErrorResponse& error) {
    if (error.code != int(tessel::ErrorCode::RequestTimeout)) Take(former, auth);
  };
  operation.Execute({}, {&auth, onResponse}, {&auth, onError});
}

}  // namespace

const List<Text>& TesselConnectionSettings::URIs() {
  return Resources::Load<tessel::BackendSettings>("Backend")->settingsAddresses;
}

void TesselAuth::OnInitialize() {
  tessel::TesselClient& client = *m_Manager->Client;
  client.Client->OnConnected.Add(this, &TesselAuth::OnConnected);
  client.Client->OnDisconnected.Add(this, &TesselAuth::OnDisconnected);
  client.Auth->OnLogInResponse.Add(this, &TesselAuth::OnLogInResponse);
  client.Auth->OnLogInError.Add(this, [this](const auto&) { m_Retry.Start(TryAgainLater()); });
  client.Client->Messages.AddListener<tessel::MultipleSessionsDetectedMessage>(
      this, [this](int, const auto&) {  // it comes whenever one of them signs in anew
        if (!std::exchange(m_KnowsOfOtherDevice, true)) m_Notice.Start(TellOfOtherDevice());
      });
  ConnectionSettings.Load();
  if (Text endpoint = EndpointOfCommandLine(); !endpoint.IsEmpty())
    ConnectionSettings.Value =
        Shared<TesselConnectionSettings>::Make(TesselConnectionSettings{.endpoints = {endpoint}});
  ConnectionSettings.AddListener({this, &TesselAuth::OnSettingsUpdated}, false);
}

void TesselAuth::Destroy() {
  Reconnect.Stop();
  FetchSettings.Stop();
  m_Retry.Stop();
  m_Notice.Stop();
  m_Manager->Client->Auth->LogOut();
  if (EndpointOfCommandLine().IsEmpty()) ConnectionSettings.Save();
  ConnectionSettings.DataContainer::Destroy();
}

// ---- Connecting

bool TesselAuth::KnowsOfBackend() {
  return !EndpointOfCommandLine().IsEmpty() || !TesselConnectionSettings::URIs().IsEmpty();
}

bool TesselAuth::IsAtFriends() {
  Text endpoint = EndpointOfCommandLine();
  return !endpoint.IsEmpty() && !endpoint.StartsWith("127.0.0.1:");  // the game's own
}

Text TesselAuth::WayTo(const Text& endpoint) {
  if (!TesselManager::HasInstanceCheck()) return endpoint;
  const TesselAuth& auth = *TesselManager::Inst()->Auth;
  auto [host, port] = SplitEndpoint(endpoint);
  bool isThere = !auth.m_CalledAddress.IsEmpty() && host == auth.m_ToldAddress.View();
  return isThere ? Format("{0}:{1}", auth.m_CalledAddress, port) : endpoint;
}

bool TesselAuth::IsConnected() const { return m_Manager->Client->Client->Connected(); }

void TesselAuth::Start() {
  if (!IsConnected()) Connect();
}

void TesselAuth::Connect() {
  if (!Extensions::IsValid(ConnectionSettings.Value)) {
    if (!FetchSettings.IsStarted()) FetchSettings.Start(DownloadSettings());
    State.TryUpdateValue(AuthState::FetchingEndpoints);
    return;
  }
  if (IsConnected()) return;
  bool isStarted = Guard("connecting to the backend", [&] {
    m_Manager->Client->Start(Tools::RandomElement(ConnectionSettings.Value->endpoints));
    State.TryUpdateValue(AuthState::Connecting);
  });
  if (!isStarted) OnDisconnected();
}

void TesselAuth::TryReconnect() {
  if (!FetchSettings.IsStarted()) FetchSettings.Start(DownloadSettings());
  if (Reconnect.IsStarted()) return;
  Reconnect.Start(ReconnectLoop());
  GameEvents::OnTesselDisconnected->RaiseGuarded();
}

void TesselAuth::ForceReconnect() {
  if (IsConnected()) return;
  m_NextConnectTime = 0;
  FetchSettings.Start(DownloadSettings());
  Reconnect.Start(ReconnectLoop());
}

// Both routines begin with the next frame: what their first steps cause must find them started.

Routine TesselAuth::ReconnectLoop() {
  co_await NextFrame();
  co_await Until([this] { return IsConnected() || Clock::Real() >= m_NextConnectTime; });
  while (!IsConnected()) {
    m_Manager->Client->Client->Disconnect();
    Log::Info("Tessel disconnected, reconnecting ...");
    Connect();
    double end = Clock::Real() + kReconnectInterval;
    co_await Until([=, this] { return IsConnected() || Clock::Real() >= end; });
  }
}

Routine TesselAuth::DownloadSettings() {
  co_await NextFrame();
  if (Clock::Real() < m_NextFetchTime || !EndpointOfCommandLine().IsEmpty()) co_return;
  Shared<TesselConnectionSettings> settings;
  co_await DownloadConnectionSettings(&settings, &Log::Warning);
  if (!Extensions::IsValid(settings)) {
    Log::Warning("Unable to fetch valid settings " + ToJson(TesselConnectionSettings::URIs()));
    OnUnableToFetchSettings.RaiseGuarded();
    co_return;
  }
  m_NextFetchTime = Clock::Real() + kFetchInterval;
  ConnectionSettings.UpdateValue(settings);
  if (Reconnect.IsStarted()) Reconnect.Start(ReconnectLoop());
}

void TesselAuth::OnSettingsUpdated(const Shared<TesselConnectionSettings>& settings) {
  if (Extensions::IsValid(settings) && !IsConnected() && Clock::Real() >= m_NextConnectTime) Connect();
}

void TesselAuth::OnConnected() {
  *DownloadManager::AllowedHosts = HostsThatMayBeNamedBy(m_Manager->Client->Client->Line().far);
  if (Reconnect.Stop()) GameEvents::OnTesselReconnected->RaiseGuarded();
  m_ConnectedSince = Clock::Real();
  State.TryUpdateValue(AuthState::Connected);
  SetLogInMethod(m_LogInMethod);
}

void TesselAuth::PauseIfInVain() {
  if (State.Value < AuthState::Connected) return;  // there was no connection
  bool wasSteady = State.Value == AuthState::Authenticated && Clock::Real() - m_ConnectedSince >= kSteady;
  m_InVain = wasSteady ? 0 : m_InVain + 1;
  m_NextConnectTime = Clock::Real() + Spread(std::min(m_InVain * kPause, kLongestPause));
}

void TesselAuth::OnDisconnected() {
  PauseIfInVain();
  State.TryUpdateValue(AuthState::None);
  TryReconnect();
}

// ---- Signing in

void TesselAuth::SetLogInMethod(Callback<> action) {  // a copy: it may set another one
  m_LogInMethod = action;
  if (!action || !IsConnected()) return;
  Tools::SafeInvoke(action);
  State.TryUpdateValue(AuthState::Authenticating);
}

// Unless a new connection or the player himself has begun another log-in meanwhile.
Routine TesselAuth::TryAgainLater() {
  co_await RealSeconds(Spread(kRetryAfter));
  tessel::Authentication& auth = *m_Manager->Client->Auth;
  if (!auth.IsLoggedIn() && !auth.IsRequesting()) SetLogInMethod(m_LogInMethod);
}

void TesselAuth::LogInWithDevice() {
  tessel::LogInWithDeviceIDRequest request;
  request.deviceId = Device::Facts->id;
  request.createAccount = true;
  request.dataRequest = m_Manager->Presence->WantedAtLogIn();
  request.playerVariables = LocalPlayerInfo::GetPlayerVariables();
  m_Manager->Client->Auth->LogIn(request);
}

void TesselAuth::OnLogInResponse(const tessel::LogInResponse& response) {
  const Text& id = m_Manager->Client->Auth->UserId();
  if (Text current = LocalPlayerInfo::PlayerID(); current != id) {
    Text former = current.IsEmpty() ? kSignedOut.Value() : current;
    if (!former.IsEmpty() && former != id) DeviceSettings::ForgetAllOthers();
    NotificationTagManager::ForgetAll();
    LocalPlayerInfo::SetPlayerID(id);
  }
  LogInWays::Remember(Way);
  m_ToldAddress = response.ownAddress;
  // By number: while a VPN comes or goes no name may be found, and the others of a match don't wait. But matches, pings
  // and voices know only IPv4.
  const net::TcpLine line = m_Manager->Client->Client->Line();
  const std::string_view number = SplitEndpoint(line.far).first;
  m_CalledAddress = number.find(':') == number.npos ? number : SplitEndpoint(line.dialled).first;
  m_Manager->User->OnCombinedDataMessage(WithoutWhatFollows(*m_Manager, *response.data));
  Log::Info("Signed in as " + id);
  GameEvents::OnBackendAuthenticated->RaiseGuarded();
  State.TryUpdateValue(AuthState::Authenticated);
}

// Questions go with their scene. What he had no time to read, as his room's match began, comes again in the next.
Routine TesselAuth::TellOfOtherDevice() {
  while (true) {
    co_await Until([] { return Scenes::ActiveName() != "Start" && !*MenuState::IsOpening; });
    Ref<IncomingQuestions> questions = IncomingQuestions::Inst();
    questions->Ask({.senderId = LocalPlayerInfo::PlayerID(),
                    .text = Localization::Translate("#multiple_sessions_detected"),
                    .yes = LoKeys::Ok,
                    .no = {},
                    .yesStyle = ButtonStyle::Red,
                    .onYes = {this, [this] { m_Notice.Stop(); }}});
    co_await Until([=] { return !questions; });
  }
}

// He may be asked for it on his way into a match, or hear only there that he has unlinked his account.
void TesselAuth::ForgetAndReloadScene() {
  m_Manager->Search->Abandon();
  if (services::SocialLogin::Inst().IsLoggedIn()) services::SocialLogin::Inst().LogOut();
  GooglePlayServices::LogOut();
  DontDestroyOnLoad::RemoveAll();
  if (Text id = LocalPlayerInfo::PlayerID(); !id.IsEmpty()) kSignedOut.SetValue(id);
  LocalPlayerInfo::SetPlayerID(nullptr);
  FirstSteps::Index.SetValue(FirstSteps::Index.DefaultValue);
  Scenes::Load(0);
}

// ---- Linking

bool TesselAuth::CanLink() const {
  bool isSignedIn = Errands::IsSignedIn();
  if (!isSignedIn) Log::Error("Backend is not logged in yet.");
  return isSignedIn;
}

void TesselAuth::LinkFacebook(bool forceLink) {
  if (!CanLink()) return;
  services::SocialLogin& social = services::SocialLogin::Inst();
  auto again = [=, this, &social] {
    if (social.IsLoggedIn()) LinkFacebook(forceLink);
  };
  if (!social.IsLoggedIn()) return social.LogIn(FB_PERMISSIONS(), {this, again});

  auto onResponse = [this](const tessel::LinkAccountResponse& response) {
    OnLinkResponse(response, LocalizedKey("Facebook Connected"), *GameEvents::OnFacebookLink);
  };
  m_Manager->Client->Accounts->LinkFacebookAccount.Execute({.accessToken = social.Token(), .forceLink = forceLink},
                                                           {this, onResponse});
}

void TesselAuth::LinkPlayServices(bool forceLink) {
  if (!CanLink()) return;
  auto again = [=, this](bool isIn) { isIn ? LinkPlayServices(forceLink) : GooglePlayServices::TellOfNoAccount(); };
  if (!GooglePlayServices::IsAuthenticated()) return GooglePlayServices::Authenticate({this, again});

  auto onResponse = [this](const tessel::LinkAccountResponse& response) {
    OnLinkResponse(response, LocalizedKey("Google Play Connected"), *GameEvents::OnPlayServicesLink);
  };
  m_Manager->Client->Accounts->LinkPlayServices.Execute({.playGamesId = GooglePlayServices::PlayGamesId(),
                                                         .displayName = GooglePlayServices::DisplayName(),
                                                         .forceLink = forceLink},
                                                        {this, onResponse});
}

void TesselAuth::OnLinkResponse(const tessel::LinkAccountResponse& response, const LocalizedKey& success,
                                Event<bool>& onLink) {
  if (response.result == tessel::LinkAccountResult::Ok) {
    if (Ref<UIPopup> toast = UIPopup::Toast()) toast->Clear().SetTitle(success).Open();
    return onLink.RaiseGuarded(true);
  }
  Ref<UIPopup> popup = UIPopup::Main();
  if (!popup) return;
  popup->Clear();
  if (response.result == tessel::LinkAccountResult::AlreadyLinkedToDifferentUser)
    popup->AddText(LoKeys::AccountAlreadyLinked)
        .AddButton(LoKeys::Cancel)
        .AddButton(LoKeys::LogIn, {this, &TesselAuth::ForgetAndReloadScene}, ButtonStyle::Green);
  else
    popup->AddTextValue(LocalizationOrder::FixOrder(Text(EnumText(response.result)))).AddButton(LoKeys::Ok);
  popup->Open();
}

void TesselAuth::UnlinkFacebook() {
  Unlink(m_Manager->Client->Accounts->UnlinkFacebookAccount, LogInWay::SocialNetwork, *m_Manager, [this] {
    if (services::SocialLogin::Inst().IsLoggedIn()) services::SocialLogin::Inst().LogOut();
    if (const Shared<UserAccountInfo>& account = m_Manager->User->Account.Value) account->facebookId = nullptr;
    GameEvents::OnFacebookLink->RaiseGuarded(false);
  });
}

void TesselAuth::UnlinkPlayServices() {
  Unlink(m_Manager->Client->Accounts->UnlinkPlayServices, LogInWay::GamesServices, *m_Manager, [] {
    if (GooglePlayServices::IsAuthenticated()) GooglePlayServices::LogOut();
    GameEvents::OnPlayServicesLink->RaiseGuarded(false);
  });
}

void TesselAuth::LinkGameCenter(bool) { Log::Error(kNoGameCenter); }
void TesselAuth::UnlinkGameCenter() { Log::Error(kNoGameCenter); }

}  // namespace game
