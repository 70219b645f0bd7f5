#include "online/TesselManager.h"

#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"

namespace game {

REGISTER(TesselManager);

TesselManager::TesselManager()
    : User(std::make_unique<TesselUserData>()), Inventory(std::make_unique<TesselUserInventory>()) {}
TesselManager::~TesselManager() = default;

void TesselManager::OnAwake() {
  User->SetUp(this);
  Inventory->SetUp(this);
}

}  // namespace game
