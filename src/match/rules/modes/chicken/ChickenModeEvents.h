/*
 * Declares the two pen events of the chicken mode and the RPCs that carry them. Code on the host
 * calls the static Raise methods; listeners subscribe to the per-world events, which are raised on
 * clients from the RPC handlers. The RPCs belong to an instance, so clients hear nothing unless
 * one exists in the scene.
 */
#pragma once

#include "match/players/ModeEventsBase.h"

namespace game {

class ChickenArenaBase;
class ChickenObject;

class ChickenModeEvents : public ModeEventsBase {
  DESCRIBED(ChickenModeEvents, ModeEventsBase)

 public:
  static Ref<ChickenModeEvents> Instance();  // an error line when there is none
  static bool HasInstance();

  // Who carried it, or none. On clients any of them may be unknown.
  using PenEvent = Event<Ref<PlayerData>, Ref<ChickenObject>, Ref<ChickenArenaBase>>;
  static inline PerWorld<PenEvent> OnChickenEnteredBase, OnChickenLeftBase;

  // Host.
  static void RaiseOnChickenEnteredBase(Ref<PlayerData> player, ChickenObject* chicken, ChickenArenaBase* base);
  static void RaiseOnChickenLeftBase(Ref<PlayerData> player, ChickenObject* chicken, ChickenArenaBase* base);

 private:
  using PenCall = ClientRpc<uint32_t, uint32_t, uint32_t>;
  // Takes the RPC as a pointer to member, so one body serves both events.
  static void Tell(const PenEvent& event, PenCall ChickenModeEvents::*call, Ref<PlayerData> player,
                   ChickenObject* chicken, ChickenArenaBase* base);
  static void Hear(const PenEvent& event, uint32_t playerNetId, uint32_t chickenNetId, uint32_t ownerId);
  // Entered and Left just pick the event for Hear.
  void Entered(uint32_t playerNetId, uint32_t chickenNetId, uint32_t ownerId) {
    Hear(*OnChickenEnteredBase, playerNetId, chickenNetId, ownerId);
  }
  void Left(uint32_t playerNetId, uint32_t chickenNetId, uint32_t ownerId) {
    Hear(*OnChickenLeftBase, playerNetId, chickenNetId, ownerId);
  }

 public:
  PenCall RpcOnChickenEnteredBase{this, "RpcOnChickenEnteredBase", &ChickenModeEvents::Entered};
  PenCall RpcOnChickenLeftBase{this, "RpcOnChickenLeftBase", &ChickenModeEvents::Left};
};

}  // namespace game
