#pragma once

#include <tuple>

#include "net/Method.h"
#include "net/Reader.h"

namespace net {

// A method that runs on other peers. The call is a member of its behaviour, which is the only place that describes it:
//   ClientRpc<uint16_t> RpcChatSay{this, "RpcChatSay", &NetworkCharacter::OnChatSay};
//   RpcChatSay(id);
class RemoteCall {
 public:
  enum class To : uint8_t { Clients, Owner, Host };
  RemoteCall(const RemoteCall&) = delete;

  static void Receive(Connection& from, Reader& reader);

 protected:
  using Run = void (*)(RemoteCall& call, Reader& arguments);
  RemoteCall(NetworkBehaviour* behaviour, const char* name, To to, Channel channel, Run run);
  ~RemoteCall() = default;

  bool IsAllowed() const;  // a pure client is warned when it calls what only the host may
  bool RunsHere() const;
  Writer* Begin() const;  // null when there is nobody to send it to
  void Send(const Writer& writer) const;

  NetworkBehaviour* m_Behaviour;
  const char* m_Name;

 private:
  template <class Visit>
  void VisitReceivers(Visit visit) const;

  To m_To;
  Channel m_Channel;
  uint8_t m_Place;
  Run m_Run;
};

template <RemoteCall::To to, class... Args>
class CallTo : public RemoteCall {
 public:
  template <class Class, class... Taken>
  CallTo(NetworkBehaviour* behaviour, const char* name, void (Class::*body)(Taken...), Channel channel = Reliable)
      : RemoteCall(behaviour, name, to, channel, &RunReceived), m_Body(body) {}

  void operator()(const Args&... args) {
    if (IsAllowed()) Call(RunsHere(), args...);
  }
  // Runs it here once, too, whether a client is active or not: on a dedicated host and offline.
  void Everywhere(const Args&... args) requires(to == To::Clients) {
    if (IsAllowed()) Call(true, args...);
  }

 private:
  void Call(bool isHere, const Args&... args) {
    if (Writer* writer = Begin()) {
      (writer->Write(args), ...);
      Send(*writer);
    }
    if (isHere) Guard(m_Name, [&] { m_Body(*m_Behaviour, args...); });
  }
  static void RunReceived(RemoteCall& call, Reader& reader) {
    auto& self = static_cast<CallTo&>(call);
    std::tuple<Args...> arguments{reader.ReadFinite<Args>()...};  // in order, thanks to the braces
    std::apply([&](const Args&... args) { self.m_Body(*self.m_Behaviour, args...); }, arguments);
  }

  Method<Args...> m_Body;
};

// From the host to everybody: the body runs once on every peer with a client, on a playing host inside the call.
template <class... Args>
using ClientRpc = CallTo<RemoteCall::To::Clients, Args...>;

// From the host to the player whose object it is.
template <class... Args>
using OwnerRpc = CallTo<RemoteCall::To::Owner, Args...>;

// From the player whose object it is to the host.
template <class... Args>
using Command = CallTo<RemoteCall::To::Host, Args...>;

}  // namespace net
