/*
 * Carries the change of a hero's power punch to the peers. The action's flag triggers an RPC with
 * the player's net id, and each receiver turns that id back into its own hero and raises
 * OnPowerPunchChange locally. Effects listen to that event alone.
 */
#include "match/presentation/visuals/NetworkedVFX.h"

#include "match/hero/Hero.h"
#include "match/hero/movement/Movement.h"
#include "match/hero/movement/PowerPunchAction.h"
#include "match/hero/movement/PunchAction.h"
#include "match/players/ModeEventsBase.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"

namespace game {

REGISTER(NetworkedVFX);

void NetworkedVFX::OnCreate() {
  Hero::OnSpawned->Add(this, &NetworkedVFX::OnHeroSpawned);
  ModeEventsBase::OnHealthStateChange->Add(this, &NetworkedVFX::OnHealthStateChange);
}

void NetworkedVFX::OnHeroSpawned(Hero* hero) {
  PowerPunchAction* action = nullptr;
  // Heroes without this action are left out.
  if (hero->IsActive() && hero->Movement->TryGetAction(action))
    action->IsPowerPunch.OnChanged.Add(this, [this, hero](bool value) { RaisePowerPunchChange(hero, value); });
}

void NetworkedVFX::RaisePowerPunchChange(Hero* hero, bool value) {
  // Sends the id, as a pointer means nothing on another peer.
  if (Ref<PlayerData> record = hero->Character()->Data())
    RpcRaisePowerPunchChange.Everywhere(record->NetId(), value, hero->Movement->punching->side == Side::Left);
}

void NetworkedVFX::Receive(uint32_t playerNetId, bool value, bool isLeft) {
  Ref<PlayerData> record = PlayerData::Find(playerNetId);
  // The player or his character may not exist on this peer; the message is then dropped.
  if (record && record->HasCharacter())
    OnPowerPunchChange->RaiseGuarded(record->Character()->Hero().Get(), value, isLeft ? Side::Left : Side::Right);
}

// Whatever got lost on the way: who lies on the ground draws back no fist.
void NetworkedVFX::OnHealthStateChange(NetworkCharacter* character, HealthState state) {
  // Raised locally without an RPC. The side is a mere filler: PlayerParticles clears both hands on
  // false.
  if (state != HealthState::Healthy) OnPowerPunchChange->RaiseGuarded(character->Hero().Get(), false, Side::Left);
}

}  // namespace game
