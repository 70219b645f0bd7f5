/*
 * Counts the match's packets and bytes in periods of a little over a second. The transport's
 * events call the two Track methods, which let Update close a period that has run out and then add
 * to the running one. The getters read the last closed period and don't call Update themselves,
 * and all counts sit in one State per world.
 */
#include "match/session/TransportTelemetry.h"

#include "engine/world/App.h"
#include "net/NetworkTime.h"
#include "net/Transport.h"

namespace game {

using net::NetworkTime;

namespace {

const LoadHook s_Start = BeforeFirstScene([] {
  net::Transport::OnPacketSent->Add(&TransportTelemetry::TrackSentPacket);
  net::Transport::OnPacketReceived->Add(&TransportTelemetry::TrackReceivedPacket);
});

// kTracking spans two periods and a bit, so a single late update doesn't yet count as silence.
constexpr double kPeriod = 1, kTracking = 2.01;  // s

struct Traffic {
  int packets = 0;
  float bytes = 0;
  void Add(int size) {
    ++packets;
    bytes += float(size);
  }
};

}  // namespace

struct TransportTelemetry::State {
  Traffic sent, received;            // of the last period
  Traffic sendingNow, receivingNow;  // so far
  double updated = 0;
};

TransportTelemetry::State& TransportTelemetry::Current() {
  static PerWorld<State> state;
  return *state;
}

int TransportTelemetry::PacketsSentPerSecond() { return Current().sent.packets; }
float TransportTelemetry::UpSpeedPerSecond() { return Current().sent.bytes; }
int TransportTelemetry::PacketsReceivedPerSecond() { return Current().received.packets; }
float TransportTelemetry::DownSpeedPerSecond() { return Current().received.bytes; }

void TransportTelemetry::TrackSentPacket(int bytes) {
  // Comes before the count, so that a packet after the period's end falls into the new one.
  Update();
  Current().sendingNow.Add(bytes);
}
void TransportTelemetry::TrackReceivedPacket(int bytes) {
  Update();
  Current().receivingNow.Add(bytes);
}

void TransportTelemetry::Update() {
  State& state = Current();
  // A period closes only on a call. If 30 packets came and then nothing calls for 5 s, those 30
  // become the last period undivided.
  if (NetworkTime::ElapsedSince(state.updated) <= kPeriod) return;
  // The running counters are left out here and so start again from zero.
  state = {.sent = state.sendingNow, .received = state.receivingNow, .updated = NetworkTime::LocalTime()};
}

bool TransportTelemetry::IsTracking() { return NetworkTime::ElapsedSince(Current().updated) < kTracking; }

}  // namespace game
