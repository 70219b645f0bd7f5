#pragma once

#include "engine/base/Map.h"
#include "engine/base/PerWorld.h"
#include "engine/base/Registry.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/fastio/RentedArray.h"
#include "match/net/sync/StreamClock.h"
#include "match/net/sync/TransformState.h"
#include "net/Forward.h"

namespace game {

// To the host from the client that owns the object.
enum class StreamDirection { Disabled, ServerToAll, ClientToServer };
ENUM_NAMES(StreamDirection, Disabled, ServerToAll, ClientToServer)

enum class CallbackMethod { Manual, OnUpdate, OnFixedUpdate, OnLateUpdate };
ENUM_NAMES(CallbackMethod, Manual, OnUpdate, OnFixedUpdate, OnLateUpdate)

enum class MessageEvent : uint8_t {
  ReceiveMessage,  // what has changed
  SendInitial,     // asks for everything
  ReceiveInitial,  // everything
  Repeat,          // the line loses messages: asks for everything once more, and for each change several times
};

// A component that streams its state beside the replicated variables, over the channel that may lose messages. `T` is
// the component itself; its kWireName names its messages:
//   u16 type, u16 network id, u8 event, then, unless it is a request, u16 the sender's milliseconds and the state
template <class T>
class NetworkSerializer : public Component {
 public:
  static inline PerWorld<Registry<T>> Spawned;

  static constexpr int kRepetitions = 5;  // of each change, where messages get lost

  using Flags = std::vector<TransformFlags>;  // for each part of the state, what of it travels
  struct ListenerSettings {
    Ref<net::Connection> conn;
    float sendInterval = 0;   // s; may be changed at any time
    double nextSendTime = 0;  // game time
    double lossyUntil = 0;    // local time; it asked for repetitions
    bool isMoving = false;    // it hasn't heard yet that all is at rest
    // For each part: what has changed since the last message, since the one before, and so on.
    std::vector<std::array<TransformFlags, kRepetitions>> changes;
    Flags sinceRest;         // all that it was told since; told once more before it hears of the next rest
    int answeredFrame = -1;  // the last in which it got everything at its request
  };
  Map<int, ListenerSettings> Listeners;  // by connection id

  Ref<net::NetworkIdentity> NetIdenitity;

  virtual StreamDirection SendDirection() const = 0;
  virtual CallbackMethod SendMethod() const = 0;
  virtual float SendInterval() const = 0;  // of new listeners; 0: at every call of the method
  int SendRate() const;                    // messages in a second
  bool IsSender() const;
  bool IsReceiver() const;  // and not the sender, too

  void OnCreate() override;
  void OnFirstFrame() override { FollowIdentity(); }
  void OnEachFrame() override;
  void OnPhysicsStep() override { SendAt(CallbackMethod::OnFixedUpdate); }
  void OnLateFrame() override { SendAt(CallbackMethod::OnLateUpdate); }
  void OnDestroying() override { Spawned->Remove(static_cast<T*>(this)); }

  static void Init();  // once in each world: takes the messages

 protected:
  StreamClock m_Clock;  // receivers: the sender's

  virtual void OnStreamBegins() {}  // the object is one that all peers share now
  virtual Flags Everything() const = 0;
  virtual void FindChanges(Flags& changes, bool all) = 0;  // since the last time; small ones only when asked for all
  virtual bool Serialize(net::Writer& writer, const Flags& flags) = 0;  // of what was found last; false: it can't
  virtual bool Deserialize(net::Reader& reader) = 0;                    // false: all is at rest

  void SendToListeners();  // the changes, to those that are due
  void SendInitial();      // everything, to all listeners
  void Request(MessageEvent event);

 private:
  static void HandleMessage(net::Connection& from, net::Reader& reader, bool isHost);
  void Receive(net::Connection& from, net::Reader& reader, MessageEvent event, bool isHost);

  uint16_t StreamId() const;
  void FollowIdentity();
  void UpdateListeners();
  void NoteChanges(bool all);
  bool SendChanges(ListenerSettings& listener, RentedArray<uint8_t>& message);
  void SendEverything(net::Connection* only);
  void Answer(net::Connection& to);
  void Repeat(net::Connection& to);
  void SendAt(CallbackMethod method) {
    if (SendMethod() == method) SendToListeners();
  }
  net::Writer& Begin(MessageEvent event) const;

  uint32_t m_NetId = 0;
  uint64_t m_Noted = 0;     // when changes were looked for, in ms
  Flags m_Flags;            // for use again
  Flags m_Sent;             // in the message that was written last
  bool m_IsAtRest = false;  // and every listener knows it
  double m_RenewAt = 0;     // local time from which any gap asks for repetitions again
};

}  // namespace game
