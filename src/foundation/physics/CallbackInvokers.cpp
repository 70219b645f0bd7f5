/*
 * Registers the six invoker components that the header's macro declares, one for each contact or
 * trigger event.
 */
#include "foundation/physics/CallbackInvokers.h"

namespace game {

REGISTER(OnCollisionEnterCallbackInvoker);
REGISTER(OnCollisionStayCallbackInvoker);
REGISTER(OnCollisionExitCallbackInvoker);
REGISTER(OnTriggerEnterCallbackInvoker);
REGISTER(OnTriggerStayCallbackInvoker);
REGISTER(OnTriggerExitCallbackInvoker);

}  // namespace game
