#pragma once

#include "backend/client/messaging/MessageSerializer.h"
#include "backend/local/Answer.h"
#include "backend/protocol/TypeIdProvider.h"

namespace game::tessel {

// Whoever speaks the protocol with a program of his own, from any address below 127.0.0.0/8. To a backend all but
// 127.0.0.1 are strangers.
class Caller {
 public:
  Caller(const char* address, uint16_t port);
  Caller(const Caller&) = delete;
  ~Caller();

  std::function<void()> onWait;  // where the backend lives in the same thread
  Text dialled;                  // as it says

  AnyAnswer LogIn(const Text& customId);  // with a new account if there is none
  Text Id() const { return m_Id; }

  template <class TRequest>
  AnyAnswer Ask(TRequest request) {
    Send(request);
    return Await(ClassOf<typename TRequest::Reply>());
  }
  template <class TRequest>
  int ErrorOf(TRequest request) {  // 0 for none
    AnyAnswer answer = Ask(std::move(request));
    return answer.IsError() ? answer.Error().code : 0;
  }
  template <class TRequest>
  void Send(TRequest request) {
    request.QueryId = ++m_Asked;
    SendFrame(MessageSerializer::SerializeWithIdPrefix(request));
  }
  void SendFrame(const Bytes& entries);
  bool IsOpen();  // after reading all that has come
  int Socket() const { return m_Socket; }
  void KeepLittle();  // of what it doesn't read: else the system takes megabytes for it

 private:
  AnyAnswer Await(const ClassInfo& reply);  // to the last request; an error when the line ends first
  bool Receive();

  int m_Socket;
  uint16_t m_Asked = 0;
  std::vector<uint8_t> m_Received;
  Text m_Id;
};

}  // namespace game::tessel
