#pragma once

#include "engine/base/Event.h"
#include "engine/base/Names.h"
#include "engine/base/Text.h"

namespace services {

using engine::Callback;
using engine::Text;

// The platform's own account for games.
class GamesServices {
 public:
  static GamesServices& Inst();  // the current world's
  virtual ~GamesServices() = default;

  enum class Status { Success, Failed, Canceled };
  virtual void Authenticate(Callback<Status> done) = 0;
  virtual bool IsAuthenticated() const = 0;
  virtual Text UserId() const = 0;  // both absent without a user
  virtual Text DisplayName() const = 0;
};
ENUM_NAMES(GamesServices::Status, Success, Failed, Canceled)

}  // namespace services
