#pragma once

#include "match/net/sync/CircularBuffer.h"
#include "match/net/sync/TransformSynchSettings.h"

namespace game {

enum class SynchState { None, Interpolation, Extrapolation, Teleport };

// Moves one transform as its sender's went: between the states that have come, or on for a while when none has.
class TransformSynchProcessor {
 public:
  static constexpr int MIN_BUFFER_COUNT = 10, MAX_BUFFER_COUNT = 100;

  TransformSynchProcessor(Shared<TransformSynchSettings> settings, float sendInterval);

  const Shared<TransformSynchSettings>& Settings() const { return m_Settings; }
  CircularBuffer<TransformState> Buffer;  // the newest first
  TransformState targetState;             // towards which it moves
  SynchState LastSynchState = SynchState::None;

  // Its part of a message. All times are the sender's, in seconds; a transform at rest began to move after `before`.
  void Deserialize(net::Reader& reader, double time, double before);
  void AddState(const TransformState& state, double before);
  void Teleport(const TransformState& state);

  void Synchronize(double time);  // once a frame

 private:
  bool Interpolate(double time);
  bool Extrapolate(double time);
  bool Teleport();  // where it may not go on by itself
  void ApplyState(const TransformState& state, TransformFlags flags, float lerpSpeed) const;

  Shared<TransformSynchSettings> m_Settings;
  double m_TimeSpentExtrapolating = 0;
  TransformFlags m_Unfinished = TransformFlags::Idle;  // axes that haven't come to their last value
};

}  // namespace game
