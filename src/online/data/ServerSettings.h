#pragma once

#include "models/Fresh.h"
#include "net/Log.h"
#include "online/records/AI_Settings.h"

namespace game {

struct SessionSettings {
  DESCRIBED(SessionSettings)
  FIELD(maxSessionsInLifespan, int) = 3;
  FIELD(maxLifespanInMinutes, int) = 360;
};

// What the title data tell whoever hosts a match.
struct ServerSettings {
  DESCRIBED(ServerSettings)
  FIELD(session, SessionSettings);
  FIELD(aiSettings, List<Shared<AI_ModeSettings>>) = Fresh;
  FIELD(logLevel, net::LogLevel) = net::LogLevel::Warning;
};

}  // namespace game
