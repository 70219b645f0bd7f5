#pragma once

#include "foundation/core/MonoSingleton.h"
#include "foundation/prefs/PersistentValue.h"
#include "services/Voice.h"

namespace game {

class VivoxChannel;
class VivoxMute;
struct VoiceChatSettings;

// The log-in with the voice service. It lasts while a channel wants to be connected, and a little longer.
class VivoxManager : public MonoSingleton<VivoxManager> {
  DESCRIBED(VivoxManager, MonoSingleton<VivoxManager>)

 public:
  using LoginState = services::VoiceSession::State;

  static constexpr double kTokenLife = 180;  // s
  static constexpr const char* kMicrophone = "android.permission.RECORD_AUDIO";
  static inline PerWorld<bool> Verbose;

  FIELD(mute, Ref<VivoxMute>);
  FIELD(verbose, bool) = false;

  List<Ref<VivoxChannel>> Channels;
  Ref<services::VoiceSession> Session;

  static const Shared<VoiceChatSettings>& Settings();
  static void Tell(std::string_view line);  // the log, if it is verbose
  LoginState State() const { return Session ? Session->GetState() : LoginState::LoggedOut; }
  bool ShouldLogIn() const;
  std::vector<services::VoiceParticipant*> Participants() const;  // of all channels, the player included

  void Add(VivoxChannel* channel);
  void Remove(VivoxChannel* channel);
  void CheckState();
  void LogIn();
  void LogOut();
  void CreateSession();
  void DestroySession();

  static bool HasPermissions();                                    // for the microphone
  static void RequestPermissions(const Callback<bool>& callback);  // called at once: the player answers later

  void OnCreate() override;
  void OnFirstFrame() override { Start(StartUp()); }
  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();
  static inline const PersistentBool PrevHasPermissions{"prev_mic_permission"};

  Routine StartUp();
  Routine InitialiseService();
  void CheckChannels();
  void OnLogInAnswered(const Text& error);
  void OnStateChanged(LoginState state);
  void LeaveAccount();
  void OnMicrophonePermissionChanged(bool granted);

  Text m_Account;  // whose session it is
  int logInFailCount = 0;
  double delayLoginUntil = 0, keepLoggedInUntil = kNever;  // real time
};

}  // namespace game
