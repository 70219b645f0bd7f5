/*
 * Gives crash reports their context and their errors. OnAwake subscribes to the game's events: the
 * player's ID names the user, the active scene and the last cloud function are kept as keys, and
 * backend errors are recorded, as are errors and exceptions from the log.
 */
#include "telemetry/CrashlyticsManager.h"

#include "online/Errands.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "services/CrashReports.h"
#include "telemetry/Hear.h"

namespace game {

REGISTER(CrashlyticsManager);

using services::CrashReports;

void CrashlyticsManager::OnAwake() {
  // Whoever is signed in already is named at once, since the event may have passed.
  if (Errands::IsSignedIn())
    NamePlayer();
  else
    GameEvents::OnBackendAuthenticated->Add(this, &CrashlyticsManager::NamePlayer);
  Hear(this, Scenes::OnActiveChanged, [](Text, Text next) { CrashReports::Inst().SetKey("scene", next); });
  Hear(this, GameEvents::OnBackendError, [](Text text) { CrashReports::Inst().Record(text); });
  Hear(this, GameEvents::OnCloudScriptExecuted,
       [](Text function) { CrashReports::Inst().SetKey("last_executed_cloud_function", function); });
  Log::OnLine->Add(this, &CrashlyticsManager::OnLine);
}

void CrashlyticsManager::NamePlayer() { CrashReports::Inst().SetUserId(LocalPlayerInfo::PlayerID()); }

// The log keeps from its listeners what is logged while they run, so a report never causes another.
void CrashlyticsManager::OnLine(const Text& condition, const Text& stackTrace, Log::Kind kind) {
  if (kind == Log::Kind::Error || kind == Log::Kind::Exception)
    CrashReports::Inst().Record(condition + "\n" + stackTrace);
}

void CrashlyticsManager::OnCloudScriptOnException(const std::exception& exception, const Text& message) {
  // Logged first, so that the message stands before the exception it belongs to.
  CrashReports::Inst().Log(message);
  CrashReports::Inst().Record(exception.what());
}

// Only logs the text; unlike OnCloudScriptOnException, it records no error.
void CrashlyticsManager::OnCloudError(const Text& text) { CrashReports::Inst().Log(text); }

}  // namespace game
