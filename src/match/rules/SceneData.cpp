/*
 * Readies an arena for a match and answers which modes it can run. When a server starts, or
 * already runs as the object is created, it applies the scene's gravity and spawns the gameplay
 * manager; when the server stops, it ends the match and destroys that manager. The getters look
 * settings and modes up in gameplaySettings and keep what they find.
 */
#include "match/rules/SceneData.h"

#include "engine/physics/Physics.h"
#include "foundation/core/Tools.h"
#include "match/rules/GameMode.h"
#include "match/rules/GameplayManager.h"
#include "match/rules/GameplaySettings.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/NetworkObjectSpawner.h"
#include "net/NetworkManager.h"
#include "online/records/GameModeSettings.h"
#include "online/records/SceneSettings.h"

namespace game {

REGISTER(SceneData);

void SceneData::OnCreate() {
  FindInstance();
  net::NetworkManager::OnStartServerEvent->Add(this, &SceneData::OnServerStarted);
  net::NetworkManager::OnStopServerEvent->Add(this, &SceneData::OnServerStopped);
  // A server that started before this object existed raises no further event for it, so its start
  // is handled here.
  if (net::NetworkServer::IsActive()) OnServerStarted();
}

void SceneData::OnServerStarted() {
  if (Settings()) Physics::SetGravity(Settings()->gravity);
  // Gravity is set before this check, so it applies even when a manager is already there and no
  // second one is spawned.
  if (GameplayManager::HasInstanceCheck()) return;
  net::NetworkServer::Spawn(Clone(gameplaySettings->gameplayPrefab)->GetObject());
}

void SceneData::OnServerStopped() {
  if (!GameplayManager::HasInstanceCheck()) return;
  GameplayManager::Inst()->EndMatch();
  net::NetworkServer::Destroy(GameplayManager::Inst()->GetObject());
}

Shared<SceneSettings> SceneData::Settings() const {
  if (!m_CachedSettings) m_CachedSettings = gameplaySettings->GetScene(Id());
  return m_CachedSettings;
}

Ref<GameMode> SceneData::Mode() const {
  if (!ModeManagerBase::HasInstance()) return m_Mode = nullptr;
  GameplayMode running = ModeManagerBase::Inst()->GameplayMode();
  // The kept mode is tested on each call, because the manager's mode can change; a mode without a
  // match in allModes gives null.
  auto isRunning = [&](const Ref<GameMode>& mode) { return mode && mode->Settings()->mode == running; };
  if (!isRunning(m_Mode)) {
    auto found = gameplaySettings->allModes.Find(isRunning);
    m_Mode = found ? *found : nullptr;
  }
  return m_Mode;
}

const List<Ref<GameMode>>& SceneData::AllAllowedModes() {
  // The result follows the order of supportedModes, not of allModes, and so decides what
  // PickMethod::First yields.
  if (m_AllAllowedModes.IsEmpty() && Settings())
    for (const Text& id : Settings()->supportedModes)
      for (const Ref<GameMode>& mode : gameplaySettings->allModes)
        if (mode->Settings()->Id() == id) m_AllAllowedModes.Add(mode);
  return m_AllAllowedModes;
}

Ref<GameMode> SceneData::GetStartMode() {
  const List<Ref<GameMode>>& allowed = AllAllowedModes();
  if (!selectedGameMode.IsEmpty()) {
    auto selected = allowed.Find([&](const auto& mode) { return mode->Settings()->Id() == selectedGameMode; });
    // An id that the scene does not allow gives null and does not fall back to the pick method.
    return selected ? *selected : nullptr;
  }
  PickMethod method = Settings() ? Settings()->onStartPickMode : PickMethod::None;
  if (method == PickMethod::Random) return Tools::RandomElement(allowed);
  return method == PickMethod::First && !allowed.IsEmpty() ? allowed.First() : nullptr;
}

}  // namespace game
