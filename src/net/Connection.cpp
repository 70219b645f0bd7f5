#include "net/Connection.h"

#include "engine/base/Format.h"
#include "engine/base/LogSieve.h"
#include "engine/world/Clock.h"
#include "net/Handlers.h"
#include "net/Log.h"
#include "net/NetworkIdentity.h"
#include "net/NetworkServer.h"

namespace net {
namespace {

constexpr double kSilent = 1;  // s without a message: waiting for its answer would take long
constexpr int kLongestLength = 9;

// What a host takes from a client, in messages. A player sends one in each of his frames at most, and a few for each
// thing that moves.
constexpr double kAllowance = 3000, kAllowanceEachSecond = 500;
constexpr double kBytesOfAMessage = 256;  // larger ones count as several
constexpr size_t kMostTroubles = 64;

bool IsOfReading(const std::exception& fault) {
  return dynamic_cast<const EndOfStream*>(&fault) || dynamic_cast<const FormatFault*>(&fault) ||
         dynamic_cast<const OverflowFault*>(&fault);
}

void Append(Writer& messages, std::span<const uint8_t> message) {
  messages.WritePacked(message.size());
  messages.WriteRaw(message);
}

}  // namespace

double Connection::Silence() const { return Clock::Real() - m_Heard; }

void Connection::EndIfLost(double mostSilence) {
  m_IsSilent = Silence() > kLongSilence;
  if (m_Other.WasSet() ? !m_Other || m_Other->HasEnded() : Silence() > mostSilence)
    Disconnect(m_Other ? m_Other->endReason : EndReason::Lost);
}

bool Connection::Send(const Message& message, Channel channel) {
  Writer& writer = BeginMessage(message.MessageId());
  message.Serialize(writer);
  return Post(writer.Bytes(), channel == Reliable ? Transport::Delivery::Reliable : Transport::Delivery::Sequenced);
}

bool Connection::SendBytes(RentedArray<uint8_t>* bytes, bool release, Channel channel) {
  bool sent = Post(*bytes, channel == Reliable ? Transport::Delivery::Reliable : Transport::Delivery::Unsequenced);
  if (release) bytes->Destroy();
  return sent;
}

bool Connection::Post(std::span<const uint8_t> message, Transport::Delivery delivery) {
  if (HasEnded()) return false;
  bool isReliable = delivery == Transport::Delivery::Reliable;
  size_t most = size_t(isReliable ? (m_IsToHost ? kMostToHost : kMostToClient) - kLongestLength : kMostUnreliable);
  if (message.size() > most) {
    Log::Error("A message of " + std::to_string(message.size()) + " bytes can't be sent: " + std::to_string(most) +
               " are the most.");
    return false;
  }
  if (m_Other.WasSet()) {
    if (m_Other) Append(m_Other->m_In, message);
    return bool(m_Other);
  }
  if (!m_Link || !m_Transport) return false;
  if (delivery == Transport::Delivery::Sequenced) {
    SendPacket(message, delivery);
    return true;
  }
  Writer& waiting = isReliable ? m_Out : m_Streams;
  if (size_t(waiting.Length()) + message.size() > most) Flush(waiting, delivery);
  Append(waiting, message);
  return true;
}

void Connection::Flush() {
  Flush(m_Streams, Transport::Delivery::Unsequenced);
  Flush(m_Out, Transport::Delivery::Reliable);
}

void Connection::Flush(Writer& waiting, Transport::Delivery delivery) {
  if (waiting.Length() > 0 && m_Link && m_Transport) SendPacket(waiting.Bytes(), delivery);
  waiting.Clear();
}

void Connection::SendPacket(std::span<const uint8_t> bytes, Transport::Delivery delivery) {
  m_Transport->Send(m_Link, delivery, bytes);
  Transport::OnPacketSent->RaiseGuarded(int(bytes.size()));
}

void Connection::Disconnect(EndReason reason) { End(reason, Silence() > kSilent); }

// A host that can't be understood any more is as good as lost.
void Connection::Refuse(bool isAtOnce) {
  if (IsStrangeHost()) return End(EndReason::OtherVersion, false);
  End(m_IsToHost ? EndReason::Lost : EndReason::Expelled, isAtOnce);
}

void Connection::End(EndReason reason, bool isAtOnce) {
  if (!NoteEnd(reason)) return;
  isReady = false;
  if (m_Link && m_Transport) {
    Flush();
    m_Transport->Disconnect(std::exchange(m_Link, nullptr), isAtOnce, reason);
  }
  if (!m_IsToHost && identity) NetworkServer::Destroy(identity->GetObject());
}

bool Connection::NoteEnd(EndReason reason) {
  if (HasEnded()) return false;
  m_EndFrame = Clock::Frames();
  endReason = reason;
  // Strangers who only knock leave no line, and why somebody was expelled has been told.
  if (!m_Other.WasSet() && (m_IsToHost || (identity && reason != EndReason::Expelled)))
    engine::Log::Info(Format("{0} has ended: {1}",
                             m_IsToHost ? "The connection to the host" : Format("Connection {0}", connectionId),
                             EnumText(reason)));
  return true;
}

void Connection::Receive(Handlers& handlers, const Transport::Incoming& packet) {
  Transport::OnPacketReceived->RaiseGuarded(int(packet.bytes.size()));
  // Nobody sends an empty one. It would cost a peer nothing, and us a little each time.
  if (packet.delivery == Transport::Delivery::Sequenced || packet.bytes.empty())
    Handle(handlers, packet.bytes);
  else
    HandleAll(handlers, packet.bytes);
}

void Connection::ReceiveLocal(Handlers& handlers) {
  if (m_In.Length() == 0) return;
  RentedArray<uint8_t>::Holder messages(m_In.TakeRent());  // what is sent meanwhile waits for the next time
  m_In.Clear();
  HandleAll(handlers, *messages);
}

void Connection::HandleAll(Handlers& handlers, std::span<const uint8_t> messages) {
  Reader reader(messages);
  while (reader.Remaining() > 0 && !HasEnded()) {
    std::span<const uint8_t> message;
    try {
      message = reader.ReadRaw(reader.ReadCount());
    } catch (const Fault&) {  // a wrong length is as bad as no header
    }
    Handle(handlers, message);
  }
}

void Connection::Handle(Handlers& handlers, std::span<const uint8_t> message) {
  if (HasEnded()) return;
  if (!Afford(message.size())) return Expel("It sends too much.");
  m_Heard = Clock::Real();
  if (message.size() < sizeof(uint16_t)) {
    Log::Error("Closed connection: " + std::to_string(connectionId) + ". Invalid message header.");
    return Refuse(false);
  }
  // Whatever the game says to it: a peer could cause the same line again and again.
  std::optional<LogSieve> sieve;
  if (!m_Other.WasSet()) sieve.emplace([this](std::string_view line) { return IsFirst(line); });
  GuardReading("a message", [&] {
    Reader reader(message);
    uint16_t type = reader.Read<uint16_t>();
    if (handlers.Handle(*this, type, reader))
      m_IsUnderstood = true;
    else if (IsStrangeHost())
      Refuse(false);
  });
  lastMessageTime = Clock::Now();
}

// ---- Limits

bool Connection::Afford(size_t bytes) {
  if (m_IsToHost || m_Other.WasSet()) return true;
  m_Spent = std::max(0.0, m_Spent - Silence() * kAllowanceEachSecond) + std::max(1.0, double(bytes) / kBytesOfAMessage);
  return m_Spent <= kAllowance;
}

// What can't be read is the peer's fault. All else is ours and wants its stack, but the peer may know how to cause it.
void Connection::GuardReading(std::string_view what, FunctionRef<void()> read) {
  try {
    read();
  } catch (const std::exception& fault) {
    if (!IsOfReading(fault)) {
      if (IsFirst(fault.what())) LogCurrentFault(what);
      return;
    }
    if (IsFirst("unreadable"))
      Log::Error(Format("Connection {0} sent {1} that can't be read, and ends after a few. {2}: {3}", connectionId,
                        what, ReadableName(typeid(fault)), fault.what()));
    Blame();
  } catch (...) { LogCurrentFault(what); }
}

bool Connection::IsFirst(std::string_view trouble) {
  if (m_Troubles.size() == kMostTroubles || std::ranges::find(m_Troubles, trouble) != m_Troubles.end()) return false;
  m_Troubles.emplace_back(trouble);
  return true;
}

void Connection::Blame() {
  if (!m_Other.WasSet() && (++m_Offences >= *MostOffences || IsStrangeHost())) Refuse(true);
}

void Connection::Expel(std::string_view why) {
  if (HasEnded()) return;
  engine::Log::Warning(Format("Closed connection: {0}. {1}", connectionId, why));
  Refuse(true);
}

}  // namespace net
