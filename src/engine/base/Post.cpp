#include "engine/base/Post.h"

#include "engine/base/Fault.h"
#include "engine/base/PerWorld.h"

namespace engine {
namespace {
thread_local std::shared_ptr<Mailbox> t_Mailbox;
std::mutex s_FirstMutex;
std::weak_ptr<Mailbox> s_First;
PerWorld<std::shared_ptr<Mailbox>> s_Own;
}  // namespace

void Mailbox::Post(std::function<void()> work) {
  std::lock_guard lock(m_Mutex);
  m_Waiting.push_back(std::move(work));
}

void Mailbox::RunAll() {
  std::vector<std::function<void()>> work;
  {
    std::lock_guard lock(m_Mutex);
    work.swap(m_Waiting);
  }
  for (auto& item : work) Guard("posted work", item);
}

bool Mailbox::IsEmpty() const {
  std::lock_guard lock(m_Mutex);
  return m_Waiting.empty();
}

std::shared_ptr<Mailbox> Mailbox::Here() {
  if (t_Mailbox) return t_Mailbox;
  if (WorldValues::HasCurrent()) return *s_Own;
  std::lock_guard lock(s_FirstMutex);
  return s_First.lock();
}

void Mailbox::SetOwn(std::shared_ptr<Mailbox> mailbox) {
  *s_Own = mailbox;
  std::lock_guard lock(s_FirstMutex);
  if (s_First.expired()) s_First = mailbox;
}

Mailbox::Serve::Serve(std::shared_ptr<Mailbox> mailbox) : m_Former(std::exchange(t_Mailbox, std::move(mailbox))) {}
Mailbox::Serve::~Serve() { t_Mailbox = std::move(m_Former); }

void Post(std::function<void()> work) {
  if (auto mailbox = Mailbox::Here()) mailbox->Post(std::move(work));
}

}  // namespace engine
