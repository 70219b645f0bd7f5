#pragma once

#include "net/Connection.h"
#include "net/Handlers.h"

namespace net {

// A player's side of the match; a host can have one, too.
class NetworkClient {
 public:
  static bool IsActive();  // from the first attempt to connect on
  static bool IsConnected();
  static net::Connection* Connection();  // to the host; null when inactive

  static bool Send(const Message& message, Channel channel = Reliable);

  // Once for the life of the world: they stay when the client stops.
  template <class M>
  static void Handle(std::function<void(net::Connection&, M&)> handler) {
    TheHandlers().Set<M>(std::move(handler));
  }
  static void HandleRaw(const char* name, Handlers::Raw handler) { TheHandlers().Set(name, std::move(handler)); }
  static std::vector<uint16_t> HandledTypes() { return TheHandlers().Types(); }

 private:
  friend class NetworkManager;
  struct State;
  static State& Current();
  static Handlers& TheHandlers();

  static void Start(Transport* transport, const Text& address);  // without a transport it joins the host of this world
  static net::Connection* Stop();
  static void Receive();
  static void SendAll();
  static void AddHandlers();
  static void OnScene(Reader& reader);
  static void AnswerScene();
};

}  // namespace net
