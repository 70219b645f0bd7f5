/*
 * Takes ownership of a heap-made Function and runs it from a plain Callback<Response>, which hides
 * the reply class. A given owner is passed on to that Callback.
 */
#include "backend/client/messaging/ReplyCallback.h"

namespace game::tessel {

AnyReplyCallback::AnyReplyCallback(Function* function)
    : m_Callback([held = std::unique_ptr<Function>(function)](const Response& reply) { held->Run(reply); }) {}

AnyReplyCallback::AnyReplyCallback(const Tracked* owner, Function* function)
    : m_Callback(owner, [held = std::unique_ptr<Function>(function)](const Response& reply) { held->Run(reply); }) {}

void AnyReplyCallback::operator()(const Response& reply) const { m_Callback(reply); }

}  // namespace game::tessel
