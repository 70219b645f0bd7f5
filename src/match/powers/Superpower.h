#pragma once

#include "match/net/NetworkObject.h"

namespace game {

class EnergyConsumer;
class Hero;
struct SuperpowerConfig;

// The one power of a hero, on an object of its own. The server decides all it does; clients show it.
class Superpower : public NetworkBehaviour {
  DESCRIBED(Superpower, NetworkBehaviour)

 public:
  Superpower();
  ~Superpower() override;

  static inline PerWorld<Event<Superpower*>> OnInitialized;  // it has finished its start
  static inline PerWorld<bool> IsHeadless;

  Ref<game::Hero> Hero() const;  // none before its character exists on this peer
  uint32_t CharacterNetId() const { return m_characterNetId; }
  void SetCharacterNetId(uint32_t id);
  Text ConfigJson() const { return m_configJson; }
  void SetConfigJson(Text json);
  bool CanBeUsed() const { return canBeUsed; }
  void SetCanBeUsed(bool value) { canBeUsed = value; }
  Shared<SuperpowerConfig> Config;
  std::unique_ptr<game::EnergyConsumer> EnergyConsumer;  // made by the power's start
  bool IsReady = false;

  virtual void OnReady();
  virtual bool UIReadyToUse();
  virtual int OverrideSkinVisibility(int visibleAreas) { return visibleAreas; }  // masks of SkinArea
  virtual void OnConfigChanged() {}

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnDestroying() override;

 private:
  void OnCharacterNetIdSync(uint32_t id);
  void OnConfigSync(const Text& json);

  SyncVar<uint32_t> m_characterNetId{this, &Superpower::OnCharacterNetIdSync};
  SyncVar<Text> m_configJson{this, &Superpower::OnConfigSync};
  SyncVar<bool> canBeUsed{this, true};
  mutable Ref<game::Hero> m_Hero;
};

}  // namespace game
