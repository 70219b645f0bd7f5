/*
 * Gathers the local player's buttons, move and aim each frame and sends them when they change,
 * while repeats are owed, or after too long a silence. Messages go unreliably, so m_Owed counts
 * the copies still due after any change, and m_OwedTaps those due after a change of buttons. The
 * steering is updated first, then FollowAim settles the aim, and then ReadButtons sets the flags;
 * it needs the owed taps that FollowAim may have just set.
 */
#include "match/hero/controls/NetworkInput.h"

#include "engine/input/VirtualInput.h"
#include "engine/world/Clock.h"
#include "engine/world/Object.h"
#include "match/hero/controls/MouseControls.h"
#include "match/hero/controls/NetworkSteeringAssist.h"
#include "match/players/NetworkPlayer.h"
#include "match/players/PlayerData.h"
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
constexpr double kLongestSilence = 0.5;          // s
constexpr double kLongestSilenceOfHolder = 0.2;  // after a second without a word the host lets go of all
constexpr int kCopies = 3;                       // one lost message must not swallow a tap, nor let a hero run astray

Vector2 Flat(Vector3 v) { return {v.x, v.z}; }
// Each axis is judged alone: a shift of 0.04 on both is still near.
bool IsNear(Vector2 a, Vector2 b) { return std::abs(a.x - b.x) <= kDeadBand && std::abs(a.y - b.y) <= kDeadBand; }

}  // namespace

uint8_t NetworkInput::ControllerId() const {
  Ref<PlayerData> record = Player ? Player->Data() : nullptr;
  return record ? record->ControllerID() : 0;
}

void NetworkInput::OnCreate() {
  SteeringAssist = enableSteeringAssist;
  Player = Get<NetworkPlayer>();
  if (Player) {
    Player->Input = this;
    Player->OnLocal.Add(this, &NetworkInput::OnLocal);
  }
  MonoSpawnable::OnCreate();
}

void NetworkInput::OnLocal() {
  // OnEachFrame sends nothing without this, so only the local player's input goes out.
  m_Steering = GetObject()->AddComponent<NetworkSteeringAssist>();
  GetObject()->AddComponent<MouseControls>();
}

void NetworkInput::OnEachFrame() {
  if (NetworkClient::IsActive() && m_Steering && ControllerId() != 0) SendInput();
}

void NetworkInput::ReadButtons(bool isHeard) {
  for (auto [name, flag] : kButtons) {
    // A new press while the flag is still set would go unnoticed. The flag is therefore dropped
    // for one round, and m_PutOff sets it again in the next, even if the button is up by then.
    const bool wasHeld = m_Input.HasFlag(flag), isAgain = wasHeld && VirtualInput::WentDown(name);
    // A short tap lasts until it was repeated.
    const bool isHeld = isHeard && (VirtualInput::IsPressed(name) || m_PutOff.HasFlag(flag));
    m_Input.SetFlag(flag, (isHeld || (wasHeld && m_OwedTaps > 0)) && !isAgain);
    m_PutOff.SetFlag(flag, isAgain);
  }
}

// Only who lets go of the stick himself shoots. Hidden or taken away, it goes back to its middle first.
void NetworkInput::FollowAim(bool isHeard) {
  const bool isAiming = isHeard && VirtualInput::IsPressed("aim");
  // When the player lets go himself, neither branch runs and m_Aim keeps its last direction for
  // the shot.
  if (isAiming) {
    m_Aim = Flat(m_Steering->aimDirection);
  } else if (m_IsAiming && !(isHeard && VirtualInput::WentUp("aim") && !VirtualInput::WasCanceled("aim"))) {
    m_Aim = {};
    // The owed taps make ReadButtons keep the aim flag set, so the centred aim goes out before the
    // release does.
    m_Owed = m_OwedTaps = kCopies;
  }
  m_IsAiming = isAiming;
}

void NetworkInput::SendInput() {
  m_Steering->UpdateInput();
  const bool isHeard = !*Controls || (*Controls)->IsActiveInHierarchy();
  const PackedInput former = m_Input.PackedDigtal;
  FollowAim(isHeard);
  ReadButtons(isHeard);
  const Vector2 move = isHeard ? Flat(m_Steering->direction) : Vector2();
  const Vector2 aim = m_Input.HasFlag(PackedInput::Aim) ? m_Aim : Vector2();
  const bool isTap = m_Input.PackedDigtal != former;
  const bool isTurn = !IsNear(move, m_LastSentMove) || !IsNear(aim, m_LastSentAim);
  // Going from 0.04 to 0 lies within the dead band and is no turn; without this test the hero
  // would creep on until the silence ran out.
  const bool isStop = move == Vector2() && m_LastSentMove != Vector2();
  if (isTap) m_OwedTaps = kCopies;
  if (isTap || isTurn || isStop) m_Owed = kCopies;
  const bool isHolding = m_Input.PackedDigtal != PackedInput::None || move != Vector2();
  const double longestSilence = isHolding ? kLongestSilenceOfHolder : kLongestSilence;
  if (m_Owed == 0 && NetworkTime::ElapsedSince(m_LastSentTimestamp) <= longestSilence) return;

  // Stored only on sending, so slow drifts add up: two shifts of 0.03 make 0.06 and count as a
  // turn.
  m_LastSentMove = move;
  m_LastSentAim = aim;
  m_LastSentTimestamp = NetworkTime::LocalTime();
  m_Input.HoriMove = move.x;
  m_Input.VertMove = move.y;
  m_Input.HoriAim = aim.x;
  m_Input.VertAim = aim.y;
  // A slow frame sends several, or a tap would last as long as a charged punch.
  const int copies = std::max(1, std::min(m_OwedTaps, int(std::lround(Clock::RealDelta() / engine::kStep))));
  // With three taps owed, a frame as long as three steps sends all three at once; with none owed
  // it sends one.
  for (int i = 0; i < copies; ++i) NetworkClient::Send(m_Input, net::Unreliable);
  m_Owed = std::max(0, m_Owed - copies);
  m_OwedTaps = std::max(0, m_OwedTaps - copies);
}

}  // namespace game
