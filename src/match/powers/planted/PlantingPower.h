#pragma once

#include "engine/base/Quaternion.h"
#include "engine/world/Object.h"
#include "match/hero/power/Superpower.h"
#include "net/NetworkServer.h"

namespace game {

// A power that plants a PlantedObject beside its hero. Where there is no room, or too many stand, it costs nothing.
class PlantingPower : public Superpower {
 public:
  void OnEachFrame() override;

 protected:
  Routine StartUp() override;  // with its consumer

  virtual bool TrySpawn() = 0;  // host

  // One of its owner's that rests, else a new one.
  template <class Controller>
  bool TryPlant(const Ref<Controller>& prefab, float maxCount) {
    uint32_t owner = OwnerNetId();
    Controller* planted = nullptr;
    int busy = 0;
    for (Controller& controller : *Controller::Spawned) {
      if (controller.playerNetId != owner) continue;
      if (controller.IsBusy())
        ++busy;
      else if (!planted)
        planted = &controller;
    }
    std::optional<Place> place = owner != 0 && float(busy) < maxCount ? FindPlace() : std::nullopt;
    if (!place) return false;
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
