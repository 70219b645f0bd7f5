#pragma once

#include "engine/base/Quaternion.h"
#include "engine/world/Object.h"
#include "match/hero/power/Superpower.h"
#include "net/NetworkServer.h"

namespace game {

// A power that plants a PlantedObject beside its hero. Where there is no room it costs nothing, and while as many stand
// as may, it can't be used.
class PlantingPower : public Superpower {
 public:
  void OnEachFrame() override;

 protected:
  Routine StartUp() override;  // with its consumer

  // Host.
  virtual bool TrySpawn() = 0;
  virtual bool HasOneLeft() const = 0;

  template <class Controller>
  bool StandFewerThan(float maxCount) const {  // of its owner's
    const uint32_t owner = OwnerNetId();
    int busy = 0;
    for (Controller& controller : *Controller::Spawned) busy += controller.playerNetId == owner && controller.IsBusy();
    return owner != 0 && float(busy) < maxCount;
  }

  // One of its owner's that rests, else a new one.
  template <class Controller>
  bool TryPlant(const Ref<Controller>& prefab) {
    std::optional<Place> place = FindPlace();
    if (!place) return false;
    const uint32_t owner = OwnerNetId();
    Controller* planted = nullptr;
    for (Controller& controller : *Controller::Spawned)
      if (!planted && controller.playerNetId == owner && !controller.IsBusy()) planted = &controller;
    if (!planted) {
      planted = CloneInactive(prefab, place->position, place->rotation);
      planted->playerNetId = owner;
      planted->GetObject()->SetActive(true);
      net::NetworkServer::Spawn(planted->GetObject());
    }
    planted->RpcBegin.Everywhere(place->position, place->rotation);
    return true;
  }

 private:
  struct Place {
    Vector3 position;
    Quaternion rotation;
  };

  uint32_t OwnerNetId() const;  // of its hero's record; 0 without one
  std::optional<Place> FindPlace() const;
};

}  // namespace game
