#pragma once

#include "engine/base/Described.h"
#include "engine/base/Event.h"
#include "engine/base/Value.h"

namespace services {

using engine::Event;
using engine::List;
using engine::Text;

// For which match a server was chosen.
struct FleetAllocation {
  DESCRIBED(FleetAllocation)
  FIELD(mode, Text);
  FIELD(scene, Text);
  FIELD(room, engine::Value);  // a custom room
  FIELD(tickets, List<Text>);  // ids
  FIELD(users, List<Text>);    // ids

  // By player: what he alone knows as his ticket's id. That is the true id, this mark and a secret.
  static constexpr const char* kPassMark = "/";
  FIELD(passes, engine::Map<Text, Text>);
  static Text WithoutSecret(const Text& pass) { return pass.Split(*kPassMark)[0]; }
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
