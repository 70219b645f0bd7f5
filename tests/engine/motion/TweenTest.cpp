/*
 * Drives tweens frame by frame, 0.02 s each, and checks what they tell, in which order, and what
 * values they leave in their targets. The first part plays a table of small scripts on a Stage
 * whose tweens write a trace, one stretch of it for each frame; the later parts look at start
 * values, direction, lifetime, sequences, paths and easing. How much the first frame advances
 * depends on where a tween is started: from inside a frame it begins to move with the next one,
 * from outside the coming frame already counts.
 */
#include "engine/motion/Tween.h"

#include "engine/base/Format.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

class Lamp : public Component {
  DESCRIBED(Lamp, Component)

 public:
  float Glow() const { return glow; }
  void SetGlow(float value) { glow = value; }
  FIELD(glow, float) = 0;
  Color color = Color::White();
};
REGISTER(Lamp);

class TweenTest : public TestWorld {
 public:
  // Inside the next frame, as input, messages and hooks are.
  void Within(const std::function<void()>& act) {
    // OnInput is raised before the tweens advance in a frame; the listener is taken off again so
    // that `act` runs in this frame only.
    Listener once = engine::Frame::OnInput->Add(act);
    Frame();
    engine::Frame::OnInput->Remove(once);
  }

  Lamp* lamp = Add<Lamp>();
  Transform* place = lamp->GetTransform();
};

// ---- Who hears what, and when

// Tweens a, b and c of steady pace, each for a lamp of its own, from 0 to 1 in two frames. They write down what they
// tell: "a0.5" at an update, "a.loop", "a.done".
struct Stage {
  // The handlers hold `this` and the bare lamp pointer, so a Stage must stay where it was made.
  // The tweens are created in the order a, b, c, and that order, not the order of starting, is the
  // one they advance in.
  explicit Stage(TweenTest& test) {
    Tween* tweens[] = {&a, &b, &c};
    for (int i = 0; i < 3; ++i) {
      Lamp* lamp = test.Add<Lamp>();
      lamps[i] = lamp;
      std::string name(1, char('a' + i));
      *tweens[i] = Tweens::Value(lamp, &Lamp::Glow, &Lamp::SetGlow, 1, 0.04f)
                       .Ease(Ease::Linear)
                       .OnUpdate([=, this] { Note(name + NumberText(lamp->glow).Str()); })
                       .OnLoop([=, this] { Note(name + ".loop"); })
                       .OnDone([=, this] { Note(name + ".done"); });
    }
  }
  void Note(const std::string& what) { trace += (trace.empty() ? "" : " ") + what; }

  Ref<Lamp> lamps[3];
  Tween a, b, c;
  std::string trace;
};

// One script and the trace it must leave. The stretches between bars belong to frames, so an empty
// one means that nothing was told in that frame.
struct OrderCase {
  const char* name;
  std::function<void(Stage&)> start;            // within the first frame
  const char* frames;                           // what was told in each of the first five
  std::function<void(Stage&)> third = nullptr;  // within the third
};

// Loops that end in one frame share a single update, which gives the last value: three loops of
// 0.008 s stand at 2.5 loops after 0.02 s, so "a0.5" is followed by two loops, and the next frame
// is cut off at 0.024 s.
const OrderCase kOrder[] = {
    {"nothing advances in its first frame", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|a1 a.loop a.done||"},
    {"one without length ends a frame later", [](Stage& s) { s.a.SetDuration(0).Restart(); }, "a0|a1 a.loop a.done|||"},
    {"each does all of its own before the next",
     [](Stage& s) {
       // b is started first, yet a is told first. When a's handlers run, b has not advanced in
       // this frame and still plays; when b's run, both have stopped.
       for (Tween tween : {s.b, s.a}) {
         tween.OnDone([&s] { s.Note(s.b.IsPlaying() ? "b plays" : s.a.IsPlaying() ? "a plays" : "all rest"); });
         tween.Restart();
       }
     },
     "a0 b0|a0.5 b0.5|a1 a.loop a.done b plays b1 b.loop b.done all rest||"},
    {"a delay comes first", [](Stage& s) { s.a.Delay(0.02f).Restart(); }, "|a0|a0.5|a1 a.loop a.done|"},
    {"each direction of a yoyo is a loop", [](Stage& s) { s.a.Loops(2, LoopType::Yoyo).Restart(); },
     "a0|a0.5|a1 a.loop|a0.5|a0 a.loop a.done"},
    {"all loops of a frame are told", [](Stage& s) { s.a.SetDuration(0.008f).Loops(3).Restart(); },
     "a0|a0.5 a.loop a.loop|a1 a.loop a.done||"},
    {"an endless one only stops", [](Stage& s) { s.a.Loops(-1).Restart(); }, "a0|a0.5|a rests||",
     [](Stage& s) {
       // There is no end to go to, so it stops without telling that it is done; Rewind still
       // brings it back to 0.
       s.a.Complete();
       s.Note(s.a.IsPlaying() ? "a plays" : "a rests");
       s.a.Rewind();
       EXPECT_EQ(s.lamps[0]->glow, 0);
     }},
    {"completing tells once, at once", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|a.done now||",
     [](Stage& s) {
       // Done is told inside the first call, without an update or a loop before it; the second
       // call finds the tween over and tells nothing.
       s.a.Complete();
       s.a.Complete();
       s.Note("now");
       EXPECT_EQ(s.lamps[0]->glow, 1);
     }},
    {"going back tells nothing", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|||", [](Stage& s) { s.a.PlayBackwards(); }},
    {"a pause keeps the place", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|||", [](Stage& s) { s.a.Pause(); }},
    {"killed by its own update",
     [](Stage& s) {
       s.a.OnUpdate([&s] { s.a.Kill(); });
       s.a.Restart();
     },
     "a0||||"},
    {"killed by its loop, it is not done",
     [](Stage& s) {
       s.a.OnLoop([&s] { s.a.Kill(); });
       s.a.Restart();
     },
     "a0|a0.5|a1 a.loop||"},
    {"destroys the next one's target",
     [](Stage& s) {
       s.a.OnDone([&s] { DestroyNow(s.lamps[1]); });
       s.a.Restart();
       s.b.Restart();
     },
     "a0 b0|a0.5 b0.5|a1 a.loop a.done||"},
    {"destroys its own target",
     [](Stage& s) {
       s.a.OnUpdate([&s] {
         if (s.lamps[0]->glow == 1) DestroyNow(s.lamps[0]);
       });
       s.a.Restart();
     },
     "a0|a0.5|a1||"},
    {"starts itself anew",
     [](Stage& s) {
       // The restart happens while a is being advanced, so this frame tells no a0, and the next
       // one already moves it to 0.5.
       s.a.OnDone([&s] { s.a.Restart(); });
       s.a.Restart();
     },
     "a0|a0.5|a1 a.loop a.done|a0.5|a1 a.loop a.done"},
    {"starts older and younger ones",
     [](Stage& s) {
       s.b.OnDone([&s] {
         // a has had its turn in this frame, so its start goes untold; c comes after b and still
         // tells c0. Both stand at 0.5 in the next frame.
         s.a.Restart();
         s.c.Restart();
       });
       s.b.Restart();
     },
     "b0|b0.5|b1 b.loop b.done c0|a0.5 c0.5|a1 a.loop a.done c1 c.loop c.done"},
    {"left-over time goes on into the next child and loop",
     [](Stage& s) {
       s.a.SetDuration(0.01f);
       // One loop lasts 0.05 s. At 0.02 s, a has used 0.01 and b got the rest, a quarter of its
       // 0.04. At 0.06 s, b ends, the second loop begins and a ends in it, which leaves b at
       // exactly 0; the sequence tells its own loop after its children.
       Tweens::Sequence(s.lamps[2].Get()).Append(s.a).Append(s.b).Loops(2).OnLoop([&s] { s.Note("loop"); }).Restart();
     },
     "|a1 a.loop a.done b0.25|b0.75|b1 b.loop b.done a1 a.loop a.done b0 loop|b0.5"},
    {"a child's end may stop its sequence",
     [](Stage& s) {
       s.c = Tweens::Sequence(s.lamps[2].Get()).Append(s.a).Append(s.b).OnDone([&s] { s.Note("done"); });
       // Reads s.c when it runs, so it kills the sequence assigned above; b does not get its turn.
       s.a.OnDone([&s] { s.c.Kill(); });
       s.c.Restart();
     },
     "|a0.5|a1 a.loop a.done||"},
    {"only an empty sequence ends within the call",
     [](Stage& s) {
       Tweens::Sequence(s.lamps[0].Get()).OnDone([&s] { s.Note("empty"); }).Restart();
       // An interval, even of no length, gives the sequence content, so it ends a frame later like
       // a tween without length.
       Tweens::Sequence(s.lamps[0].Get()).Interval(0).OnDone([&s] { s.Note("pause"); }).Restart();
       s.Note("called");
     },
     "empty called|pause|||"},
};

TEST_F(TweenTest, TellsInOrder) {
  for (const OrderCase& entry : kOrder) {
    SCOPED_TRACE(entry.name);
    Stage stage(*this);
    std::string all;
    for (int frame = 1; frame <= 5; ++frame) {
      Within([&] {
        if (frame == 1) entry.start(stage);
        if (frame == 3 && entry.third) entry.third(stage);
      });
      all += (frame > 1 ? "|" : "") + std::exchange(stage.trace, "");
    }
    EXPECT_EQ(all, entry.frames);
    // Ends what still plays: the handlers refer to `stage`, which goes away with this pass of the
    // loop.
    for (const Ref<Lamp>& lamp : stage.lamps) DestroyNow(Ref<Component>(lamp));
  }
}

// An element of the interface that is shown for the first time: it builds its animations as it is switched on, listens
// from its first frame on, and is visible once none of them plays any more.
class Panel : public Component {
  DESCRIBED(Panel, Component)

 public:
  void OnCreate() override {
    // The first has no length and must still not end before OnFirstFrame has added the handlers,
    // or it would not be counted.
    for (float duration : {0.0f, 0.1f, 0.3f})
      shows.push_back(Tweens::Scale(GetTransform(), Vector3(1), duration).From(Vector3(0)));
    for (const Tween& show : shows) show.Restart();
  }
  void OnFirstFrame() override {
    for (const Tween& show : shows) show.OnDone(this, &Panel::OnAnyShown);
  }
  void OnAnyShown() {
    ++told;
    // A tween no longer counts as playing when its handler runs, so the last one to end finds all
    // of them at rest.
    for (const Tween& show : shows)
      if (show.IsPlaying()) return;
    ++visible;
  }

  std::vector<Tween> shows;
  int told = 0, visible = 0;
};
REGISTER(Panel);

TEST_F(TweenTest, FirstShowEndsVisibleOnce) {
  for (bool within : {false, true}) {
    Object* object = NewObject("Panel");
    object->SetActive(false);
    Panel* panel = object->AddComponent<Panel>();
    if (within)
      Within([&] { object->SetActive(true); });
    else
      object->SetActive(true);
    // Fourteen frames reach 0.28 s, past the ends at 0 and 0.1; the fifteenth reaches 0.3.
    // Starting inside or outside a frame must come to the same count.
    Run(0.28);
    EXPECT_EQ(panel->told, 2);
    EXPECT_EQ(panel->visible, 0);
    Run(0.02);
    EXPECT_EQ(panel->told, 3);
    EXPECT_EQ(panel->visible, 1);
    EXPECT_EQ(panel->GetTransform()->LocalScale(), Vector3(1));
    Run(1);
    EXPECT_EQ(panel->visible, 1);
  }
}

// ---- What they show

TEST_F(TweenTest, StartsFromWhatItFindsAndKeepsThat) {
  Tween move = Tweens::Move(place, Vector3(4, 0, 0), 0.04f).Ease(Ease::Linear).Delay(0.04f);
  move.Rewind();
  Run(0.1);
  EXPECT_EQ(place->Position(), Vector3());
  move.Restart();
  EXPECT_TRUE(move.IsPlaying());
  // Moved during the delay: the start value is read when the delay is over, so half of the way
  // from 2 to 4 is 3.
  place->SetPosition({2, 0, 0});
  Run(0.06);
  EXPECT_EQ(place->Position(), Vector3(3, 0, 0));
  place->SetPosition({9, 0, 0});
  move.Restart();
  EXPECT_EQ(place->Position(), Vector3(2, 0, 0)) << "at once, before the delay";

  move.SetFrom(Vector3(0)).SetTo(Vector3(8, 0, 0)).SetDuration(0.08f).SetDelay(0);
  Run(0.06);
  EXPECT_EQ(place->Position(), Vector3(3, 0, 0)) << "the old plan holds until the next start";
  EXPECT_FLOAT_EQ(move.Duration(), 0.04f);
  move.Restart();
  Run(0.02);
  EXPECT_EQ(place->Position(), Vector3(2, 0, 0));
  EXPECT_FLOAT_EQ(move.Elapsed(), 0.02f);
  EXPECT_FLOAT_EQ(move.Duration(), 0.08f);
}

TEST_F(TweenTest, PlaysBothWays) {
  Tween glow = Tweens::Value(lamp, &Lamp::Glow, &Lamp::SetGlow, 1, 0.1f).Ease(Ease::Linear).Loops(2);
  glow.PlayBackwards();
  EXPECT_FALSE(glow.IsPlaying()) << "it stands at its start";
  glow.PlayForward();
  Run(0.14);
  // 0.14 s is 0.04 into the second loop of 0.1 s. Going back by 0.06 leads to 0.08, and on by 0.04
  // to 0.12.
  EXPECT_FLOAT_EQ(lamp->glow, 0.4f);
  glow.PlayBackwards();
  Run(0.06);
  EXPECT_FLOAT_EQ(lamp->glow, 0.8f) << "in the first loop again";
  glow.PlayForward();
  Run(0.04);
  EXPECT_FLOAT_EQ(lamp->glow, 0.2f);
  glow.TogglePause();
  Run(1);
  EXPECT_FLOAT_EQ(glow.Elapsed(), 0.12f);
  glow.TogglePause();
  Run(0.08);
  EXPECT_TRUE(glow.IsDone());
  lamp->glow = 5;
  glow.Play();
  Run(0.1);
  EXPECT_EQ(lamp->glow, 5) << "it is over until its next start";
  glow.PlayBackwards();
  Run(0.2);
  EXPECT_EQ(lamp->glow, 0);
  EXPECT_FALSE(glow.IsPlaying());
  glow.Play();
  EXPECT_TRUE(glow.IsPlaying());
}

TEST_F(TweenTest, EndsWithItsOwnerOrAtAWord) {
  Tween none;
  none.From(1).OnDone([] {}).Restart();
  EXPECT_FALSE(none);
  EXPECT_EQ(none.Duration(), 0);
  EXPECT_FALSE(Tweens::Move(nullptr, Vector3(), 1));

  Tween once = Tweens::Scale(place, Vector3(2), 0.02f).PlayOnce();
  Tween kept = Tweens::Scale(place, Vector3(3), 0.02f);
  kept.Restart();
  // A copy names the same tween, so killing through it empties `kept` too.
  Tween copy = kept;
  Run(0.02);
  EXPECT_FALSE(once);
  EXPECT_TRUE(copy.IsDone());
  copy.Kill();
  EXPECT_FALSE(kept);

  Object* child = NewObject("Child", lamp);
  Tween below = Tweens::Move(child->GetTransform(), Vector3(), 1);
  Tween beside = Tweens::Move(Add<Lamp>()->GetTransform(), Vector3(), 1);
  // Reaches the tweens of children too; `beside` lies outside that branch and stays.
  Tweens::KillUnder(place);
  EXPECT_FALSE(below);
  EXPECT_TRUE(beside);

  below = Tweens::Move(child->GetTransform(), Vector3(), 1);
  below.Restart();
  DestroyNow(child);
  EXPECT_FALSE(below.IsPlaying());
  Run(0.02);
}

TEST_F(TweenTest, AFaultySetterDisturbsNobody) {
  ExpectLine("no light");
  int done = 0;
  Tweens::Value(
      lamp, &Lamp::Glow, [](float) { throw InvalidOperation("There is no light."); }, 1, 0.02f)
      .OnDone([&] { ++done; })
      .PlayOnce();
  // Made after the faulty one, so it advances after it in the frame and shows that the exception
  // goes no further.
  Tweens::Value(lamp, &Lamp::color, &Lamp::color, Color::Red(), 0.02f).PlayOnce();
  Run(0.04);
  EXPECT_EQ(done, 1);
  EXPECT_EQ(lamp->color, Color::Red());
}

TEST_F(TweenTest, SequencesRewindInReverse) {
  auto Glow = [&](float from, float to) {
    return Tweens::Value(lamp, &Lamp::Glow, &Lamp::SetGlow, to, 0.04f).From(from).Ease(Ease::Linear);
  };
  Lamp* gone = Add<Lamp>();
  // One pass takes 0.04 + 0.04 + 0.04 + (0.02 + 0.04) = 0.18 s, which is nine frames, and 0.54 s
  // for three passes. The child whose lamp is gone keeps its time.
  Tween blink = Tweens::Sequence(lamp)
                    .Append(Glow(1, 2))
                    .Append(Tweens::Value(gone, &Lamp::Glow, &Lamp::SetGlow, 1, 0.04f))
                    .Interval(0.04f)
                    .Append(Glow(5, 6).Delay(0.02f))
                    .Loops(3, LoopType::Yoyo);
  DestroyNow(gone);
  EXPECT_EQ(lamp->glow, 0);
  EXPECT_FLOAT_EQ(blink.Duration(), 0.54f);
  blink.Restart();
  // Two children write the same glow, 1 and 5 at their starts; rewinding from last to first leaves
  // the 1.
  EXPECT_EQ(lamp->glow, 1);
  std::string seen;
  for (int frame = 0; frame < 27; ++frame) {
    Frame();
    seen += NumberText(lamp->glow).Str() + (frame % 9 == 8 ? "|" : " ");
  }
  EXPECT_EQ(seen, "1.5 2 2 2 2 2 5 5.5 6|5.5 5 5 5 5 5 2 1.5 1|1.5 2 2 2 2 2 5 5.5 6|");
  blink.Rewind();
  EXPECT_EQ(lamp->glow, 1);
  blink.Complete();
  EXPECT_EQ(lamp->glow, 6);
  blink.PlayBackwards();
  // 0.54 - 0.2 = 0.34 s lies 0.16 into the second pass. That pass runs backwards, so it shows the
  // value at 0.18 - 0.16 = 0.02 s, halfway from 1 to 2.
  Run(0.2);
  EXPECT_FLOAT_EQ(lamp->glow, 1.5f) << "back in the second loop, which had run to its start";
}

struct WayCase {
  const char* name;
  std::function<Tween(Transform*)> make;  // over 1 s
  float time;
  Vector3 expected;  // position, or where its forward axis points when it turns
};

const WayCase kWays[] = {
    {"overshoots",
     [](Transform* t) {
       return Tweens::Move(t, {1, 0, 0}, 1).Ease(Ease::OutBack);
     },
     0.5f,
     {1.0876975f, 0, 0}},
    {"has a curve of its own",
     [](Transform* t) {
       return Tweens::Move(t, {1, 0, 0}, 1).Ease(Curve::Constant(0.25f));
     },
     0.7f,
     {0.25f, 0, 0}},
    {"unset is OutQuad",
     [](Transform* t) {
       return Tweens::Move(t, {1, 0, 0}, 1);
     },
     0.5f,
     {0.75f, 0, 0}},
    {"goes on from where it was",
     [](Transform* t) {
       return Tweens::Move(t, {1, 0, 0}, 0.2f).Ease(Ease::Linear).Loops(5, LoopType::Incremental);
     },
     0.5f,
     {2.5f, 0, 0}},
    {"turns the short way",
     [](Transform* t) {
       return Tweens::Rotate(t, {0, 270, 0}, 1).Ease(Ease::Linear);
     },
     0.5f,
     {-0.70710678f, 0, 0.70710678f}},
    {"turns in full",
     [](Transform* t) {
       return Tweens::Rotate(t, {0, 720 + 90, 0}, 1, RotateMode::Full).Ease(Ease::Linear);
     },
     0.5f,
     {0.70710678f, 0, 0.70710678f}},
    {"adds about the world's axes",
     [](Transform* t) {
       // Yaw 90 faces along x, and a turn about the world's x axis leaves that direction as it is;
       // about the object's own x axis, as in the next case, it tips down.
       return Tweens::Rotate(t, {90, 0, 0}, 1, RotateMode::AddInWorld).From(Vector3(0, 90, 0));
     },
     1,
     {1, 0, 0}},
    {"adds about its own axes",
     [](Transform* t) {
       return Tweens::Rotate(t, {90, 0, 0}, 1, RotateMode::AddLocally).From(Vector3(0, 90, 0));
     },
     1,
     {0, -1, 0}},
    {"takes corners at even speed",
     [](Transform* t) {
       // The way is 3 + 1 long, so half of the time is 2 along the first leg, not its corner.
       return Tweens::Path(t, {{3, 0, 0}, {3, 1, 0}}, 1, PathType::Linear).Ease(Ease::Linear);
     },
     0.5f,
     {2, 0, 0}},
    {"passes through its points",
     [](Transform* t) {
       return Tweens::Path(t, {{1, 1, 0}, {2, 0, 0}}, 1).Ease(Ease::Linear);
     },
     0.5f,
     {1, 1, 0}},
    {"bends towards control points",
     [](Transform* t) {
       // Two control points, then the end: x = (3 * 1 + 1) / 8 = 0.5 and y = (3 * 1 + 3 * 1) / 8 =
       // 0.75.
       return Tweens::Path(t, {{0, 1, 0}, {1, 1, 0}, {1, 0, 0}}, 1, PathType::CubicBezier).Ease(Ease::Linear);
     },
     0.5f,
     {0.5f, 0.75f, 0}},
    {"punches",
     [](Transform* t) {
       return Tweens::Punch(t, PosePart::Position, {1, 0, 0}, 1, 5).Ease(Ease::Linear);
     },
     0.2f,
     {1, 0, 0}},
    {"swings back",
     [](Transform* t) {
       return Tweens::Punch(t, PosePart::Position, {1, 0, 0}, 1, 5, 0.5f).Ease(Ease::Linear);
     },
     0.4f,
     {-0.375f, 0, 0}},
    {"comes to rest",
     [](Transform* t) {
       return Tweens::Punch(t, PosePart::Rotation, {0, 40, 0}, 1);
     },
     1,
     {0, 0, 1}},
};

TEST_F(TweenTest, GoesItsWay) {
  for (const WayCase& way : kWays) {
    SCOPED_TRACE(way.name);
    Transform* target = NewObject()->GetTransform();
    way.make(target).Restart();
    Run(way.time);
    // A case that ends at the origin is judged by its direction, so a moving case must end
    // elsewhere.
    Vector3 seen = target->Position() == Vector3() ? target->Forward() : target->Position();
    EXPECT_LT(Distance(seen, way.expected), 1e-3f) << seen.x << ' ' << seen.y << ' ' << seen.z;
  }
}

TEST_F(TweenTest, SwingsAroundWhatItFinds) {
  place->SetPosition({5, 0, 0});
  Tween shake = Tweens::Shake(place, PosePart::Position, {0.5f, 0, 0}, 0.4f, 25, 90, false);
  shake.Restart();
  for (int i = 1; i < 20; ++i) {
    Frame();
    // Ten legs in 0.4 s last two frames each, so even frames stand at full strength, without
    // fading.
    if (i % 2 == 0 && i < 20) EXPECT_NEAR(std::abs(place->Position().x - 5), 0.5f, 1e-3f) << "at the end of a leg";
    EXPECT_EQ(place->Position().y, 0);
  }
  // Started again while displaced: taking the place as found would shift the base with such a
  // restart.
  shake.Restart();
  EXPECT_EQ(place->Position(), Vector3(5, 0, 0)) << "its old base first";
  Run(0.4);
  EXPECT_EQ(place->Position(), Vector3(5, 0, 0));
  place->SetPosition({7, 0, 0});
  shake.Rewind();
  shake.Restart();
  Run(0.4);
  EXPECT_EQ(place->Position(), Vector3(7, 0, 0)) << "a new base from rest";
}

TEST_F(TweenTest, FollowsGameTimeWhileInactive) {
  Tween move = Tweens::Move(place, {1, 0, 0}, 0.1f);
  lamp->GetObject()->SetActive(false);
  Clock::SetScale(0.5f);
  move.Restart();
  Run(0.18);
  EXPECT_TRUE(move.IsPlaying());
  Run(0.02);
  EXPECT_TRUE(move.IsDone());
  EXPECT_EQ(place->Position(), Vector3(1, 0, 0));
}

TEST(EaseTest, FollowsItsFormulas) {
  struct Case {
    Ease ease;
    float t, expected;
  };
  for (Case c : {Case{Ease::InQuart, 0.5f, 0.25f},
                 {Ease::InOutQuart, 0.25f, 0.125f},
                 {Ease::OutQuint, 0.5f, 0.96875f},
                 {Ease::InOutCubic, 0.75f, 0.9375f},
                 {Ease::InSine, 1, 1},
                 {Ease::InExpo, 0, 0},
                 {Ease::OutExpo, 1, 1},
                 {Ease::InOutExpo, 0.25f, 0.015625f},
                 {Ease::InOutCirc, 0.75f, 0.9330127f},
                 {Ease::OutBounce, 1, 1},
                 {Ease::OutBounce, 0.5f, 0.765625f},
                 {Ease::InBounce, 0, 0},
                 {Ease::InOutBounce, 0.75f, 0.8828125f},
                 {Ease::InBack, 0.5f, -0.0876975f},
                 {Ease::OutBack, 0.5f, 1.0876975f},
                 {Ease::InOutBack, 0.25f, -0.0996819f},
                 {Ease::InElastic, 1, 1},
                 {Ease::OutElastic, 0.1f, 1},
                 {Ease::InOutElastic, 0, -0.000488f},
                 {Ease::InOutElastic, 1, 1.000488f}})
    EXPECT_NEAR(Evaluate(c.ease, c.t), c.expected, 1e-6f) << EnumText(c.ease) << " at " << c.t;
  for (int i = int(Ease::Linear); i <= int(Ease::InOutElastic); ++i) {
    // The elastic in-out curve misses its ends by 0.000488, hence the wider tolerance here.
    EXPECT_NEAR(Evaluate(Ease(i), 0), 0, 1e-3f) << EnumText(Ease(i));
    EXPECT_NEAR(Evaluate(Ease(i), 1), 1, 1e-3f) << EnumText(Ease(i));
    EXPECT_NEAR(Evaluate(Ease(i), 0.5f - 1e-5f), Evaluate(Ease(i), 0.5f + 1e-5f), 1e-2f) << EnumText(Ease(i));
  }
  EXPECT_FALSE(FunctionOf(Ease::Unset));
  EXPECT_EQ(Evaluate(Ease(30), 0.5f), 0);
}

}  // namespace
}  // namespace engine
