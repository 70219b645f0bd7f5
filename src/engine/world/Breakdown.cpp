/*
 * Keeps the reason why a game must end and asks the app to quit.
 */
#include "engine/world/Breakdown.h"

#include "engine/base/Log.h"
#include "engine/world/App.h"

namespace engine {

void Breakdown::End(DeviceTrouble trouble, Text reason) {
  // So a quit already under way keeps its reason, or its lack of one.
  if (App::IsQuitting()) return;
  *Current = {trouble, std::move(reason)};
  App::Quit();
}

void Breakdown::End(const FileFault& fault) {
  auto* known = dynamic_cast<const DeviceFault*>(&fault);
  // A fault of no known kind counts as NoAccess.
  End(known ? known->trouble : DeviceTrouble::NoAccess, fault.what());
}

void Breakdown::OnDamagedGame(const Text& fault) {
  Log::Error(fault);
  End(DeviceTrouble::DamagedGame, fault);
}

}  // namespace engine
