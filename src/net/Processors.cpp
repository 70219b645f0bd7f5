/*
 * Calls a plain function at one of nine points around the game's own frame hooks. ReceiveAt takes
 * the function off the object's processors, finds or adds the component whose order and event fit
 * the wanted point, and lastly destroys processors left without listeners.
 */
#include "net/Processors.h"

#include "engine/world/Frame.h"
#include "engine/world/Object.h"

namespace net {

REGISTER(Processor);
REGISTER(EarlyProcessor);
REGISTER(DefaultProcessor);
REGISTER(LateProcessor);

void Processor::DestroyIfNotInUse() {
  if (!m_Update.HasListeners() && !m_FixedUpdate.HasListeners() && !m_LateUpdate.HasListeners()) DestroyNow(Ref(this));
}

void Processor::Remove(void (*receive)()) {
  for (Event<>* event : {&m_Update, &m_FixedUpdate, &m_LateUpdate}) event->Remove(receive);
}

// The early update hangs on the frame's receive event. OnEachFrame is empty in this class, or the
// event would be raised twice a frame.
void EarlyProcessor::OnCreate() {
  Frame::OnReceive->Add(this, [this] { BeforeUpdate.RaiseGuarded(); });
}

namespace {

template <class T>
T& On(Object& object) {
  Ref<T> processor = object.Get<T>();
  return processor ? *processor : *object.AddComponent<T>();
}

Event<>& PointOf(ProcessOrder order, Object& object) {
  switch (order) {
    case ProcessOrder::BeforeUpdate:
      return On<EarlyProcessor>(object).BeforeUpdate;
    case ProcessOrder::BeforeFixedUpdate:
      return On<EarlyProcessor>(object).BeforeFixedUpdate;
    case ProcessOrder::BeforeLateUpdate:
      return On<EarlyProcessor>(object).BeforeLateUpdate;
    case ProcessOrder::OnUpdate:
      return On<DefaultProcessor>(object).OnUpdate;
    case ProcessOrder::OnFixedUpdate:
      return On<DefaultProcessor>(object).OnFixedUpdate;
    case ProcessOrder::OnLateUpdate:
      return On<DefaultProcessor>(object).OnLateUpdate;
    case ProcessOrder::AfterUpdate:
      return On<LateProcessor>(object).AfterUpdate;
    case ProcessOrder::AfterFixedUpdate:
      return On<LateProcessor>(object).AfterFixedUpdate;
    default:
      return On<LateProcessor>(object).AfterLateUpdate;
  }
}

}  // namespace

// Removing first keeps a repeated call from registering twice, and None stops there. The clean-up
// comes last, so a processor that is emptied and filled again survives.
void ReceiveAt(ProcessOrder order, Object& object, void (*receive)()) {
  for (const Ref<Processor>& processor : object.GetAll<Processor>()) processor->Remove(receive);
  if (order != ProcessOrder::None) PointOf(order, object).Add(receive);
  for (const Ref<Processor>& processor : object.GetAll<Processor>()) processor->DestroyIfNotInUse();
}

}  // namespace net
