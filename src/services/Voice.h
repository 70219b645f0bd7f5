#pragma once

#include "engine/base/Event.h"
#include "engine/base/Names.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::Event;
using engine::Ref;
using engine::Text;

// Somebody in a voice channel, oneself included.
class VoiceParticipant : public engine::Tracked {
 public:
  virtual const Text& Account() const = 0;
  virtual float Energy() const = 0;  // of the speech, from 0 to 1
  virtual bool IsMuted() const = 0;  // on this device only
  virtual void SetMuted(bool muted) = 0;
};

class VoiceChannel : public engine::Tracked {
 public:
  enum class State { Disconnected, Connecting, Connected, Disconnecting };
  struct Options {
    bool audio = true, text = false;
    bool transmits = true;  // this channel, and no other one, gets what is said here
  };

  virtual const Text& Name() const = 0;
  virtual State GetState() const = 0;
  virtual Text Token(const Text& key, double seconds) const = 0;  // signed on the device, good for so long
  // `done` gets an error, or absent; nobody answers what is ended meanwhile.
  virtual void Connect(const Text& token, const Options& options, Callback<Text> done) = 0;
  virtual void Disconnect(Callback<> done = {}) = 0;
  virtual std::vector<VoiceParticipant*> Participants() const = 0;

  Event<VoiceParticipant*> OnAdded, OnRemoving, OnUpdated;
};
ENUM_NAMES(VoiceChannel::State, Disconnected, Connecting, Connected, Disconnecting)

// One account's log-in.
class VoiceSession : public engine::Tracked {
 public:
  enum class State { LoggedOut, LoggedIn, LoggingIn, LoggingOut };

  virtual State GetState() const = 0;
  virtual Text Token(const Text& key, double seconds) const = 0;
  static constexpr const char* kNoAnswer = "There is no answer.";
  virtual void LogIn(const Text& server, const Text& token, Callback<Text> done) = 0;  // as in `Connect`
  virtual void LogOut() = 0;
  virtual Ref<VoiceChannel> Channel(const Text& name) = 0;  // the same one until it is deleted
  virtual void DeleteChannel(const Text& name) = 0;

  Event<State> OnStateChanged;
};
ENUM_NAMES(VoiceSession::State, LoggedOut, LoggedIn, LoggingIn, LoggingOut)

// Talking to each other. Everything is called on the main thread.
class Voice {
 public:
  static Voice& Inst();  // the current world's
  virtual ~Voice() = default;

  virtual void Initialise(const Text& server, const Text& domain, const Text& issuer, Callback<Text> done) = 0;
  virtual bool IsStarted() const = 0;
  virtual void CleanUp() = 0;

  virtual Ref<VoiceSession> Session(const Text& account) = 0;  // the same one while the account is
  virtual bool IsInputMuted() const = 0;                       // as it starts
  virtual void SetInputMuted(bool muted) = 0;
  virtual void FindMicrophone(Callback<bool> done) = 0;  // whether there is one; late while a device opens
  virtual bool IsDeaf() const = 0;                       // he is to be heard, but no microphone opens
  virtual void SetVolume(float gain) = 0;                // of all voices
};

}  // namespace services
