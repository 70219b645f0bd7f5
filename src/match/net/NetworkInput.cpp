/*
 * Sends the local player's buttons and directions to the host, but only when there is news.
 * OnStartLocalPlayer adds the steering component, and without it OnEachFrame sends nothing.
 * SendInput reads the steering and the buttons, compares them with what was last sent, and leaves
 * early if they are alike. Messages go out unreliably, so each one holds the whole input and
 * changes of buttons are repeated.
 */
#include "match/net/NetworkInput.h"

#include "engine/input/VirtualInput.h"
#include "engine/world/Object.h"
#include "match/net/MouseControls.h"
#include "match/net/NetworkPlayer.h"
#include "match/net/NetworkSteeringAssist.h"
#include "match/rules/PlayerData.h"
#include "net/NetworkClient.h"
#include "net/NetworkTime.h"

namespace game {

REGISTER(NetworkInput);

using net::NetworkClient, net::NetworkTime;

namespace {

constexpr std::pair<const char*, PackedInput> kButtons[] = {{"jump", PackedInput::Jump},   {"dive", PackedInput::Dive},
                                                            {"lift", PackedInput::Lift},   {"hit", PackedInput::Hit},
                                                            {"super", PackedInput::Super}, {"aim", PackedInput::Aim}};
constexpr float kDeadBand = 0.05f;
constexpr double kLongestSilence = 0.5;  // s
constexpr int kRepeats = 2;              // of a message with other buttons: one that is lost must not swallow a tap

Vector2 Flat(Vector3 v) { return {v.x, v.z}; }
// Each axis is judged by itself: a change of 0.04 on both still counts as near.
bool IsNear(Vector2 a, Vector2 b) { return std::abs(a.x - b.x) <= kDeadBand && std::abs(a.y - b.y) <= kDeadBand; }

}  // namespace

uint8_t NetworkInput::ControllerId() const {
  Ref<PlayerData> record = Player ? Player->Data() : nullptr;
  // Zero stands for no player or no record yet, and keeps OnEachFrame from sending.
  return record ? record->ControllerID() : 0;
}

void NetworkInput::OnCreate() {
  SteeringAssist = enableSteeringAssist;
  MonoSpawnable::OnCreate();
}

void NetworkInput::OnStartLocalPlayer() {
  m_Steering = GetObject()->AddComponent<NetworkSteeringAssist>();
  GetObject()->AddComponent<MouseControls>();
}

void NetworkInput::OnEachFrame() {
  if (NetworkClient::IsActive() && m_Steering && ControllerId() != 0) SendInput();
}

void NetworkInput::SendInput() {
  m_Steering->UpdateInput();
  const PackedInput former = m_Input.PackedDigtal;
  // A press seen in one frame sets m_Repeats to 2. The flag then holds for two more frames, so the
  // press goes out three times before its release is sent, which is repeated likewise.
  for (auto [name, flag] : kButtons)  // a short tap lasts until it was repeated
    m_Input.SetFlag(flag, VirtualInput::IsPressed(name) || (m_Repeats > 0 && m_Input.HasFlag(flag)));
  const bool isOther = m_Input.PackedDigtal != former;
  const Vector2 move = Flat(m_Steering->direction), aim = Flat(m_Steering->aimDirection);
  // Compared with the last sent values, not with the last frame's, so slow drift adds up: at 0.03
  // a frame, the second frame passes the band. After half a second of silence even unchanged input
  // is sent.
  if (!isOther && m_Repeats == 0 && IsNear(move, m_LastSentMove) && IsNear(aim, m_LastSentAim) &&
      NetworkTime::ElapsedSince(m_LastSentTimestamp) <= kLongestSilence)
    return;

  m_Repeats = isOther ? kRepeats : std::max(0, m_Repeats - 1);
  m_LastSentMove = move;
  m_LastSentAim = aim;
  m_LastSentTimestamp = NetworkTime::LocalTime();
  m_Input.HoriMove = move.x;
  m_Input.VertMove = move.y;
  m_Input.HoriAim = aim.x;
  // Serialize writes the aim axes only while the Aim button is held.
  m_Input.VertAim = aim.y;
  NetworkClient::Send(m_Input, net::Unreliable);
}

}  // namespace game
