#pragma once

#include "engine/base/Event.h"
#include "engine/base/Value.h"

namespace services {

using engine::Callback;
using engine::Text;
using engine::Value;

// What players do, told to a service that counts it.
class Analytics {
 public:
  static Analytics& Inst();  // the current world's
  virtual ~Analytics() = default;

  // Names to which the service itself gives a meaning.
  static constexpr const char* kLogin = "log_in";
  static constexpr const char* kScreenView = "screen_shown";
  static constexpr const char* kScreenClass = "screen_kind";
  static constexpr const char* kScreenName = "screen";
  static constexpr const char* kSignUpMethod = "signed_up_with";

  enum class Status { Available, Unavailable };
  virtual void Check(Callback<Status> done) = 0;  // nothing else before it is available

  virtual void SetCollection(bool isOn) = 0;
  virtual void SetSessionTimeout(double seconds) = 0;
  virtual void SetUserId(const Text& id) = 0;
  virtual void SetProperty(const Text& name, const Text& value) = 0;
  virtual void LogEvent(const Text& name, const Value::Object& parameters = {}) = 0;  // texts, int64, double
};
ENUM_NAMES(Analytics::Status, Available, Unavailable)

}  // namespace services
