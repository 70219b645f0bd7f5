/*
 * Streams the state of a networked component from one sending peer to its listeners. In frames,
 * physics steps or late frames, SendToListeners collects what changed into a history for each
 * listener and sends it as unreliable messages to those that are due, until all of them know that
 * the state is at rest. A receiver asks for everything when its object gets a network id, and for
 * repetitions when it notices gaps or silence. HandleMessage finds the stream by its id, and
 * Receive sorts requests from state. Begin and Receive must agree on the layout of the header.
 */
#include "match/net/sync/NetworkSerializer.h"

#include "engine/world/Clock.h"
#include "foundation/core/Tools.h"
#include "match/net/sync/NetworkTransform.h"
#include "net/Message.h"
#include "net/NetworkClient.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"
#include "net/NetworkTime.h"

namespace game {

using net::NetworkClient;
using net::NetworkServer;
using net::NetworkTime;

namespace {
PerWorld<RentedArray<uint8_t>::Holder> s_Message;  // of the stream that sends now
}

constexpr double kRepeatedFor = 6;  // s after a request; a gap may also be a change of the send interval

template <class T>
void NetworkSerializer<T>::Init() {
  // A process can be server and client at once, so the flag tells Receive on which side the
  // message came in.
  NetworkServer::HandleRaw(T::kWireName, [](auto& from, auto& reader) { HandleMessage(from, reader, true); });
  NetworkClient::HandleRaw(T::kWireName, [](auto& from, auto& reader) { HandleMessage(from, reader, false); });
}

// On a host the server's role decides: it sends a ServerToAll stream and receives a ClientToServer
// one. IsReceiver mirrors these conditions, so a peer is never both.
template <class T>
bool NetworkSerializer<T>::IsSender() const {
  switch (SendDirection()) {
    case StreamDirection::ServerToAll:
      return NetworkServer::IsActive();
    case StreamDirection::ClientToServer:
      return NetworkClient::IsActive() && !NetworkServer::IsActive() && NetIdenitity && NetIdenitity->HasAuthority();
    default:
      return false;
  }
}

template <class T>
bool NetworkSerializer<T>::IsReceiver() const {
  switch (SendDirection()) {
    case StreamDirection::ServerToAll:
      return NetworkClient::IsActive() && !NetworkServer::IsActive();
    case StreamDirection::ClientToServer:
      return NetworkServer::IsActive();
    default:
      return false;
  }
}

// 0 means that there is no shared object; HandleMessage ignores that id.
template <class T>
uint16_t NetworkSerializer<T>::StreamId() const {
  return NetIdenitity ? uint16_t(NetIdenitity->netId) : uint16_t(0);
}

template <class T>
int NetworkSerializer<T>::SendRate() const {
  constexpr double kTick = NetworkTime::TICK_INTERVAL;
  // The lower limit keeps an interval of 0 from dividing by zero and gives the tick rate instead.
  // 0.05 s gives 20, provided that the tick is no longer.
  return int(RoundEven(1 / std::max(kTick, std::min(double(SendInterval()), 1000.0))));
}

// ---- Life

template <class T>
void NetworkSerializer<T>::OnCreate() {
  Spawned->Add(static_cast<T*>(this));
  NetIdenitity = Get<net::NetworkIdentity>();
}

// The identity and the listeners are brought up to date first, so that what is sent here goes to
// the present observers.
template <class T>
void NetworkSerializer<T>::OnEachFrame() {
  FollowIdentity();
  UpdateListeners();
  SendAt(CallbackMethod::OnUpdate);
  // The sender fell silent in the middle of a movement: the last messages are lost.
  if (m_Clock.isMoving && m_Clock.Silence() > std::max(StreamClock::kPause, 3 * SendInterval())) {
    // Cleared so that one silence causes one request; the next accepted message with movement sets
    // it again.
    m_Clock.isMoving = false;
    Request(MessageEvent::Repeat);
  }
}

// An object may stay through several matches.
template <class T>
void NetworkSerializer<T>::FollowIdentity() {
  uint32_t id = NetIdenitity ? NetIdenitity->netId : 0;
  // The id is stored even when it is 0, so an object that loses its id and gets the same one back
  // starts afresh.
  if (id == std::exchange(m_NetId, id) || id == 0) return;
  // Stamps and gaps of the former stream mean nothing in the new one, and the first gap may ask
  // for repetitions at once.
  m_Clock = StreamClock(SendRate());
  m_RenewAt = 0;
  OnStreamBegins();
  if (IsReceiver()) Request(MessageEvent::SendInitial);
}

template <class T>
void NetworkSerializer<T>::UpdateListeners() {
  net::Connection* host = NetworkClient::Connection();
  // Stays empty on a peer that doesn't send, which removes all its listeners below.
  std::span<net::Connection* const> wanted;
  if (IsSender() && NetIdenitity)
    wanted =
        SendDirection() == StreamDirection::ServerToAll ? std::span(NetIdenitity->Observers()) : std::span(&host, 1);

  auto isSame = [](const auto& entry, const net::Connection* client) { return entry.value.conn == client; };
  if (std::ranges::equal(Listeners, wanted, isSame)) return;  // nobody came or went
  auto isGone = [&](const auto& entry) { return std::ranges::find(wanted, entry.value.conn.Get()) == wanted.end(); };
  // Goes from the end, so that a removal doesn't shift the entries still to be checked.
  for (int i = Listeners.Count(); i-- > 0;)
    if (isGone(Listeners.begin()[i])) Listeners.RemoveAt(i);
  for (net::Connection* listener : wanted)
    if (!listener->IsLocalClient())  // it shares the host's objects
      Listeners.Add(listener->connectionId, {.conn = listener, .sendInterval = SendInterval()});
}

// ---- The sender

template <class T>
net::Writer& NetworkSerializer<T>::Begin(MessageEvent event) const {
  net::Writer& writer = net::BeginMessage(net::WireId(T::kWireName));
  writer.Write(StreamId());
  writer.Write(event);
  // The stamp is the low 16 bits of the milliseconds, so it wraps after 65.536 s. Requests have
  // none, and Receive doesn't look for one there.
  if (event == MessageEvent::ReceiveMessage || event == MessageEvent::ReceiveInitial) writer.Write(uint16_t(m_Noted));
  return writer;
}

// Two ordinary calls in the same millisecond still get different stamps: after 1000 the next is
// 1001.
template <class T>
void NetworkSerializer<T>::NoteChanges(bool all) {
  // Receivers drop changes whose stamp they know. Everything they take always, so asking for it moves no clock on.
  m_Noted = std::max(all ? m_Noted : m_Noted + 1, NetworkTime::LocalTimeMilliseconds());
  m_Flags.clear();
  FindChanges(m_Flags, all);
  // This can only end the rest; SendToListeners is what declares it.
  m_IsAtRest &= std::ranges::all_of(m_Flags, [](TransformFlags flags) { return flags == TransformFlags::Idle; });
  if (m_IsAtRest) return;
  for (auto& [id, listener] : Listeners) {
    listener.changes.resize(m_Flags.size());
    // Added to what is there already, so a listener with a longer interval finds in its next
    // message all that changed since its last.
    for (size_t i = 0; i < m_Flags.size(); ++i) listener.changes[i][0] |= m_Flags[i];
  }
}

template <class T>
void NetworkSerializer<T>::SendToListeners() {
  double now = Clock::Now();
  auto isDue = [now](const auto& entry) { return entry.value.nextSendTime <= now; };
  // When nobody is due, changes aren't even looked for; the next search finds them together.
  if (!IsSender() || !Tools::Exists(Listeners, isDue)) return;
  NoteChanges(false);
  // Assumes rest for the loop below to disprove. If it was at rest already, there is nothing to
  // tell.
  if (std::exchange(m_IsAtRest, true)) return;
  if (!*s_Message) s_Message->reset(RentedArray<uint8_t>::RentArray(0));
  (*s_Message)->Clear();
  // Rest holds only if all listeners were due and none had anything left to hear. The &= doesn't
  // skip its right side, so the listeners after a busy one are still served.
  for (auto& entry : Listeners) m_IsAtRest &= isDue(entry) && !SendChanges(entry.value, **s_Message);
}

// Most listeners get the same message as the one before. False: this one knows that all is at rest.
template <class T>
bool NetworkSerializer<T>::SendChanges(ListenerSettings& listener, RentedArray<uint8_t>& message) {
  bool isLossy = NetworkTime::LocalTime() < listener.lossyUntil;
  m_Flags.clear();
  // Normally just the changes since the last message count. For a lossy listener the four older
  // entries are added, so that each change travels in up to five messages.
  for (const auto& changes : listener.changes) {
    m_Flags.push_back(changes[0]);
    if (isLossy)
      for (TransformFlags former : changes) m_Flags.back() |= former;
  }
  bool isMoving = std::ranges::any_of(m_Flags, [](TransformFlags flags) { return flags != TransformFlags::Idle; });
  // Rest is told in steps. After the last change, the first idle call sends all of sinceRest once
  // more, the second sends idle flags and clears isMoving, and the third ends here.
  if (!isMoving && !listener.isMoving) return false;
  if (isMoving) {
    listener.sinceRest.resize(m_Flags.size());
    std::ranges::transform(m_Flags, listener.sinceRest, listener.sinceRest.begin(), std::bit_or());
  } else if (!listener.sinceRest.empty()) {  // a jump's only message may be lost
    m_Flags.swap(listener.sinceRest);
    listener.sinceRest.clear();
    isMoving = true;
  }
  // Within one round equal flags mean equal bytes, so the message is used again. The buffer is
  // cleared for each round, and while it is empty m_Sent belongs to an earlier one.
  if (message.IsEmpty() || m_Sent != m_Flags) {
    net::Writer& writer = Begin(MessageEvent::ReceiveMessage);
    if (!Serialize(writer, m_Flags)) return true;
    message.Clear();
    message.AddRange(writer.Bytes());
    m_Sent = m_Flags;
  }
  // On failure the history and the send time stay as they are, so the next call tries again with
  // the same changes.
  if (!listener.conn->SendBytes(&message, false, net::Unreliable)) return true;
  listener.isMoving = isMoving;
  listener.nextSendTime = Clock::Now() + listener.sendInterval;
  for (auto& changes : listener.changes) {
    // Makes room for the changes after this message: {A, B, 0, 0, 0} becomes {0, A, B, 0, 0}, and
    // the fifth entry drops out.
    std::shift_right(changes.begin(), changes.end(), 1);
    changes[0] = TransformFlags::Idle;
  }
  return true;
}

template <class T>
void NetworkSerializer<T>::SendInitial() {
  // Newcomers must be on the list before the state goes out.
  UpdateListeners();
  SendEverything(nullptr);
}

template <class T>
void NetworkSerializer<T>::Answer(net::Connection& to) {
  // A request can arrive before this frame's update has added its connection.
  if (!Listeners.Find(to.connectionId)) UpdateListeners();
  ListenerSettings* listener = Listeners.Find(to.connectionId);
  // Further requests from the same connection in one frame are dropped.
  if (listener && std::exchange(listener->answeredFrame, Clock::Frames()) != Clock::Frames()) SendEverything(&to);
}

template <class T>
void NetworkSerializer<T>::SendEverything(net::Connection* only) {
  // Changes found here also go into the histories of all listeners, so those that don't get this
  // message aren't left without them.
  NoteChanges(true);
  m_Flags = Everything();
  for (TransformFlags& flags : m_Flags) flags |= TransformFlags::Teleport;
  net::Writer& writer = Begin(MessageEvent::ReceiveInitial);
  if (!Serialize(writer, m_Flags)) return;
  m_IsAtRest = false;
  for (auto& [id, listener] : Listeners) {
    if (only && listener.conn != only) continue;
    listener.conn->SendBytes(writer.TakeRent(), true);
    // Makes SendChanges tell this listener about the rest, even if nothing changes any more. Its
    // history can be emptied, as the message holds everything.
    listener.isMoving = true;
    listener.changes.assign(m_Flags.size(), {});
  }
}

template <class T>
void NetworkSerializer<T>::Repeat(net::Connection& to) {
  ListenerSettings* listener = Listeners.Find(to.connectionId);
  if (!listener) return;
  listener->lossyUntil = NetworkTime::LocalTime() + kRepeatedFor;
  // Without this SendToListeners would stop early for a resting object and the repetition would
  // never go out.
  m_IsAtRest = false;
  m_Flags = Everything();
  listener->changes.resize(m_Flags.size());
  for (size_t i = 0; i < m_Flags.size(); ++i) listener->changes[i][0] |= m_Flags[i];
}

// ---- The receiver

template <class T>
void NetworkSerializer<T>::Request(MessageEvent event) {
  // On the server the sender is the client that owns the object, elsewhere it is the server.
  bool isHost = NetworkServer::IsActive();
  Ref<net::Connection> sender = isHost ? NetIdenitity->connectionToClient : Ref(NetworkClient::Connection());
  if (sender && !sender->IsLocalClient()) sender->SendBytes(Begin(event).TakeRent(), true);
}

template <class T>
void NetworkSerializer<T>::HandleMessage(net::Connection& from, net::Reader& reader, bool isHost) {
  auto id = reader.Read<uint16_t>();
  auto event = reader.Read<MessageEvent>();
  // Messages for an object not known here are dropped; FollowIdentity asks for everything once it
  // has its id.
  for (T& stream : *Spawned)
    if (id != 0 && stream.StreamId() == id) return stream.Receive(from, reader, event, isHost);
}

template <class T>
void NetworkSerializer<T>::Receive(net::Connection& from, net::Reader& reader, MessageEvent event, bool isHost) {
  // True if messages on this side come from the sending end of the stream. Requests travel the
  // other way, so they are answered only when it is false; on the server, state is taken only from
  // the owner's connection.
  bool isFromSender = SendDirection() == (isHost ? StreamDirection::ClientToServer : StreamDirection::ServerToAll);
  if (event == MessageEvent::SendInitial || event == MessageEvent::Repeat) {
    if (!isFromSender && IsSender()) event == MessageEvent::Repeat ? Repeat(from) : Answer(from);
  } else if (isFromSender && IsReceiver() && (!isHost || NetIdenitity->connectionToClient == &from)) {
    if (!m_Clock.Accept(reader.Read<uint16_t>(), event == MessageEvent::ReceiveInitial)) return;
    m_Clock.isMoving = Deserialize(reader);
    // While repetitions are running, a gap of up to kRepetitions is covered by them, so only a
    // larger one asks again.
    if (m_Clock.Gap() <= (NetworkTime::LocalTime() < m_RenewAt ? kRepetitions : 1.5)) return;
    // Half of the 6 s for which the sender repeats: if gaps go on, the next request comes after 3
    // s and prolongs the repetitions before they end.
    m_RenewAt = NetworkTime::LocalTime() + kRepeatedFor / 2;
    Request(MessageEvent::Repeat);
  }
}

// The method bodies are in this source file, so each component type that uses the template has to
// be instantiated here or it won't link.
template class NetworkSerializer<NetworkTransform>;

}  // namespace game
