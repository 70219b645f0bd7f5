#pragma once

#include "backend/client/messaging/MessageSerializer.h"
#include "engine/world/Workers.h"
#include "foundation/time/Logger.h"

namespace game::tessel {

// Hands the messages in received bytes to the listeners of their classes, together with whoever sent them: a
// connection, a member of a group, a friend.
//   client.Messages.AddListener<TicketAssignedMessage>(this, &Matchmaker::OnTicketAssigned);
template <class TSender>
class MessageHandler : public Tracked {
 public:
  Event<TSender> OnMessageReceived;  // for each one, whatever becomes of it
  Event<TSender> OnEmptyMessageReceived;
  Event<TSender> OnDefectedMessageReceived;

  template <class T, class... Target>  // a callback, or an owner and what to call
  Listener AddListener(Target... listener) {
    return Of<T>().listeners.Add(std::move(listener)...);
  }
  // On another thread, so it may touch no object.
  template <class T>
  Listener AddAsyncListener(std::function<void(const TSender&, const T&)> listener) {
    return AddListener<T>([listener = std::move(listener)](const TSender& sender, const T& message) {
      Workers::Run(nullptr, [=] { listener(sender, message); });
    });
  }
  template <class T, class... Target>  // the same, or what adding it returned
  void RemoveListener(Target&&... listener) {
    if (auto* publisher = Find<T>()) publisher->listeners.Remove(std::forward<Target>(listener)...);
  }

  void TransportReceive(const TSender& sender, const Bytes& bytes) {
    if (bytes.IsEmpty()) return OnEmptyMessageReceived.Raise(sender);
    TransportReceive(sender, std::span(bytes.begin(), bytes.end()));
  }
  void TransportReceive(const TSender& sender, std::span<const uint8_t> bytes) {
    FastReader reader(bytes);
    TransportReceive(sender, reader);
  }
  void TransportReceive(const TSender& sender, FastReader& reader) {
    while (!reader.EndOfStream() && ReceiveOne(sender, reader)) {}
  }

  // As if it had been received. False when nobody ever listened to its class.
  template <class T>
  bool TryInvokeHandler(const TSender& sender, const T& message) {
    auto* publisher = Find<T>();
    if (publisher) publisher->listeners.Raise(sender, message);
    return publisher != nullptr;
  }

 private:
  struct Publisher {
    virtual ~Publisher() = default;
    virtual bool Publish(const TSender& sender, std::span<const uint8_t> body) = 0;  // false without listeners
  };

  template <class T>
  struct PublisherOf : Publisher {
    Event<TSender, T> listeners;

    bool Publish(const TSender& sender, std::span<const uint8_t> body) override {
      if (!listeners.HasListeners()) return false;
      listeners.Raise(sender, Unpack<T>(body));
      return true;
    }
  };

  // False when the rest can't be read.
  bool ReceiveOne(const TSender& sender, FastReader& reader) {
    uint16_t id = MessageSerializer::ReadIdPrefix(reader);
    OnMessageReceived.Raise(sender);
    if (id == 0) {
      Logger::Error("Message ID == 0, no message is received");
      OnDefectedMessageReceived.Raise(sender);
      return false;
    }
    auto found = m_Publishers.find(id);
    if (found == m_Publishers.end()) {
      Logger::ErrorFormat("Message has no registered listener : {0}", id);
      if (Logger::PushDebug) TypeIdProvider::LogTypeInfo(id);
      return false;
    }
    std::span<const uint8_t> body;
    if (!Guard("a message's length", [&] { body = MessageSerializer::ReadBody(reader); })) return false;
    Guard("a message", [&, &publisher = *found->second] {
      if (!publisher.Publish(sender, body)) Logger::ErrorFormat("No listeners for message {0}", id);
    });
    return true;
  }

  template <class T>
  PublisherOf<T>* Find() {
    auto found = m_Publishers.find(TypeIdProvider::GetId<T>());
    return found == m_Publishers.end() ? nullptr : static_cast<PublisherOf<T>*>(found->second.get());
  }
  template <class T>
  PublisherOf<T>& Of() {
    std::unique_ptr<Publisher>& publisher = m_Publishers[TypeIdProvider::GetId<T>()];
    if (!publisher) publisher = std::make_unique<PublisherOf<T>>();
    return static_cast<PublisherOf<T>&>(*publisher);
  }

  std::unordered_map<uint16_t, std::unique_ptr<Publisher>> m_Publishers;  // they stay when their last listener goes
};

}  // namespace game::tessel
