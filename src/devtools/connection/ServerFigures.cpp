/*
 * Shows a server's figures on a client, and reads two command line flags that concern the server.
 * With -watchserver, a starting client asks for the server's log and telemetry, whose last message
 * ServerFigures then writes to its label on each frame. With -admitdevs, a starting server lets
 * the game's network manager admit developers.
 */
#include "engine/base/Format.h"
#include "engine/canvas/Label.h"
#include "engine/world/WorldSettings.h"
#include "match/session/GameNetworkManager.h"
#include "match/session/ServerLog.h"
#include "match/session/ServerTelemetry.h"
#include "net/NetworkClient.h"

namespace game {

// Shows what the server last told of itself, while this client asks for that.
class ServerFigures : public Component {
  DESCRIBED(ServerFigures, Component)

 public:
  FIELD(label, Ref<Label>);

  void OnEachFrame() override {
    // Looked up on each frame, since the manager may come later than this label.
    Ref<GameNetworkManager> manager = *GameNetworkManager::Inst;
    Ref<ServerTelemetry> telemetry = manager ? manager->Get<ServerTelemetry>() : nullptr;
    bool isShown = telemetry && telemetry->ReceiveServerTelemetry() && net::NetworkClient::IsConnected();
    label->GetObject()->SetActive(isShown);
    if (isShown) label->text = Describe(telemetry->Message);
  }

 private:
  static Text Describe(const TelemtryMessage& figures) {
    // A highest rate of 0 is taken to mean that no figures came, rather than shown as a row of
    // zeros.
    if (figures.maxFps == 0) return "The server sends no figures";
    return Format("Server: {0} fps ({1} to {2})\nout {3} packets, {4} B/s\nin {5} packets, {6} B/s",
                  int(figures.avgFps), int(figures.minFps), int(figures.maxFps), figures.packetsSentPerSecond,
                  int(figures.upSpeedPerSecond), figures.packetsReceivedPerSecond, int(figures.downSpeedPerSecond));
  }
};
REGISTER(ServerFigures);

namespace {

void AdmitDevelopers() {
  if (Ref<GameNetworkManager> manager = *GameNetworkManager::Inst) manager->admitsDevelopers = true;
}

void WatchServer() {
  Ref<GameNetworkManager> manager = *GameNetworkManager::Inst;
  if (!manager) return;
  manager->Get<ServerLog>()->SetReceiveLog(true);
  manager->Get<ServerTelemetry>()->SetReceiveServerTelemetry(true);
}

// Before the first scene there need not be a manager yet, so the flags only add handlers, which
// look for it when a server or client starts.
const LoadHook s_Flags = BeforeFirstScene([] {
  const WorldSettings& settings = *WorldSettings::Current;
  if (settings.HasArgument("-admitdevs")) net::NetworkManager::OnStartServerEvent->Add(&AdmitDevelopers);
  if (settings.HasArgument("-watchserver")) net::NetworkManager::OnStartClientEvent->Add(&WatchServer);
});

}  // namespace
}  // namespace game
