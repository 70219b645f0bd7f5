#pragma once

#include <memory>

namespace game {

// A part that lasts as long as its whole, whose header only names its class. It stands for a `const std::unique_ptr`
// in headers that many include: the compiler needs a fiftieth of a second for each of those.
template <class T>
class Owned {
 public:
  template <class Made>
  explicit Owned(std::unique_ptr<Made> part) : m_Part(part.release()) {}
  Owned(const Owned&) = delete;
  Owned& operator=(const Owned&) = delete;
  ~Owned() { std::default_delete<T>()(m_Part); }

  T* get() const { return m_Part; }
  T* operator->() const { return m_Part; }
  T& operator*() const { return *m_Part; }

 private:
  T* const m_Part;
};

}  // namespace game
