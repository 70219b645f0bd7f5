#pragma once

#include "match/net/NetworkObject.h"
#include "models/SuperpowerConfig.h"

namespace game {

class EnergyConsumer;
class Hero;

// The one power of a hero, on an object of its own. The server decides all it does; clients show it. Each kind starts
// so:
//   Routine Rage::StartUp() {
//     co_await Superpower::StartUp();
//     Props = Properties<RageProperties>();
//     EnergyConsumer = std::make_unique<EnergyPerUsageConsumer>(*this);
//     OnReady();
//   }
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
  void SetCanBeUsed(bool value) { canBeUsed = value; }  // some can't everywhere
  Shared<SuperpowerConfig> Config;
  std::unique_ptr<game::EnergyConsumer> EnergyConsumer;  // made by the power's start
  bool IsReady = false;

  virtual void OnReady();
  virtual bool UIReadyToUse();
  virtual int OverrideSkinVisibility(int visibleAreas) { return visibleAreas; }  // masks of SkinArea
  virtual void OnConfigChanged() {}

  void OnCreate() override;
  void OnFirstFrame() override { Start(StartUp()); }
  void OnDestroying() override;

 protected:
  virtual Routine StartUp();  // until its hero is there and knows it

  template <class T>
  T Properties() const {  // its own settings; where there are none, the usual ones
    return Config ? Config->Deserialize("properties", T()) : T();
  }

 private:
  void OnDestroyed(game::Hero* hero);
  void OnCharacterNetIdSync(uint32_t id);
  void OnConfigSync(const Text& json);

  SyncVar<uint32_t> m_characterNetId{this, &Superpower::OnCharacterNetIdSync};
  SyncVar<Text> m_configJson{this, &Superpower::OnConfigSync};
  SyncVar<bool> canBeUsed{this, true};
  mutable Ref<game::Hero> m_hero;
};

}  // namespace game
