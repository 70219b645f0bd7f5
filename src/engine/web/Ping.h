#pragma once

#include "engine/base/Text.h"
#include "engine/world/Workers.h"

namespace engine {

// How long an echo takes to a server and back. A routine can co_await it.
class Ping final : public Wait {
 public:
  explicit Ping(const Text& address);  // IPv4, in digits

  bool IsDone() const { return m_Job.IsDone(); }
  int Milliseconds() const { return *m_Milliseconds; }  // 0: no echo came, within 10 s or at all

 private:
  bool IsOver() override { return IsDone(); }
  std::shared_ptr<int> m_Milliseconds = std::make_shared<int>(0);
  Workers::Job m_Job;
};

}  // namespace engine
