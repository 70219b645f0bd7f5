#pragma once

#include "net/Method.h"
#include "net/Reader.h"

namespace net {

// A value that the host sets and all peers share. On a pure client the hook gets each value that arrives, changed or
// not, before it is stored.
//   SyncVar<uint8_t> m_Energy{this, &NetworkCharacter::OnEnergySync};
//   FIELD(speed, SyncVar<float>){this, 15};      content may set it
template <class T>
class SyncVar {
 public:
  template <class Owner>
  explicit SyncVar(Owner* owner, std::type_identity_t<T> start = T()) : SyncVar(owner, Method<T>(), std::move(start)) {}
  template <class Owner, class Class, class Taken>
  SyncVar(Owner* owner, void (Class::*hook)(Taken), std::type_identity_t<T> start = T())
      : SyncVar(owner, Method<T>(hook), std::move(start)) {}
  SyncVar(const SyncVar&) = delete;

  const T& Get() const { return m_Value; }
  operator const T&() const { return m_Value; }
  const T* operator->() const { return &m_Value; }

  void Set(const T& value) {  // on a client it changes the own copy only
    if (m_Value == value) return;
    m_Value = value;
    m_Owner->m_ChangedVariables |= m_Bit;
  }
  SyncVar& operator=(const T& value) {
    Set(value);
    return *this;
  }
  SyncVar& operator=(const SyncVar& other) { return *this = other.m_Value; }

 private:
  template <class Owner>
  SyncVar(Owner* owner, Method<T> hook, T start)
      : m_Value(std::move(start)),
        m_Owner(owner),
        m_Hook(hook),
        m_Bit(NetworkBehaviour::AddTo(m_Owner->m_Variables, {this, &Write, &Read, &typeid(Owner)})) {}

  static void Write(const void* self, Writer& writer) { writer.Write(static_cast<const SyncVar*>(self)->m_Value); }
  static void Read(void* self, Reader& reader) {
    SyncVar& variable = *static_cast<SyncVar*>(self);
    T value = reader.ReadFinite<T>();
    if (variable.m_Hook && variable.m_Owner->CallsHooks())
      NetworkBehaviour::GuardHook([&] { variable.m_Hook(*variable.m_Owner, value); });
    variable.m_Value = std::move(value);
  }

  T m_Value;  // the first member: content and copies fill it in its place
  NetworkBehaviour* m_Owner;
  Method<T> m_Hook;
  uint64_t m_Bit;
};

}  // namespace net

template <class T>
struct engine::TypeMaker<net::SyncVar<T>> {
  static Type Make() { return TypeOf<T>(); }
};
