/*
 * Holds an event's listeners as a shared vector of callback bodies. Adding and removing go through
 * Change, which clones the vector while a raise or a snapshot still shares it. CallAll keeps its
 * own pointer to the vector it began with, so a callback may subscribe, unsubscribe or clear
 * meanwhile.
 */
#include "engine/base/Event.h"

namespace engine {

CallbackBody::Handle CallbackBody::Hold(CallbackBody* made) { return Handle(made); }
CallbackBody::~CallbackBody() = default;
bool CallbackBody::CanRun() const { return true; }
bool CallbackBody::Equals(const CallbackBody&) const { return false; }

Listener ListenerList::Add(const CallbackBody::Handle& body) {
  if (!body) return {};
  Bodies& bodies = Change();
  // Dead bodies are swept out only when the next push would make the vector grow, so other adds
  // cost no scan.
  if (bodies.size() == bodies.capacity()) std::erase_if(bodies, [](const auto& entry) { return !entry->CanRun(); });
  bodies.push_back(body);
  Listener listener;
  listener.m_Body = body;
  return listener;
}

void ListenerList::RemoveEqual(const CallbackBody::Handle& body) {
  if (body) RemoveLast([&](const CallbackBody& entry) { return &entry == body.get() || entry.Equals(*body); });
}

void ListenerList::Remove(Listener& listener) {
  if (auto body = listener.m_Body.lock()) RemoveLast([&](const CallbackBody& entry) { return &entry == body.get(); });
  listener = {};
}

void ListenerList::Clear() { m_Bodies = nullptr; }

int ListenerList::Count() const {
  return m_Bodies ? int(std::ranges::count_if(*m_Bodies, [](const auto& body) { return body->CanRun(); })) : 0;
}

void ListenerList::CallAll(FunctionRef<void(CallbackBody&)> run, bool isGuarded) const {
  std::shared_ptr<const Bodies> bodies = m_Bodies;  // a listener may end the list
  for (const CallbackBody::Handle& body : *bodies) {
    if (!body->CanRun()) continue;
    if (isGuarded)
      Guard("a listener", [&] { run(*body); });
    else
      run(*body);
  }
}

ListenerList::Bodies& ListenerList::Change() {
  if (!m_Bodies)
    m_Bodies = std::make_shared<Bodies>();
  else if (m_Bodies.use_count() > 1)
    m_Bodies = std::make_shared<Bodies>(*m_Bodies);
  return *m_Bodies;
}

void ListenerList::RemoveLast(FunctionRef<bool(const CallbackBody&)> test) {
  if (!m_Bodies) return;
  // The match is kept as an index because Change may swap in a clone, where the same index still
  // fits and an iterator into the old vector would not.
  for (size_t i = m_Bodies->size(); i-- > 0;)
    if (test(*(*m_Bodies)[i])) {
      Bodies& bodies = Change();
      bodies.erase(bodies.begin() + long(i));
      return;
    }
}

}  // namespace engine
