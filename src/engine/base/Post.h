#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace engine {

// Work that other threads hand to a world's main thread.
class Mailbox {
 public:
  void Post(std::function<void()> work);
  void RunAll();  // on the main thread; what is posted meanwhile waits for the next call
  bool IsEmpty() const;

  // The one of the current world, of the world that this thread works for, or else of the program's first world.
  static std::shared_ptr<Mailbox> Here();
  static void SetOwn(std::shared_ptr<Mailbox> mailbox);  // the current world's

  // While it lives, this thread works for that world.
  class Serve {
   public:
    explicit Serve(std::shared_ptr<Mailbox> mailbox);
    Serve(const Serve&) = delete;
    ~Serve();

   private:
    std::shared_ptr<Mailbox> m_Former;
  };

 private:
  mutable std::mutex m_Mutex;
  std::vector<std::function<void()>> m_Waiting;
};

// Any thread: runs in a later frame on the main thread, in order.
void Post(std::function<void()> work);

}  // namespace engine
