#pragma once

#include <memory>
#include <span>
#include <string>

namespace engine {

class VoiceMixer;

// The system's usual loudspeaker or microphone, at 48000 samples a second. To open or close one may take seconds, as
// with a wireless headset, or have no end, and SDL locks its list of devices meanwhile. So both happen on a thread of
// its own, which owns what it touches, and only threads that may wait ask for that list.
class SoundDevice {
 public:
  explicit SoundDevice(std::shared_ptr<VoiceMixer> mixer = nullptr);  // that it plays; a microphone has none
  SoundDevice(const SoundDevice&) = delete;
  ~SoundDevice();

  // What was said last holds, once the device has done what it is at.
  void Open();  // also a lost one, or after a failure
  void Close();

  bool IsOpening() const;
  bool IsLate() const;          // it has been opening for longer than any device that works
  bool IsOpen() const;          // until it is unplugged
  std::string Failure() const;  // why it couldn't be opened last time

  bool Read(std::span<float> samples);  // of a microphone, in mono: all of them or none

  static bool HasMicrophone();  // for a thread that may wait: for a device that opens, or for the sound server
  static void LeaveThread();    // at the end of each thread that has used one

 private:
  struct State;
  void Want(bool isWanted);
  static void Work(const std::shared_ptr<State>& state);

  const std::shared_ptr<State> m_State;
};

}  // namespace engine
