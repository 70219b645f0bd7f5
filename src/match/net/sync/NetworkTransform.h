#pragma once

#include "match/net/sync/NetworkSerializer.h"
#include "match/net/sync/TransformSynchProcessor.h"

namespace game {

// Shares transforms as they move. Both sides hold the same targets, in the same order, with the same settings; a
// message has for each of them its flags, then what they flag.
class NetworkTransform : public NetworkSerializer<NetworkTransform> {
  DESCRIBED(NetworkTransform, NetworkSerializer<NetworkTransform>)

 public:
  static constexpr const char* kWireName = "Match.NetworkTransform";

  FIELD(m_SendDirection, StreamDirection) = StreamDirection::ServerToAll;
  FIELD(m_SendMethod, CallbackMethod) = CallbackMethod::OnLateUpdate;
  FIELD(m_SynchMethod, CallbackMethod) = CallbackMethod::OnUpdate;  // when receivers move their targets
  FIELD(m_SendInterval, float) = 0;
  FIELD(disableColliders, bool) = true;  // on receivers, as the next one
  FIELD(rigidsToKinematic, bool) = true;
  FIELD(targets, List<Shared<TransformSynchSettings>>);
  bool disabledSynchronization = false;  // receivers leave their targets alone

  std::vector<TransformSynchProcessor> Processors;  // one for each target, on receivers

  StreamDirection SendDirection() const override { return m_SendDirection; }
  CallbackMethod SendMethod() const override { return m_SendMethod; }
  float SendInterval() const override { return m_SendInterval; }

  void SendInitial();  // sender: all jump to where they are now

  // Receivers: the sender's clock, and the moment of it at which they show a target.
  double ApproximateNetworkTimeOnOwner() const { return m_Clock.Now(); }
  double ShownTime(const TransformSynchSettings& target) const { return m_Clock.Shown(target.interpolationBackTime); }

  virtual void Initialize();   // receivers: gets the targets ready
  virtual void Synchronize();  // receivers: moves them

  void OnCreate() override;
  void OnEachFrame() override;
  void OnPhysicsStep() override;
  void OnLateFrame() override;

 protected:
  void OnStreamBegins() override;
  Flags Everything() const override;
  void FindChanges(Flags& changes, bool all) override;
  bool Serialize(net::Writer& writer, const Flags& flags) override;
  bool Deserialize(net::Reader& reader) override;

 private:
  void Hold(Transform* transform) const;
};

}  // namespace game
