#pragma once

#include "engine/base/Event.h"
#include "engine/base/List.h"
#include "engine/base/Names.h"
#include "engine/base/Text.h"

namespace services {

using engine::Event;
using engine::List;
using engine::Text;

// For which match a server was chosen.
struct FleetAllocation {
  Text mode, scene;
  Text room;           // a custom room, as JSON
  List<Text> tickets;  // ids
  List<Text> users;    // ids
};

// The manager of the dedicated match servers, as one of them sees it.
class Fleet {
 public:
  static Fleet& Inst();  // the current world's
  virtual ~Fleet() = default;

  enum class State { Scheduled, Ready, Allocated, Shutdown };
  virtual State GetState() const = 0;
  virtual const FleetAllocation& Allocation() const = 0;  // filled before the state says Allocated

  virtual void SetReady() = 0;
  virtual void Shutdown() = 0;

  Event<State> OnStateChanged;
};
ENUM_NAMES(Fleet::State, Scheduled, Ready, Allocated, Shutdown)

}  // namespace services
