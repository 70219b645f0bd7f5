#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Label;
}

namespace game {

class BodyParts;
class Hero;
class NetworkPlayer;
class PlayerData;
struct HeroConfig;

// Writes over the hero on its object who plays it, and how it fares.
class HeroDebugger : public Component {
  DESCRIBED(HeroDebugger, Component)

 public:
  Ref<game::Hero> Hero();
  Ref<PlayerData> Data();
  Ref<NetworkPlayer> NetPlayer();  // none for a bot
  Shared<HeroConfig> Config();
  void SetConfig(const Shared<HeroConfig>& config);
  BodyParts& bodyParts();

  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  Text Describe();

  Ref<game::Hero> hero;
  Ref<Label> m_Label;
};

}  // namespace game
