/*
 * Splits received bytes into messages and hands each to the listeners registered under its class's
 * number. `Receive` loops over `ReceiveOne`, which reads the number, finds the `Publisher`,
 * unpacks the body and publishes it, and tells the derived handler of notices on the way. One
 * `Faults` goes with each lot of bytes, limiting both the log and the patience. Senders pass
 * through as bare pointers that only the derived template can cast back.
 */
#include "backend/client/messaging/MessageHandler.h"

#include "backend/client/messaging/MessageSerializer.h"
#include "engine/world/Workers.h"
#include "foundation/time/Logger.h"

namespace game::tessel {

// All listeners of one class of messages: the untyped ones, which are served first, and the typed
// ones, which are made when the first of them is added.
struct MessageHandlerBase::Publisher {
  const ClassInfo* type = nullptr;
  Event<Sender, AnyMessage> untyped;
  std::unique_ptr<Listeners> typed;

  bool HasListeners() const { return untyped.HasListeners() || (typed && typed->AreThere()); }
  void Publish(Sender sender, const AnyMessage& message) const {
    const Listeners* later = typed.get();  // read first: a listener may end the handler
    untyped.Raise(sender, message);
    if (later) later->Raise(sender, message);
  }
};

// A map whose entries keep their address while others are added, so a listener may register for a
// new class while `ReceiveOne` still holds a `Publisher`.
struct MessageHandlerBase::Publishers : std::unordered_map<uint16_t, Publisher> {};

// Of one lot of bytes. Anybody may have written them, so they get one line, and are given up after a few.
struct MessageHandlerBase::Faults {
  int count = 0;
  bool isLogged = false;

  bool AreTooMany() const { return count >= 3; }
};

MessageHandlerBase::MessageHandlerBase() : m_Publishers(std::make_unique<Publishers>()) {}

MessageHandlerBase::~MessageHandlerBase() = default;

// Most lines quote what others sent, of which there may be megabytes.
void MessageHandlerBase::Complain(Sender sender, const Text& line) const {
  constexpr int kLongest = 200;
  // Cut before it is offered, so `OnFault` gets the short line, too.
  const Text start = line.Cut(kLongest);
  if (!TakesFault(sender, start)) Logger::Error(start);
}

// Only the first call for a lot of bytes gets through; `exchange` marks it as logged in the same
// step.
void MessageHandlerBase::Note(Sender sender, Faults& faults, std::string_view line) const {
  if (!std::exchange(faults.isLogged, true)) Complain(sender, line);
}

// Makes the entry if there is none, which is what turns a class into a known one. `FindPublisher`
// never does.
MessageHandlerBase::Publisher& MessageHandlerBase::PublisherOf(const ClassInfo& type) {
  Publisher& publisher = (*m_Publishers)[TypeIdProvider::GetId(type)];
  publisher.type = &type;
  return publisher;
}

MessageHandlerBase::Publisher* MessageHandlerBase::FindPublisher(uint16_t typeId) {
  auto found = m_Publishers->find(typeId);
  return found == m_Publishers->end() ? nullptr : &found->second;
}

// `make` comes from the template, which alone knows the message's class, and runs only for the
// first typed listener.
MessageHandlerBase::Listeners& MessageHandlerBase::ListenersOf(const ClassInfo& type, Listeners* (*make)()) {
  std::unique_ptr<Listeners>& listeners = PublisherOf(type).typed;
  if (!listeners) listeners.reset(make());
  return *listeners;
}

MessageHandlerBase::Listeners* MessageHandlerBase::FindListeners(const ClassInfo& type) {
  Publisher* publisher = FindPublisher(TypeIdProvider::GetId(type));
  return publisher ? publisher->typed.get() : nullptr;
}

void MessageHandlerBase::AddUntyped(const ClassInfo& type, Callback<Sender, AnyMessage> listener) {
  PublisherOf(type).untyped.Add(std::move(listener));
}

void MessageHandlerBase::Receive(Sender sender, std::span<const uint8_t> bytes) {
  FastReader reader(bytes);
  Receive(sender, reader);
}

void MessageHandlerBase::Receive(Sender sender, FastReader& reader) {
  Faults faults;
  // `Hears` is asked again before each message, because a listener may have made the sender
  // unwelcome. The third counted fault ends the loop, even if more bytes follow.
  while (!reader.EndOfStream() && !faults.AreTooMany() && Hears(sender) && ReceiveOne(sender, reader, faults)) {}
}

void MessageHandlerBase::ReceiveOne(Sender sender, FastReader& reader) {
  Faults faults;
  // Moves to the end, so a caller who loops over the reader stops there.
  if (!Hears(sender) || !ReceiveOne(sender, reader, faults)) reader.SetPosition(reader.Length());
}

bool MessageHandlerBase::ReceiveOne(Sender sender, FastReader& reader, Faults& faults) {
  uint16_t id = MessageSerializer::ReadIdPrefix(reader);
  Tell(Notice::Received, sender);
  // Also the case when fewer than two bytes are left, as `ReadIdPrefix` then gives 0.
  if (id == 0) {
    Note(sender, faults, "Message ID == 0, no message is received");
    Tell(Notice::Defected, sender);
    return false;
  }
  const Publisher* publisher = FindPublisher(id);
  if (!publisher) {
    NoteUnreadable(sender, faults, Format("Message has no registered listener : {0}", id));
    if (Logger::PushDebug) TypeIdProvider::LogTypeInfo(id);
    return false;
  }
  // Lives outside the `try` so that the `catch` can tell two cases apart. If the body was cut out
  // but didn't unpack, the reader already stands at the next message and reading goes on; if even
  // the length or the extent was wrong, nobody knows where the next one starts.
  std::optional<std::span<const uint8_t>> body;
  AnyMessage message;
  try {
    body = MessageSerializer::ReadBody(reader);
    // Unpacked only if somebody listens; otherwise `message` stays empty and must not be
    // published.
    if (publisher->HasListeners()) message = AnyMessage(*publisher->type, *body, MostEntries);
  } catch (const Fault& fault) {
    NoteUnreadable(sender, faults, Format("{0} can't be read: {1}", publisher->type->name, fault.what()));
    return body.has_value();
  }
  if (!publisher->HasListeners())
    Note(sender, faults, Format("No listeners for message {0}", id));
  else if (!Guard("a message", [&] { publisher->Publish(sender, message); }))
    ++faults.count;
  return true;
}

void MessageHandlerBase::NoteUnreadable(Sender sender, Faults& faults, std::string_view why) {
  Note(sender, faults, why);
  // Counts even when the line was kept quiet, or the limit would never be reached.
  ++faults.count;
  Tell(Notice::Unreadable, sender);
}

// Goes round `Hears`, the notices and the count of faults. True means that the class is known,
// even if its last listener has gone.
bool MessageHandlerBase::TryInvoke(Sender sender, const AnyMessage& message) {
  const Publisher* publisher = FindPublisher(TypeIdProvider::GetId(message.Class()));
  if (publisher) publisher->Publish(sender, message);
  return publisher != nullptr;
}

void MessageHandlerBase::RunAside(std::function<void()> work) { Workers::Run(nullptr, std::move(work)); }

}  // namespace game::tessel
