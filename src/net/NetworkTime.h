#pragma once

#include <cstdint>

#include "net/Forward.h"

namespace net {

class NetworkTime {
 public:
  static constexpr double TICK_INTERVAL = 1.0 / 60;

  static double LocalTime();  // s since start-up, through pauses and slow motion
  static uint64_t LocalTimeMilliseconds();
  static double ElapsedSince(double time) { return LocalTime() - time; }

  static double Time();     // the host's LocalTime, on all peers; never goes back
  static double Rtt();      // s there and back, smoothed; 0 on a host
  static int GetAvgPing();  // the same in ms

  static int64_t LocalUtcNow();  // ms since 1970
  static double ElapsedSinceUTC(int64_t ms) { return double(LocalUtcNow() - ms) / 1000; }

 private:
  friend class NetworkClient;
  friend class NetworkManager;
  struct State;
  static State& Current();
  static void Start(double hostTime);
  static void OnAnswer(double sent, double hostTime);
  static void Advance();  // once a frame
};

}  // namespace net
