/*
 * Logs the player in to the voice service while some channel wants to connect, and out again after
 * a delay. StartUp waits for settings, service and player id in turn, then creates the session;
 * from there CheckState decides, called on events and every 180 frames. A session belongs to one
 * account and is replaced after each log-out. Channels connect by themselves once they are told to
 * check after the log-in.
 */
#include "online/voice/VivoxManager.h"

#include "engine/world/App.h"
#include "engine/world/Clock.h"
#include "engine/world/Permissions.h"
#include "models/TitleSettings.h"
#include "online/Errands.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselAuth.h"
#include "online/TesselError.h"
#include "online/TesselManager.h"
#include "online/data/Title.h"
#include "online/voice/VivoxChannel.h"
#include "online/voice/VivoxEvents.h"
#include "online/voice/VivoxMute.h"

namespace game {

REGISTER(VivoxManager);

using services::Voice;

const Shared<VoiceChatSettings>& VivoxManager::Settings() { return Title::Settings->VoiceChat.Value; }

void VivoxManager::Tell(std::string_view line) {
  if (*Verbose) Log::Info(line);
}

void VivoxManager::OnCreate() {
  *Verbose = verbose;
  // The service is shut down with the app, not with this component, which only logs out.
  App::OnQuitting->Add(this, [] { Voice::Inst().CleanUp(); });
}

// Whoever signs out of the game must not be heard any more.
void VivoxManager::OnDestroying() {
  MonoSingleton::OnDestroying();
  LogOut();
}

Routine VivoxManager::StartUp() {
  constexpr double kPatience = 180, kPause = 0.1;  // s
  auto areSet = [] { return Settings() && !Settings()->serverUri.IsEmpty(); };
  // Asks every 0.1 s for up to 180 s. If the settings come later than that, voice chat stays off
  // for this manager.
  for (double end = Clock::Real() + kPatience; !areSet() && Clock::Real() < end;) co_await RealSeconds(kPause);
  if (!areSet()) co_return Log::Error("Title.Settings.VoiceChat.Value is not set");

  Title::Settings->VoiceChat.AddListener(Callback<>(this, &VivoxManager::CheckState), true);
  co_await InitialiseService();
  VivoxEvents::OnShouldConnectChanged->Add(this, [this](VivoxChannel*) { CheckState(); });
  VivoxEvents::OnMicrophonePermissionChanged->Add(this, &VivoxManager::OnMicrophonePermissionChanged);
  while (LocalPlayerInfo::PlayerID().IsEmpty()) co_await RealSeconds(kPause);
  // CheckState may have run before, but without a session LogIn only writes to the log. Hence the
  // new check right after this.
  CreateSession();
  CheckState();
}

Routine VivoxManager::InitialiseService() {
  // Shared with the answer, which can then still write to it if this routine has ended. An error
  // counts as an answer too; whether the service runs is asked in ShouldLogIn.
  auto isAnswered = Shared<bool>::Make(false);
  auto onAnswer = [isAnswered](const Text& error) {
    *isAnswered = true;
    if (!error.IsAbsent()) Log::Error("The voice service didn't start: " + error);
  };
  Voice::Inst().Initialise(Settings()->serverUri, Settings()->domain, Settings()->tokenIssuer, onAnswer);
  co_await Until([&] { return *isAnswered; });
}

void VivoxManager::OnEachFrame() {
  constexpr int kFramesBetweenChecks = 180;
  // At 60 frames a second that is every 3 s, at 30 every 6 s.
  if (Clock::Frames() % kFramesBetweenChecks != 0) return;
  CheckState();
  CheckChannels();
}

// ---- Channels

void VivoxManager::CheckChannels() {
  // Goes through a copy, so the list may change while a channel reacts.
  for (const Ref<VivoxChannel>& channel : List(Channels)) channel->CheckState();
}

void VivoxManager::Add(VivoxChannel* channel) {
  if (!Channels.Contains(channel)) Channels.Add(channel);
}

void VivoxManager::Remove(VivoxChannel* channel) {
  // Entries whose channel is gone are cleared out along the way.
  bool wasThere = Channels.RemoveIf([&](const Ref<VivoxChannel>& other) { return !other || other == channel; });
  if (wasThere && Session && channel->Session) Session->DeleteChannel(Text(channel->Session->Name()));
}

std::vector<services::VoiceParticipant*> VivoxManager::Participants() const {
  std::vector<services::VoiceParticipant*> all;
  for (const Ref<VivoxChannel>& channel : Channels)
    if (channel->Session) std::ranges::copy(channel->Session->Participants(), std::back_inserter(all));
  return all;
}

// ---- The log-in

bool VivoxManager::ShouldLogIn() const {
  return Voice::Inst().IsStarted() && Settings() && Settings()->enabled &&
         Channels.Find([](const Ref<VivoxChannel>& channel) { return channel->ShouldConnect(); });
}

void VivoxManager::CheckState() {
  // Comes first: nothing may be logged in or kept for an account that is no longer the player's.
  if (Session && m_Account != LocalPlayerInfo::PlayerID()) return LeaveAccount();
  if (ShouldLogIn()) {
    keepLoggedInUntil = kNever;
    LogIn();
  } else if (State() == LoginState::LoggedIn && keepLoggedInUntil == kNever) {
    // Sets the deadline once. With a delay of 10 s and the last wish gone at 100, it is 110, and
    // the first check from then on logs out. A new wish before that puts it back to kNever, which
    // no clock reaches.
    keepLoggedInUntil = Clock::Real() + Settings()->logOutDelay;
  } else if (Clock::Real() >= keepLoggedInUntil) {
    LogOut();
  }
}

void VivoxManager::LogIn() {
  if (!Session) return Log::Info("Vivox Log in Session is null");
  // Both the regular checks and the events lead here, so a log-in under way or a pause after a
  // failure must end the call.
  if (State() != LoginState::LoggedOut || Clock::Real() < delayLoginUntil) return;
  Text token = Session->Token(Settings()->tokenSigningKey.Reveal(), kTokenLife);
  Session->LogIn(TesselAuth::WayTo(Settings()->serverUri), token, {this, &VivoxManager::OnLogInAnswered});
}

void VivoxManager::OnLogInAnswered(const Text& error) {
  constexpr int kMostDoublings = 7;
  if (error.IsAbsent()) {
    logInFailCount = 0;
    delayLoginUntil = 0;
    return;
  }
  Log::Error("The voice log-in failed: " + error);
  // Only the first failure in a row is shown to the player; the retries fail silently.
  if (logInFailCount == 0 && error == services::VoiceSession::kNoAnswer && Errands::IsSignedIn())
    TesselManager::Inst()->Error->TellUnreachable("#voice_unreachable");
  // The pause doubles with each failure: 2 s after the first, 4 after the second, 128 from the
  // seventh on. The limit also keeps the shift small.
  delayLoginUntil = Clock::Real() + (1 << std::min(++logInFailCount, kMostDoublings));
}

void VivoxManager::LogOut() {
  // Without a session State() is LoggedOut, so Session isn't null past this check.
  if (State() != LoginState::LoggedOut && State() != LoginState::LoggingOut) Session->LogOut();
}

// Another player has signed in. Once the session is logged out, a new one is his.
void VivoxManager::LeaveAccount() {
  // From a log-in this only starts the log-out; OnStateChanged then makes the new session. The
  // steps below are for a change of account while logged out.
  if (State() != LoginState::LoggedOut) return LogOut();
  DestroySession();
  if (!LocalPlayerInfo::PlayerID().IsEmpty()) CreateSession();
}

void VivoxManager::CreateSession() {
  if (Session) return Log::Error("Session should be null");
  m_Account = LocalPlayerInfo::PlayerID();
  Session = Voice::Inst().Session(m_Account);
  Session->OnStateChanged.Add(this, &VivoxManager::OnStateChanged);
}

void VivoxManager::DestroySession() {
  // The old session must not report to the manager once another has taken its place.
  if (Session) Session->OnStateChanged.Remove(this, &VivoxManager::OnStateChanged);
  Session = nullptr;
}

void VivoxManager::OnStateChanged(LoginState state) {
  Tell(Format("Vivox Log In State: {0}", state));
  VivoxEvents::OnLogInStateChange->RaiseGuarded(state);
  if (state == LoginState::LoggedIn) CheckChannels();  // the next check is far off where few frames are drawn
  if (state != LoginState::LoggedOut) return;
  // The new session takes the player id of this moment, so a change of account is covered as well.
  DestroySession();
  CreateSession();
}

// ---- The microphone

bool VivoxManager::HasPermissions() {
  bool granted = Permissions::Has(kMicrophone);
  if (granted == PrevHasPermissions.Value()) return granted;
  Tell(Format("Permission changed {0}: {1}", kMicrophone, granted));
  // Stored before the event, or a listener that asks HasPermissions would raise it again.
  PrevHasPermissions.SetValue(granted);
  VivoxEvents::OnMicrophonePermissionChanged->RaiseGuarded(granted);
  return granted;
}

void VivoxManager::RequestPermissions(const Callback<bool>& callback) {
  if (HasPermissions()) return callback(true);
  Tell(Format("Requesting permissions {0}", kMicrophone));
  Permissions::Request(kMicrophone);
  // Tells how things stand right after asking, which may be before the player has answered.
  callback(HasPermissions());
}

// The next check connects them again, with the microphone.
void VivoxManager::OnMicrophonePermissionChanged(bool granted) {
  if (!granted || Channels.IsEmpty()) return;
  Tell("Microphone Permission was granted, reconnecting all the cahnnels");
  // The wish to connect stays as it is, which is why the regular check brings them back.
  for (const Ref<VivoxChannel>& channel : Channels) channel->Disconnect();
}

}  // namespace game
