#pragma once

#include "backend/client/messaging/AnyMessage.h"
#include "engine/base/Event.h"
#include "foundation/core/Owned.h"

namespace game::tessel {

class FastReader;

// The part of a MessageHandler that knows neither the class of the senders nor those of the messages.
class MessageHandlerBase : public Tracked {
 public:
  MessageHandlerBase();
  ~MessageHandlerBase() override;

  uint64_t MostEntries = UINT64_MAX;  // in the lists and maps of one message; with more it can't be read

 protected:
  using Sender = const void*;
  enum class Notice { Received, Defected, Unreadable };

  // Those who take one class of messages as what it is.
  struct Listeners {
    virtual ~Listeners() = default;
    virtual bool AreThere() const = 0;
    virtual void Raise(Sender sender, const AnyMessage& message) const = 0;
  };

  virtual void Tell(Notice notice, Sender sender) = 0;
  virtual bool Hears(Sender sender) const = 0;
  virtual bool TakesFault(Sender sender, const Text& line) const = 0;  // else it is logged

  Listeners& ListenersOf(const ClassInfo& type, Listeners* (*make)());
  Listeners* FindListeners(const ClassInfo& type);
  void AddUntyped(const ClassInfo& type, Callback<Sender, AnyMessage> listener);
  void Receive(Sender sender, std::span<const uint8_t> bytes);
  void Receive(Sender sender, FastReader& reader);
  void ReceiveOne(Sender sender, FastReader& reader);
  bool TryInvoke(Sender sender, const AnyMessage& message);
  static void RunAside(std::function<void()> work);
  void Complain(Sender sender, const Text& line) const;

 private:
  struct Publisher;
  struct Publishers;
  struct Faults;

  bool ReceiveOne(Sender sender, FastReader& reader, Faults& faults);  // false when the rest can't be read
  void Note(Sender sender, Faults& faults, std::string_view line) const;
  void NoteUnreadable(Sender sender, Faults& faults, std::string_view why);
  Publisher& PublisherOf(const ClassInfo& type);
  Publisher* FindPublisher(uint16_t typeId);

  Owned<Publishers> m_Publishers;  // they stay when their last listener goes
};

// Hands the messages in received bytes to the listeners of their classes, together with whoever sent them: a
// connection, a member of a group, a friend.
//   client.Messages.AddListener<TicketAssignedMessage>(this, &Matchmaker::OnTicketAssigned);
template <class TSender>
class MessageHandler : public MessageHandlerBase {
 public:
  Event<TSender> OnMessageReceived;  // for each one, whatever becomes of it
  Event<TSender> OnEmptyMessageReceived;
  Event<TSender> OnDefectedMessageReceived;
  Event<TSender> OnUnreadableMessageReceived;                     // of an unknown class, or broken
  std::function<bool(const TSender&)> IsHeard;                    // if set, asked before each message
  std::function<void(const TSender&, const Text& line)> OnFault;  // if set, what else would be logged as an error

  template <class T, class... Target>  // a callback, or an owner and what to call
  Listener AddListener(Target... listener) {
    Listeners& listeners = ListenersOf(ClassOf<T>(), []() -> Listeners* { return new Typed<T>(); });
    return static_cast<Typed<T>&>(listeners).event.Add(std::move(listener)...);
  }
  // For a class that only the run knows. These listeners come first, and stay as long as their owner.
  void AddListener(const ClassInfo& type, Tracked* owner,
                   std::function<void(const TSender&, const AnyMessage&)> listener) {
    AddUntyped(type, {owner, [listener = std::move(listener)](Sender sender, const AnyMessage& message) {
                        listener(Cast(sender), message);
                      }});
  }
  // On another thread, so it may touch no object.
  template <class T>
  Listener AddAsyncListener(std::function<void(const TSender&, const T&)> listener) {
    return AddListener<T>([listener = std::move(listener)](const TSender& sender, const T& message) {
      RunAside([=] { listener(sender, message); });
    });
  }
  template <class T, class... Target>  // the same, or what adding it returned
  void RemoveListener(Target&&... listener) {
    if (Listeners* listeners = FindListeners(ClassOf<T>()))
      static_cast<Typed<T>*>(listeners)->event.Remove(std::forward<Target>(listener)...);
  }

  void TransportReceive(const TSender& sender, const Bytes& bytes) {
    if (bytes.IsEmpty()) return OnEmptyMessageReceived.Raise(sender);
    Receive(&sender, std::span(bytes.begin(), bytes.end()));
  }
  void TransportReceive(const TSender& sender, std::span<const uint8_t> bytes) { Receive(&sender, bytes); }
  void TransportReceive(const TSender& sender, FastReader& reader) { Receive(&sender, reader); }

  // Only the next message; what can't be read is skipped with all that follows it.
  void TransportReceiveOne(const TSender& sender, FastReader& reader) { ReceiveOne(&sender, reader); }

  void Complain(const TSender& sender, const Text& line) const { MessageHandlerBase::Complain(&sender, line); }

  // As if it had been received. False when nobody ever listened to its class.
  template <class T>
  bool TryInvokeHandler(const TSender& sender, const T& message) {
    return TryInvoke(&sender, AnyMessage(message));
  }

 private:
  template <class T>
  struct Typed : Listeners {
    Event<TSender, T> event;

    bool AreThere() const override { return event.HasListeners(); }
    void Raise(Sender sender, const AnyMessage& message) const override { event.Raise(Cast(sender), message.As<T>()); }
  };

  static const TSender& Cast(Sender sender) { return *static_cast<const TSender*>(sender); }

  void Tell(Notice notice, Sender sender) override {
    if (notice == Notice::Received) return OnMessageReceived.Raise(Cast(sender));
    (notice == Notice::Defected ? OnDefectedMessageReceived : OnUnreadableMessageReceived).Raise(Cast(sender));
  }
  bool Hears(Sender sender) const override { return !IsHeard || IsHeard(Cast(sender)); }
  bool TakesFault(Sender sender, const Text& line) const override {
    if (OnFault) OnFault(Cast(sender), line);
    return bool(OnFault);
  }
};

}  // namespace game::tessel
