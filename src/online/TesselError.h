#pragma once

#include "foundation/core/ModuleBase.h"
#include "ui/localization/LoKeys.h"

namespace game {

class TesselManager;

namespace tessel {
struct ErrorMessage;
struct ErrorResponse;
}  // namespace tessel

// Tells the player of failures that nobody else handles, one at a time.
class TesselError : public ModuleBase<TesselManager> {
 public:
  void ErrorPopup(const tessel::ErrorResponse& error, const LocalizedKey& buttonTextKey = LoKeys::Ok,
                  const Callback<>& onClick = {});
  void ErrorPopup(const tessel::ErrorMessage& error, const LocalizedKey& buttonTextKey = LoKeys::Ok,
                  const Callback<>& onClick = {});

 protected:
  void OnInitialize() override;
};

}  // namespace game
