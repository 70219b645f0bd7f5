/*
 * Carries packets between worlds of one process through a queue of parcels on one shared line.
 * Each world's transport finds its station on that line by the world that is current when the
 * transport is made, so Join has to come first. Send works out when a parcel is due from the
 * client's faults and the receiver's clock as of its last poll. Poll moves that clock on and hands
 * out the earliest parcel due. A connection is a pair of linked ends, which both point to the
 * client's faults.
 */
#include "support/net/TestLine.h"

#include "net/Reader.h"

namespace net {

namespace {
PerWorld<Ref<TestLine>> s_Line;
}

class LineTransport : public Transport {
  DESCRIBED(LineTransport, Transport)

 public:
  ~LineTransport() override { Close(EndReason::Lost); }

  bool Listen(uint16_t port, int) override {
    auto isTaken = [&](uint16_t port) {
      return std::ranges::any_of(m_Line->m_Stations, [=](const auto& station) { return station.port == port; });
    };
    // Port 0 takes the first free number from 50000 up: with 50000 and 50001 taken, it gets 50002.
    if (port == 0)
      for (port = 50'000; isTaken(port);) ++port;
    if (isTaken(port)) return false;
    m_Station.port = port;
    return true;
  }
  void Connect(const Text&, uint16_t port) override { m_Line->Connect(m_Station, port); }
  bool Poll(Incoming& incoming) override { return m_Line && m_Line->Poll(m_Station, incoming); }
  void Send(Link link, Delivery delivery, std::span<const uint8_t> bytes) override {
    if (m_Line) m_Line->Send(*static_cast<TestLine::End*>(link), Incoming::Packet, delivery, bytes);
  }
  void Flush() override {}
  void Disconnect(Link link, bool, EndReason reason) override {
    if (m_Line) m_Line->Disconnect(*static_cast<TestLine::End*>(link), reason);
  }
  void Close(EndReason reason) override {
    if (m_Line) m_Line->Close(m_Station, reason);
  }
  Text ToText() const override { return "Test line"; }

 private:
  Ref<TestLine> m_Line = *s_Line;
  // Has to stay below m_Line, which it reads. Stations live in a std::list, so the reference stays
  // good when others are added.
  TestLine::Station& m_Station = m_Line->StationOf(World::Current());
};
REGISTER(LineTransport);

void TestLine::Join(World& world) {
  World::Use use(world);
  *s_Line = this;
  *Transport::Kind = &ClassOf<LineTransport>();
}

TestLine::Station& TestLine::StationOf(World& world) {
  for (Station& station : m_Stations)
    if (station.world == &world) return station;
  return m_Stations.emplace_back(Station{&world});
}

// If no station has the port, the refusal goes straight into the queue, because Send drops
// whatever comes from an end without a partner.
void TestLine::Connect(Station& client, uint16_t port) {
  End& near = m_Ends.emplace_back(End{&client});
  near.faults = &client.faults;
  for (Station& host : m_Stations)
    if (host.port == port) {
      End& far = m_Ends.emplace_back(End{&host, &near, &client.faults});
      near.other = &far;
      // Only the host is told now. The client's own Connected leaves when the host polls this one.
      return Send(near, Transport::Incoming::Connected, Transport::Delivery::Reliable, {});
    }
  // Nobody listens.
  m_Parcels.push_back(
      {client.now, ++m_Sent, &near, Transport::Incoming::Disconnected, Transport::Delivery::Reliable, {}});
}

void TestLine::Send(End& from, Transport::Incoming::Kind kind, Transport::Delivery delivery,
                    std::span<const uint8_t> bytes) {
  if (from.isClosed || !from.other) return;
  if (tap && kind == Transport::Incoming::Packet) Tap(from, delivery, bytes);
  End& to = *from.other;
  const Faults& faults = *from.faults;
  // Both random draws come before the return for lost packets, so a lost one uses as many numbers
  // of the seed's series as one that arrives.
  bool isLost = Random() < faults.loss, isReliable = delivery == Transport::Delivery::Reliable;
  double due = to.station->now + faults.delay + faults.jitter * Random();
  if (isReliable) {
    // The price of sending again: with a delay of 0.05 s, a lost packet comes 0.2 s later.
    if (isLost) due += 2 * faults.delay + 0.1;
    // Never earlier than the one before: if that is due at 3.4 and this one at 3.2, both are due
    // at 3.4, and Poll takes equal times in the order of the queue.
    due = to.lastReliable = std::max(due, to.lastReliable);
  } else if (isLost || faults.cut) {
    return;
  }
  m_Parcels.push_back({due, ++m_Sent, &to, kind, delivery, {bytes.begin(), bytes.end()}});
}

bool TestLine::Poll(Station& station, Transport::Incoming& incoming) {
  station.now = Clock::Real();
  while (true) {
    auto isDue = [&](const Parcel& parcel) {
      return parcel.to->station == &station && parcel.due <= station.now + 1e-9;
    };
    // During a cut, due packets that aren't reliable are gone for good, while reliable ones stay
    // queued until it ends. Parcels for a closed end are dropped either way.
    m_Parcels.remove_if([&](const Parcel& parcel) {
      bool isLost = parcel.to->faults->cut && parcel.delivery != Transport::Delivery::Reliable;
      return isDue(parcel) && (isLost || parcel.to->isClosed);
    });
    auto next = m_Parcels.end();
    for (auto at = m_Parcels.begin(); at != m_Parcels.end(); ++at)
      if (isDue(*at) && !at->to->faults->cut && (next == m_Parcels.end() || at->due < next->due)) next = at;
    if (next == m_Parcels.end()) return false;
    Parcel parcel = std::move(*next);
    m_Parcels.erase(next);
    if (parcel.delivery == Transport::Delivery::Sequenced) {
      // Older than one already delivered: after number 7, number 5 is skipped.
      if (parcel.number < parcel.to->lastSequenced) continue;
      parcel.to->lastSequenced = parcel.number;
    }
    // The host's answer to a new client.
    if (parcel.kind == Transport::Incoming::Connected && station.port)
      Send(*parcel.to, Transport::Incoming::Connected, Transport::Delivery::Reliable, {});
    if (parcel.kind == Transport::Incoming::Disconnected) parcel.to->isClosed = true;
    // Kept in the line because the parcel dies on return. The next delivery to any station
    // overwrites it.
    m_Bytes = std::move(parcel.bytes);
    incoming = {parcel.kind, parcel.to, "test line", parcel.delivery, m_Bytes};
    // Disconnect sends its reason as the only byte. A refused connection brings none, so there is
    // nothing to read.
    if (parcel.kind == Transport::Incoming::Disconnected && !m_Bytes.empty())
      incoming.reason = EndReason(std::exchange(m_Bytes, {})[0]), incoming.bytes = {};
    return true;
  }
}

void TestLine::Disconnect(End& end, EndReason reason) {
  auto number = uint8_t(reason);
  // Before the end is marked closed, or Send would drop the notice.
  Send(end, Transport::Incoming::Disconnected, Transport::Delivery::Reliable, {&number, 1});
  end.isClosed = true;
}

void TestLine::Close(Station& station, EndReason reason) {
  for (End& end : m_Ends)
    if (end.station == &station && !end.isClosed) Disconnect(end, reason);
  station.port = 0;
}

void TestLine::Tap(const End& from, Transport::Delivery delivery, std::span<const uint8_t> bytes) {
  World &sender = *from.station->world, &receiver = *from.other->station->world;
  if (delivery == Transport::Delivery::Sequenced) return tap(sender, receiver, Unreliable, bytes);
  Channel channel = delivery == Transport::Delivery::Reliable ? Reliable : Unreliable;
  // Other packets hold several messages in a row, each behind its byte count, so the tap is called
  // once for each.
  Reader reader(bytes);
  while (reader.Remaining() > 0) tap(sender, receiver, channel, reader.ReadRaw(reader.ReadCount()));
}

}  // namespace net
