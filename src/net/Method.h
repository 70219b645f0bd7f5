#pragma once

#include "net/NetworkBehaviour.h"

namespace net {

// A method of whatever behaviour class, or none. Unlike a callback it owns nothing: it stands in every object many
// times.
template <class... Args>
class Method {
  using Any = void (NetworkBehaviour::*)();

 public:
  Method() = default;
  template <class Class, class... Taken>
  Method(void (Class::*method)(Taken...))
      : m_Method(reinterpret_cast<Any>(method)), m_Call([](NetworkBehaviour& self, Any any, const Args&... args) {
          (static_cast<Class&>(self).*reinterpret_cast<void (Class::*)(Taken...)>(any))(args...);
        }) {}

  explicit operator bool() const { return m_Call != nullptr; }
  void operator()(NetworkBehaviour& self, const Args&... args) const { m_Call(self, m_Method, args...); }

 private:
  Any m_Method = nullptr;
  void (*m_Call)(NetworkBehaviour& self, Any method, const Args&... args) = nullptr;
};

}  // namespace net
