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

struct OrderCase {
  const char* name;
  std::function<void(Stage&)> start;            // within the first frame
  const char* frames;                           // what was told in each of the first five
  std::function<void(Stage&)> third = nullptr;  // within the third
};

const OrderCase kOrder[] = {
    {"nothing advances in its first frame", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|a1 a.loop a.done||"},
    {"one without length ends a frame later", [](Stage& s) { s.a.SetDuration(0).Restart(); },
     "a0|a1 a.loop a.done|||"},
    {"each does all of its own before the next",
     [](Stage& s) {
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
       s.a.Complete();
       s.Note(s.a.IsPlaying() ? "a plays" : "a rests");
       s.a.Rewind();
       EXPECT_EQ(s.lamps[0]->glow, 0);
     }},
    {"completing tells once, at once", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|a.done now||",
     [](Stage& s) {
       s.a.Complete();
       s.a.Complete();
       s.Note("now");
       EXPECT_EQ(s.lamps[0]->glow, 1);
     }},
    {"going back tells nothing", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|||",
     [](Stage& s) { s.a.PlayBackwards(); }},
    {"a pause keeps the place", [](Stage& s) { s.a.Restart(); }, "a0|a0.5|||",
     [](Stage& s) { s.a.Pause(); }},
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
       s.a.OnDone([&s] { s.a.Restart(); });
       s.a.Restart();
     },
     "a0|a0.5|a1 a.loop a.done|a0.5|a1 a.loop a.done"},
    {"starts older and younger ones",
     [](Stage& s) {
       s.b.OnDone([&s] {
         s.a.Restart();
         s.c.Restart();
       });
       s.b.Restart();
     },
     "b0|b0.5|b1 b.loop b.done c0|a0.5 c0.5|a1 a.loop a.done c1 c.loop c.done"},
    {"left-over time goes on into the next child and loop",
     [](Stage& s) {
       s.a.SetDuration(0.01f);
       Tweens::Sequence(s.lamps[2].Get()).Append(s.a).Append(s.b).Loops(2).OnLoop([&s] { s.Note("loop"); }).Restart();
     },
     "|a1 a.loop a.done b0.25|b0.75|b1 b.loop b.done a1 a.loop a.done b0 loop|b0.5"},
    {"a child's end may stop its sequence",
     [](Stage& s) {
       s.c = Tweens::Sequence(s.lamps[2].Get()).Append(s.a).Append(s.b).OnDone([&s] { s.Note("done"); });
       s.a.OnDone([&s] { s.c.Kill(); });
       s.c.Restart();
     },
     "|a0.5|a1 a.loop a.done||"},
    {"only an empty sequence ends within the call",
     [](Stage& s) {
       Tweens::Sequence(s.lamps[0].Get()).OnDone([&s] { s.Note("empty"); }).Restart();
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
    for (const Ref<Lamp>& lamp : stage.lamps) DestroyNow(Ref<Component>(lamp));
  }
}

// An element of the interface that is shown for the first time: it builds its animations as it is switched on, listens
// from its first frame on, and is visible once none of them plays any more.
class Panel : public Component {
  DESCRIBED(Panel, Component)

 public:
  void OnCreate() override {
    for (float duration : {0.0f, 0.1f, 0.3f})
      shows.push_back(Tweens::Scale(GetTransform(), Vector3(1), duration).From(Vector3(0)));
    for (const Tween& show : shows) show.Restart();
  }
  void OnFirstFrame() override {
    for (const Tween& show : shows) show.OnDone(this, &Panel::OnAnyShown);
  }
  void OnAnyShown() {
    ++told;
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

}  // namespace
}  // namespace engine
