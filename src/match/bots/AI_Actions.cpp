/*
 * Holds the routines behind a bot's actions, which steer it by pressing its inputs and giving its
 * movement a destination. StartAction ends the previous action, clears the input and starts the
 * new routine inside Run, which tidies up when it is over. State tells which action is going on,
 * and each routine sets it itself. Most actions watch the clock frame by frame until their time is
 * up or their goal is reached.
 */
#include "match/bots/AI_Actions.h"

#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_Relocate.h"
#include "match/bots/AI_VolumeTrigger.h"
#include "match/bots/AI_WalkPoints.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/net/InputState.h"
#include "match/players/NetworkCharacter.h"

namespace game {

namespace {

// So many of the items, the nearest first.
template <class Item, class Place>
List<Item> Nearest(List<Item> items, int count, Place distance) {
  // Any measure that grows with the distance will do for sorting, so callers pass squared lengths
  // and save the root.
  std::sort(items.begin(), items.end(), [&](const Item& a, const Item& b) { return distance(a) < distance(b); });
  while (items.Count() > count) items.RemoveAt(items.Count() - 1);
  return items;
}

List<WalkPoint> NearestSafeSpots(Vector3 place, int count) {
  return Nearest(WalkPoint::Filtered(WalkTargetType::SafeSpot), count,
                 [&](const WalkPoint& spot) { return LengthSquared(spot.position - place); });
}

// By a platform: walking back to where it stood would take it over the edge.
bool IsCarried(const Hero& hero) {
  // No collider means that it has no ground under it, and so isn't carried.
  const Ref<Collider>& ground = hero.Body->AnchorSphere.controller->groundRaycast.collider;
  return ground && Layers::Name(ground->GetObject()->Layer()) == "Mover";
}

}  // namespace

void AI_Actions::StartAction(Routine action) {
  // Comes first, as it resets State and the movement; after the start it would undo what the new
  // routine has set.
  StopAction();
  Bot().Input->ResetInput();
  // Time limits may count from here, as in PickUpRandomItemAndRelocateOrThrow.
  CurrentTimestamp = Clock::Now();
  m_Current.Start(Run(std::move(action)));
}

Routine AI_Actions::Run(Routine action) {
  co_await std::move(action);
  // Whichever way an action ends by itself, State, target and destination are cleared here, so
  // routines may simply co_return.
  StopAction();
}

void AI_Actions::StopAction() {
  State = AI_ActionState::None;
  AI_Movement& movement = *m_Manager->Movement;
  if (movement.FollowTarget())
    movement.SetFollowTarget(nullptr);
  else if (movement.HasDestination)
    movement.UnsetDestination();
  // Comes last, because Run calls this from within the routine that is being stopped.
  m_Current.Stop();
}

void AI_Actions::TerminateAction(AI_ActionState action) {
  if (State == action) StopAction();
}

// For actions that start without a goal. Those that set a destination or follow target at once
// only set State.
void AI_Actions::Begin(AI_ActionState state) {
  State = state;
  m_Manager->Movement->UnsetDestination();
}

Routine AI_Actions::Steer(Vector3 direction, double seconds) {
  // The input is written anew each frame until the time is up; the height of the direction is
  // ignored.
  for (double end = Clock::Now() + seconds; Clock::Now() < end; co_await NextFrame()) {
    Bot().Input->Horizontal = direction.x;
    Bot().Input->Vertical = direction.z;
  }
}

Routine AI_Actions::Jump(Vector3 direction, float duration) {
  Begin(AI_ActionState::Jump);
  Bot().Input->Jump.Press(duration);
  co_await Steer(Normalized(direction), duration);
}

Routine AI_Actions::DoubleJump(Vector3 direction, float duration) {
  Begin(AI_ActionState::DoubleJump);
  direction = Normalized(direction);
  Bot().Input->Jump.Press(duration);
  // The second press comes 0.05 s after the first one's duration. With 0.15 that is at 0.2 s, and
  // the whole action takes about 0.85 s.
  co_await Steer(direction, duration + 0.05);
  Bot().Input->Jump.Press(0.2f);
  co_await Steer(direction, 0.65);
}

// Out of the way of something that comes, to the side that it doesn't turn to; again and again while it is in danger.
Routine AI_Actions::AvoidVelocityVolume(Ref<AI_VelocityVolumeTrigger> volume, float radius, float doubleJumpTime) {
  AI_Movement& movement = *m_Manager->Movement;
  // The volume may vanish while the routine waits, so it is checked each time.
  auto isInside = [&] { return volume && volume->InsideVolume.Contains(m_Manager.Get()); };
  while (isInside()) {
    State = AI_ActionState::AvoidVelocityVolume;
    Vector3 danger = volume->GetTransform()->Position(), aside = Cross(volume->velocity, Vector3::Up());
    auto bearing = [&](Vector3 place) {
      // The angle on the ground between the volume's course and the way from it to the place; the
      // larger one lies farther off its course. With the volume at the origin moving along x, the
      // bot at x 4, z 1 and a radius of 3, the sides are at z 4 and z -2. Their angles are 45 and
      // about 27 degrees, so it goes to z 4.
      return Angle(Tools::SetY(volume->velocity, 0), Tools::SetY(place - danger, 0));
    };
    Vector3 left = movement.Position + Normalized(aside) * radius,
            right = movement.Position - Normalized(aside) * radius;
    Vector3 goal = bearing(left) >= bearing(right) ? left : right;
    movement.SetDestination(goal);
    // Drawn once per goal, so it dives all the way there or not at all.
    bool dives = Tools::RandomChance(31);
    // After 5 s or on arrival the outer loop picks a new side, from where bot and volume are by
    // then.
    for (double end = Clock::Now() + 5; movement.HasDestination && Clock::Now() < end && isInside();) {
      float distance = LengthSquared(movement.Position - volume->GetTransform()->Position());
      bool canJump =
          Length(goal - movement.Position) > 2 && movement.Agent.Path.navPath.status == engine::NavPath::Complete;
      // `distance` is squared, like the speed. At a speed of 4 and a doubleJumpTime of 0.5, it
      // must be above 32, so the volume has to be more than about 5.7 away. A doubleJumpTime of 0
      // rules the jump out.
      if (canJump && LengthSquared(volume->velocity) < doubleJumpTime * distance) {
        co_await DoubleJump(goal - movement.Position, 0.15f);
        // DoubleJump has replaced State and dropped the destination, so the avoiding ends with it.
        co_return;
      }
      if (dives) Bot().Input->Dive.Press(0.02f);
      co_await NextFrame();
    }
  }
}

Routine AI_Actions::DiveAndWalkArround() {
  constexpr double kCrawlsAgainst = 1;  // s
  Begin(AI_ActionState::DiveAndWalkArround);
  // The length is drawn once, before the first round.
  for (double end = Clock::Now() + Random::Float(3, 5); Clock::Now() < end; co_await NextFrame()) {
    if (m_Manager->Movement->StuckTimeElapsed() > kCrawlsAgainst) co_return;  // on its belly it can't jump over it
    Bot().Input->Dive.Press(0.02f);
    // Keeps pressing dive on the way, but picks a new spot only when it has no destination.
    if (m_Manager->Movement->HasDestination) continue;
    if (List<WalkPoint> spots = NearestSafeSpots(Breast(), 2); !spots.IsEmpty())
      m_Manager->Movement->SetDestination(Tools::RandomElement(spots).position);
  }
}

Routine AI_Actions::PickUpRandomItemAndRelocateOrThrow() {
  constexpr float kReach = 20;
  Begin(AI_ActionState::PickUpRandomItemAndRelocateOrThrow);
  auto distance = [&](const Ref<InteractableObject>& item) {
    return LengthSquared(item->GetTransform()->Position() - Breast());
  };
  auto props = List<Ref<InteractableObject>>::Empty();
  for (InteractableObject& item : InteractableObject::SpawnedObjectsOnly->ItemsList)
    if (item.GetObject()->IsActiveInHierarchy() && item.category == Category::Prop && !item.Has(Property::CantGrab))
      props.Add(&item);
  Ref<InteractableObject> item = Tools::RandomElement(Nearest(props, 7, distance));
  List<WalkPoint> spots = NearestSafeSpots(Breast(), 10);
  // Reach is checked after the draw among the seven nearest, so the action ends here if the drawn
  // item is too far. Both sides are squared: 20 becomes 400.
  if (!item || spots.IsEmpty() || distance(item) > kReach * kReach) co_return;

  bool willThrow = Random::Unit() < 0.7;
  AI_Relocate& relocate = *m_Manager->Relocate;
  relocate.Relocate(item.Get(), Tools::RandomElement(spots).position);
  // The 15 s count from StartAction. It also ends when the relocation has no target any more.
  while (Clock::Now() - CurrentTimestamp < 15 && relocate.Target) {
    // Throwing waits until the item is really being carried; the check comes every half second.
    if (willThrow && relocate.State == AI_Relocate::RelocateState::Relocating) {
      co_await Seconds(Tools::Round(Random::Float(0.1f, 0.5f), 1));
      Bot().Input->Hit.Press(0.05f);
      co_return;
    }
    co_await Seconds(0.5);
  }
}

Routine AI_Actions::StopAndWait(float duration) {
  Begin(AI_ActionState::StopAndWait);
  co_await Seconds(0.14);  // until it stands
  AI_Movement& movement = *m_Manager->Movement;
  // Taken only after the wait, so that the last steps of its run don't count as straying.
  Vector3 place = movement.Position;
  // Compared with a squared length, and a little more than the arrival radius, so that a bot that
  // has just come back isn't sent again. A radius of 0.5 gives 0.35, or about 0.59 away.
  float strayed = movement.ArriveRadius * movement.ArriveRadius + 0.1f;
  for (double end = Clock::Now() + duration; Clock::Now() < end; co_await NextFrame()) {
    // Before the check below, so that being moved by a platform never counts as straying.
    if (IsCarried(Bot())) place = movement.Position;
    if (!movement.HasDestination && LengthSquared(movement.Position - place) > strayed) movement.SetDestination(place);
  }
}

Routine AI_Actions::GoToSafeSpotAndWait(float duration) {
  State = AI_ActionState::GoToSafeSpotAndWait;
  AI_Movement& movement = *m_Manager->Movement;
  const WalkPoint* spot = WalkPoint::FindNearest(WalkPoint::Filtered(WalkTargetType::SafeSpot), movement.Position);
  // Without a safe spot the action ends at once.
  if (spot) co_await StayAt(spot->position, duration, 1);
}

Routine AI_Actions::GoToDestinationAndWait(Vector3 destination, float duration, bool resetDestinationWhenStrayed) {
  State = AI_ActionState::GoToDestinationAndWait;
  // No distance is greater than INFINITY, so without the reset it goes there once and isn't called
  // back.
  co_await StayAt(destination, duration, resetDestinationWhenStrayed ? 0.3f : INFINITY);
}

// Goes there, and back whenever it is farther away than `leash`.
Routine AI_Actions::StayAt(Vector3 place, float duration, float leash) {
  AI_Movement& movement = *m_Manager->Movement;
  movement.SetDestination(place);
  // The time includes the way there: of 5 s, a walk of 3 leaves 2 for waiting.
  for (double end = Clock::Now() + duration; Clock::Now() < end; co_await NextFrame())
    if (!movement.HasDestination && Length(movement.Position - place) > leash) movement.SetDestination(place);
}

Routine AI_Actions::GoToDestinationWhileDiving(Vector3 destination, float timeLimit) {
  State = AI_ActionState::GoToDestinationWhileDiving;
  AI_Movement& movement = *m_Manager->Movement;
  movement.SetDestination(destination);
  // Ends on arrival or at the time limit, whichever is first.
  for (double end = Clock::Now() + timeLimit; movement.HasDestination && Clock::Now() < end; co_await NextFrame())
    Bot().Input->Dive.Press(0.02f);
}

Routine AI_Actions::ReviveTeammate(Ref<Hero> teammate) {
  State = AI_ActionState::ReviveTeammate;
  // Followed, not walked to, as the teammate may be moved; StopAction drops the target again.
  m_Manager->Movement->SetFollowTarget(teammate->Body->Breast.trans.Get());
  double end = Clock::Now() + 15;
  // Ends once the teammate is gone or no longer unconscious, whoever brought that about, or after
  // 15 s.
  while (teammate && teammate->Character()->HealthState() == HealthState::Unconscious && Clock::Now() < end)
    co_await Seconds(0.25);
}

}  // namespace game
