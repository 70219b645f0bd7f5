/*
 * Passes a callable as two plain pointers: one to the caller's object, one to a captureless lambda
 * that restores its type and calls it. The object isn't owned, so it must outlive the reference.
 */
#pragma once

#include <type_traits>
#include <utility>

namespace engine {

// Any callable, for the length of one call: no copy, no allocation.
template <class Signature>
class FunctionRef;

template <class Result, class... Args>
class FunctionRef<Result(Args...)> {
 public:
  // Without the exclusion, copying a non-const FunctionRef would wrap the reference itself.
  template <class Function>
  requires(!std::is_same_v<std::remove_cvref_t<Function>, FunctionRef>) FunctionRef(Function&& function)
      : m_Function(const_cast<void*>(static_cast<const void*>(&function))), m_Call([](void* f, Args... args) -> Result {
          return (*static_cast<std::remove_reference_t<Function>*>(f))(std::forward<Args>(args)...);
        }) {}
  Result operator()(Args... args) const { return m_Call(m_Function, std::forward<Args>(args)...); }

 private:
  void* m_Function;
  Result (*m_Call)(void*, Args...);
};

}  // namespace engine
