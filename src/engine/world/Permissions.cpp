/*
 * Tells whether a permission is granted: outside a driven world always, inside one by a per-world
 * set that Set edits, while Request merely raises OnRequested.
 */
#include "engine/world/Permissions.h"

#include "engine/base/Map.h"
#include "engine/world/WorldSettings.h"

namespace engine {

static PerWorld<Set<Text>> s_Granted;

bool Permissions::Has(const Text& name) { return !WorldSettings::Current->driven || s_Granted->Contains(name); }

void Permissions::Request(const Text& name) { OnRequested->RaiseGuarded(name); }

void Permissions::Set(const Text& name, bool granted) {
  if (granted)
    s_Granted->Add(name);
  else
    s_Granted->Remove(name);
}

}  // namespace engine
