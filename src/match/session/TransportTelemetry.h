#pragma once

#include "foundation/core/Engine.h"

namespace game {

// What the match sends and receives: the totals of the last period of a second, or longer where traffic paused.
class TransportTelemetry {
 public:
  static int PacketsSentPerSecond();
  static float UpSpeedPerSecond();  // bytes
  static int PacketsReceivedPerSecond();
  static float DownSpeedPerSecond();

  static void TrackSentPacket(int bytes);
  static void TrackReceivedPacket(int bytes);
  static void Update();
  static bool IsTracking();  // packets flow

 private:
  struct State;
  static State& Current();
};

}  // namespace game
