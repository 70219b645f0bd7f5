#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "online/records/AI_Settings.h"

namespace game {

class AI_Actions;
class AI_Attack;
class AI_BehaviourBase;
class AI_Emotes;
class AI_Movement;
class AI_Relocate;
class AI_Superpower;
class ChatPreset;
class Hero;
class NetworkCharacter;
class PlayerData;
class Superpower;

// A bot's mind, beside its player record. It plays like a person: by its hero's InputState alone. On the host only.
class AI_Controller : public MonoSpawnable<AI_Controller> {
  DESCRIBED(AI_Controller, MonoSpawnable<AI_Controller>)

 public:
  AI_Controller();
  ~AI_Controller() override;

  Shared<AI_Settings> settings = Shared<AI_Settings>::Make();  // bots of the same difficulty share them
  Event<Shared<AI_Settings>> OnSettingsChanged;

  game::Difficulty Difficulty() const { return m_FixedDifficulty.value_or(m_Difficulty); }
  void SetDifficulty(game::Difficulty difficulty);       // as the match wants it
  void SetFixedDifficulty(game::Difficulty difficulty);  // whatever the match wants

  FIELD(chatPreset, Ref<ChatPreset>);
  Ref<PlayerData> player;
  Ref<game::Hero> hero;     // none while it waits for the next one
  bool IsHealthy() const;   // it has one, and that is on its feet
  double disableUntil = 0;  // game time

  // In the order in which they run.
  std::unique_ptr<AI_Attack> Attack;
  std::unique_ptr<AI_Relocate> Relocate;
  std::unique_ptr<AI_Movement> Movement;
  std::unique_ptr<AI_Actions> Actions;
  std::unique_ptr<AI_Emotes> Emotes;
  std::unique_ptr<AI_Superpower> Superpower;    // by how its hero's power is used
  std::unique_ptr<AI_BehaviourBase> Behaviour;  // the mode's, unless it has got another one before its creation

  void ResetState();  // forgets what it was about

  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDisabled() override;
  void OnDestroying() override;

 private:
  void OnInitialized() override;
  void OnDifficultyChanged();
  void OnMatchStatusChange(MatchStatus status, MatchStatus previous);
  void OnSuperpowerInitialized(game::Superpower* power);
  void OnCharacterSpawned(NetworkCharacter* character);
  void OnCharacterDestroyed(NetworkCharacter* character);

  game::Difficulty m_Difficulty = game::Difficulty::Medium;
  std::optional<game::Difficulty> m_FixedDifficulty;
};

}  // namespace game
