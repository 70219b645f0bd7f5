/*
 * Builds an error callback that runs the caller's own step before it refetches, whatever the error
 * was.
 */
#include "menu/shared/purchase/Purchases.h"

#include "backend/protocol/InternalMessages.h"
#include "foundation/core/Tools.h"
#include "online/Errands.h"

namespace game {

Callback<tessel::ErrorResponse> Purchases::RefetchOnError(Callback<> onFailed) {
  return [onFailed](const tessel::ErrorResponse&) {
    Tools::SafeInvoke(onFailed);
    Errands::Refetch();
  };
}

}  // namespace game
