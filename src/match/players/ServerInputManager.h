#pragma once

#include "engine/base/Event.h"
#include "engine/base/Map.h"
#include "engine/base/Shared.h"
#include "foundation/core/MonoSingleton.h"
#include "match/net/InputMessage.h"

namespace net {
class Connection;
}

namespace game {

class PlayerData;

// The slot through which one participant is steered.
class InputController {
 public:
  explicit InputController(uint8_t controllerId) : ControllerId(controllerId) {}

  Ref<PlayerData> Player;
  const uint8_t ControllerId;  // 1..254
  InputMessage Message;        // the latest
  double Timestamp = 0;        // its game time
  bool skipReset = false;      // a bot's: it may be silent

  void Assign(PlayerData* player);
  void Unassign();
  void Update(const InputMessage& newMessage);
};

// Gives each participant of the match a controller on the host, and hands on what its player does. The controller's id
// joins the player's record and his hero. Whoever says nothing for a while lets go of everything.
class ServerInputManager : public MonoSingletonCreateableDontDestroyOnLoad<ServerInputManager> {
  DESCRIBED(ServerInputManager, MonoSingletonCreateableDontDestroyOnLoad<ServerInputManager>)

 public:
  static inline PerWorld<Map<uint8_t, Shared<InputController>>> Controllers;

  static inline PerWorld<Event<uint8_t>> OnControllerCreated, OnControllerRemoved;
  static inline PerWorld<Event<PlayerData*>> OnControllerAssigned;
  static inline PerWorld<Event<uint8_t, PlayerData*>> OnControllerUnassigned;
  static inline PerWorld<Event<InputController*>> OnInputReceived;

  static void Init();                                // when a server starts
  static void AssignController(PlayerData* player);  // its own one if that is free, else the first free one
  static bool IsControllerAssigned(const PlayerData* player);
  static bool IsControllerAvailable(uint8_t id);
  static void CreateController(uint8_t id);
  static void UnassignController(uint8_t id);
  static void UnassignPlayer(PlayerData* player);
  static void RemoveController(uint8_t id);  // unless somebody has it

  // Each client steers only what belongs to its own record.
  static void HandleClientInput(net::Connection& connection, const InputMessage& message);
  static void UpdateClientInput(uint8_t controllerId, const InputMessage& message);

  void OnEachFrame() override;
  void OnDestroying() override;

 private:
  static constexpr double RESET_CONTROLLER_MESSAGE_TIMOUT = 1;  // s
  static constexpr int kMostControllers = 254;
  static InputMessage LetGo(const InputMessage& held);
  static InputController* Find(uint8_t id) { return Controllers->Get(id).Get(); }
};

}  // namespace game
