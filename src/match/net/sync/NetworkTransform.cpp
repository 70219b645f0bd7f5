/*
 * Shares the movement of a list of targets over one stream: the sender finds which values changed
 * and packs them into one message, and the receiver hands each target's part to a processor of its
 * own, which moves the transform. Flags come as one entry per target in list order, and Serialize
 * and Deserialize both rely on that order. Initialize matches Processors to targets before a
 * message is read.
 */
#include "match/net/sync/NetworkTransform.h"

#include "engine/base/Prefetch.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/world/App.h"
#include "net/Log.h"
#include "net/NetworkIdentity.h"
#include "net/Reader.h"

namespace game {

REGISTER(NetworkTransform);

namespace {

const LoadHook s_Messages = BeforeFirstScene(&NetworkTransform::Init);

constexpr int kLargestState = 1000;  // bytes

}  // namespace

// ---- Life

void NetworkTransform::OnCreate() {
  NetworkSerializer::OnCreate();
  Initialize();
}

// Without the clear, Initialize would find the same targets and keep the states of the former
// stream.
void NetworkTransform::OnStreamBegins() {
  Processors.clear();
  Initialize();
}

void NetworkTransform::OnEachFrame() {
  NetworkSerializer::OnEachFrame();
  if (m_SynchMethod == CallbackMethod::OnUpdate) Synchronize();
}
void NetworkTransform::OnPhysicsStep() {
  NetworkSerializer::OnPhysicsStep();
  if (m_SynchMethod == CallbackMethod::OnFixedUpdate) Synchronize();
}
void NetworkTransform::OnLateFrame() {
  NetworkSerializer::OnLateFrame();
  if (m_SynchMethod == CallbackMethod::OnLateUpdate) Synchronize();
}

void NetworkTransform::Initialize() {
  if (!IsReceiver()) return;
  auto isOf = [](const TransformSynchProcessor& processor, const auto& target) {
    return processor.Settings() == target;
  };
  // Deserialize comes here for each message, so an unchanged list must keep its processors and the
  // states they have buffered. A changed or reordered list rebuilds them all.
  if (std::ranges::equal(Processors, targets, isOf)) return;
  Processors.clear();
  Hold(GetTransform());
  for (const auto& target : targets) {
    Processors.emplace_back(target, m_SendInterval);
    if (target->target) Hold(target->target.Get());
  }
}

// Nothing else moves what comes from elsewhere.
void NetworkTransform::Hold(Transform* transform) const {
  if (disableColliders)
    for (const Ref<Collider>& collider : transform->GetAllInChildren<Collider>()) collider->SetEnabled(false);
  if (!rigidsToKinematic) return;
  for (const Ref<RigidBody>& body : transform->GetAllInChildren<RigidBody>()) {
    if (body->collisionDetection != Detection::Discrete) body->collisionDetection = Detection::ContinuousSpeculative;
    body->SetKinematic(true);
  }
}

// ---- The sender

void NetworkTransform::SendInitial() {
  if (!IsSender()) return Log::Error("Network Transform is not a sender");
  NetworkSerializer::SendInitial();
}

NetworkTransform::Flags NetworkTransform::Everything() const {
  Flags flags;
  for (const auto& target : targets) flags.push_back(target->Axes());
  return flags;
}

void NetworkTransform::FindChanges(Flags& changes, bool all) {
  constexpr int kAhead = 2;
  for (int i = 0; i < targets.Count(); ++i) {
    if (i + kAhead < targets.Count()) Prefetch(*targets[i + kAhead]);
    changes.push_back(targets[i]->FindChanges(all));
  }
}

bool NetworkTransform::Serialize(net::Writer& writer, const Flags& flags) {
  std::array<uint8_t, kLargestState> buffer;
  int position = 0;
  try {
    // Each target moves the position past what it wrote. An idle one still takes two bytes of
    // flags, so 1000 bytes hold 500 targets at most. On a fault nothing has reached the writer
    // yet.
    for (int i = 0; i < targets.Count(); ++i) targets[i]->Serialize(buffer, position, flags[size_t(i)]);
  } catch (const IndexFault&) {
    Log::Error("The targets of \"" + Name() + "\" don't fit into a message.");
    return false;
  }
  writer.WriteRaw(std::span(buffer).first(size_t(position)));
  return true;
}

// ---- The receiver

bool NetworkTransform::Deserialize(net::Reader& reader) {
  Initialize();
  bool isMoving = false;
  for (TransformSynchProcessor& processor : Processors) {
    // The last argument is when a resting target is taken to have set off: a message of 10.00 s
    // with a usual interval of 0.05 s gives 9.95 s.
    processor.Deserialize(reader, m_Clock.Received(), m_Clock.Received() - m_Clock.Interval());
    isMoving |= processor.Buffer.Front().payloadFlags != TransformFlags::Idle;
  }
  return isMoving;
}

void NetworkTransform::Synchronize() {
  if (!IsReceiver() || disabledSynchronization) return;
  m_Clock.Advance();
  for (TransformSynchProcessor& processor : Processors) processor.Synchronize(ShownTime(*processor.Settings()));
}

}  // namespace game
