/*
 * Checks how received states move a target: between two states, past the last one, to rest, and by
 * a jump. Add puts in a state together with the time 0.02 s before it, Synchronize plays the
 * buffer at a given time of the sender, and the result is read from the target's transform. The
 * flags of a state say which axes it tells of; the others are left alone.
 */
#include "match/net/sync/TransformSynchProcessor.h"

#include "../../../engine/base/PrintMaths.h"
#include "engine/world/Object.h"
#include "support/TestWorld.h"

namespace game {
namespace {

struct TransformSynchProcessorTest : TestWorld {
  Transform* target = NewObject("Target")->GetTransform();
  Shared<TransformSynchSettings> settings =
      Shared<TransformSynchSettings>::Make(target, TransformSpace::Global, TransformSpace::Global);
  TransformSynchProcessor processor{settings, 0};

  TransformSynchProcessorTest() { world.Frame(1 / 60.0); }  // for which its speed is given

  void Add(double time, Vector3 position, TransformFlags flags) {
    processor.AddState({.timeStamp = time, .position = position, .payloadFlags = flags}, time - 0.02);
  }
  // One Synchronize goes just the share lerpSpeed of the way, so ten at the same time bring the
  // target to where it should be.
  void Settle(double time) {
    for (int i = 0; i < 10; ++i) processor.Synchronize(time);
  }
};

TEST_F(TransformSynchProcessorTest, GoesBetweenStatesAndOnAfterThem) {
  Add(1, {0, 0, 0}, TransformFlags::Pos);
  Add(1.1, {1, 2, 0}, TransformFlags::Pos);
  processor.Synchronize(1.05);
  EXPECT_EQ(processor.targetState.position, Vector3(0.5f, 1, 0));
  EXPECT_EQ(target->Position(), Vector3(0.5f, 1, 0) * settings->lerpSpeed);
  EXPECT_EQ(processor.LastSynchState, SynchState::Interpolation);

  // 0.1 s past the last state, at (10, 20) units a second, gives (2, 4).
  Settle(1.2);
  EXPECT_EQ(processor.LastSynchState, SynchState::Extrapolation);
  EXPECT_EQ(target->Position(), Vector3(2, 4, 0));
  settings->extrapolateLimitTime = 0.3f;
  Settle(1.39);
  Vector3 last = target->Position();
  // The limit is reached at 1.1 + 0.3 = 1.4, so at 1.5 the target stays where 1.39 left it.
  Settle(1.5);
  EXPECT_EQ(target->Position(), last);
}

TEST_F(TransformSynchProcessorTest, DropsWhatIsOvertaken) {
  Add(10, {1, 0, 0}, TransformFlags::Pos);
  // Half a second back counts as overtaken, so the state at 10 stays in front.
  Add(9.5, {5, 0, 0}, TransformFlags::Pos);
  EXPECT_EQ(processor.Buffer.Front().timeStamp, 10);
  Add(6, {7, 0, 0}, TransformFlags::Pos);  // the sender's clock began anew
  EXPECT_EQ(processor.Buffer.Front().timeStamp, 6);
}

TEST_F(TransformSynchProcessorTest, StatesOfOneMomentAreNoSpeed) {
  Add(1, {0, 0, 0}, TransformFlags::Pos);
  Add(1, {1, 0, 0}, TransformFlags::Pos);
  Settle(1.1);
  EXPECT_TRUE(IsFinite(target->Position()));
  Settle(0.9);
  EXPECT_TRUE(IsFinite(target->Position()));
}

// The last movement and the news of the rest may come together.
TEST_F(TransformSynchProcessorTest, FinishesEachMovementThenRests) {
  target->SetPosition({0, 0, 3});
  Add(1, {1, 0, 0}, TransformFlags::PosX);
  Add(1.02, {1, 2, 0}, TransformFlags::PosY);
  Add(1.04, {1, 2, 0}, TransformFlags::Idle);
  processor.Synchronize(1.1);
  EXPECT_EQ(target->Position(), Vector3(1, 2, 3));  // nobody told of z

  target->SetPosition({8, 8, 8});  // others may move it now
  Settle(1.2);
  EXPECT_EQ(target->Position(), Vector3(8, 8, 8));
}

// After a long rest the first step isn't spread over the time of the rest.
TEST_F(TransformSynchProcessorTest, StartsToMoveWhenTheSenderDid) {
  Add(1, {1, 0, 0}, TransformFlags::PosX);
  Add(1.02, {1, 0, 0}, TransformFlags::Idle);
  Settle(2);
  Add(5, {2, 0, 0}, TransformFlags::PosX);
  // The movement begins at 5 - 0.02 = 4.98, the time given along with the state: 4.97 is still
  // rest, and 4.99 is halfway from 1 to 2.
  Settle(4.97);
  EXPECT_EQ(target->Position().x, 1);
  Settle(4.99);
  EXPECT_NEAR(target->Position().x, 1.5f, 1e-3f);
}

TEST_F(TransformSynchProcessorTest, JumpsAtOnceButNotBack) {
  constexpr TransformFlags kJump = TransformFlags::Teleport | TransformFlags::Pos;
  Add(1, {1, 0, 0}, TransformFlags::PosX);
  processor.Teleport({.timeStamp = 1.1, .position = {5, 6, 7}, .payloadFlags = kJump});
  EXPECT_EQ(target->Position(), Vector3(5, 6, 7));
  // States from before the jump must be moved too, or playing them would lead the target back.
  for (const TransformState& state : processor.Buffer) EXPECT_EQ(state.position, Vector3(5, 6, 7));

  // It was overtaken: what came later stays.
  Add(1.3, {9, 6, 7}, TransformFlags::PosX);
  // x was told at 1.3, after this jump of 1.2, and stays 9, while y and z are taken from the jump.
  processor.Teleport({.timeStamp = 1.2, .position = {0, 1, 2}, .payloadFlags = kJump});
  EXPECT_EQ(target->Position(), Vector3(9, 1, 2));
}

}  // namespace
}  // namespace game
