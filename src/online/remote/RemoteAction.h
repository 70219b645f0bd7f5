#pragma once

#include "engine/base/Json.h"
#include "foundation/core/Engine.h"

namespace game {

// A command from the backend. RemoteActionKinds.h has those that there are.
class RemoteAction : public std::enable_shared_from_this<RemoteAction> {
  DESCRIBED(RemoteAction)

 public:
  virtual ~RemoteAction() = default;

  FIELD(hashId, Text);                  // under which its executions are counted
  FIELD(executionCountLimit, int) = 0;  // on this device; none unless above 0
  FIELD(utc, int64_t) = 0;              // milliseconds of the backend's clock, after which it is due

  virtual void Invoke() = 0;
  virtual bool ReadyForExecution() const;
  bool Execute();  // false when it isn't ready, or has run often enough

  int ExecutionCount() const;
  void SetExecutionCount(int count);

 private:
  bool HasHashId() const { return !hashId.Trim().IsEmpty(); }
};

// A command of any kind in JSON, where its first member names that: {"Type": "OpenUrl", "url": "..."}. An unknown kind
// is an error line and reads as none.
struct RemoteActionJsonConverter {
  DESCRIBED(RemoteActionJsonConverter)

  Shared<RemoteAction> command;

  void ReadJson(const Value& tree, JsonReader& reader);
  void WriteJson(std::string& out) const;
};

}  // namespace game
