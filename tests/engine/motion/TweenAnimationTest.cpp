/*
 * Builds animations from JSON members on objects that are still switched off, then shows them and
 * checks when a tween comes to be, who may hook onto it and what is left once it ends. Bulb and
 * the kind registered for it show how a component's own value becomes something to animate.
 */
#include "engine/motion/TweenAnimation.h"

#include "engine/base/Json.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

class Bulb : public Component {
  DESCRIBED(Bulb, Component)

 public:
  FIELD(color, Color) = Color::White();
};
REGISTER(Bulb);

const TweenKind s_Color("color", "bulb", [](TweenAnimation& a) {
  return Tweens::Value(a.Get<Bulb>().Get(), &Bulb::color, &Bulb::color, a.to, a.duration);
});

class TweenAnimationTest : public TestWorld {
 public:
  TweenAnimation* Animate(const char* members) {
    Object* object = NewObject("Sign");
    object->SetActive(false);
    object->AddComponent<Bulb>();
    auto animation = object->AddComponent<TweenAnimation>();
    ReadMembers(*animation, ParseJson(members));
    return animation;
  }
  static void Show(TweenAnimation* animation) { animation->GetObject()->SetActive(true); }
};

TEST_F(TweenAnimationTest, PlaysByItselfUnlessToldNotTo) {
  const char* members = R"({ "kind": "scale", "from": 0, "to": [2, 2, 2], "duration": 0.1, "ease": "Linear",
                             "autoPlay": true, "autoKill": true })";
  auto playing = Animate(members), adopted = Animate(members);
  Show(playing);
  Show(adopted);
  EXPECT_TRUE(adopted->HasTween());
  EXPECT_EQ(playing->GetTransform()->LocalScale(), Vector3(1));
  // The tween exists by now, yet clearing both flags before the first frame still keeps it from
  // starting and from being removed at its end.
  adopted->autoPlay = adopted->autoKill = false;
  int done = 0;
  playing->GetTween().OnDone([&] { ++done; });
  Run(0.06);
  // Three frames of 0.02 s, the first without advance: 0.04 of 0.1 s on the way from 0 to 2 is
  // 0.8.
  EXPECT_EQ(playing->GetTransform()->LocalScale(), Vector3(0.8f));
  Run(0.06);
  EXPECT_FALSE(playing->HasTween());
  EXPECT_EQ(done, 1);

  EXPECT_EQ(adopted->GetTransform()->LocalScale(), Vector3(1));
  adopted->Restart();
  Run(0.1);
  EXPECT_TRUE(adopted->IsDone());
  EXPECT_TRUE(adopted->HasTween());
}

TEST_F(TweenAnimationTest, IsBuiltByWhoeverAsksFirst) {
  auto animation = Animate(R"({ "kind": "color", "targetKind": "bulb", "to": [1, 0, 0], "duration": 0 })");
  int done = 0, told = 0;
  animation->OnDone.Add([&] { ++told; });
  // Built while the object is still off; showing it must keep this tween, or the handler added
  // next would be lost.
  animation->Rebuild();
  animation->GetTween().OnDone([&] { ++done; });
  Show(animation);
  animation->Restart();
  Run(0.02);
  EXPECT_EQ(animation->Get<Bulb>()->color, Color::Red());
  EXPECT_EQ(done, 1);
  animation->Kill();
  animation->Restart();
  EXPECT_TRUE(animation->IsPlaying());
  Run(0.02);
  // `done` hangs on the killed tween, `told` on the component, so only `told` counts the rebuilt
  // one.
  EXPECT_EQ(done, 1) << "that tween is gone";
  EXPECT_EQ(told, 2);
}

TEST_F(TweenAnimationTest, SaysWhatItDoesNotKnow) {
  ExpectLine("there is no kind \"fade\" for \"wall\"");
  auto animation = Animate(R"({ "kind": "fade", "targetKind": "wall" })");
  Show(animation);
  EXPECT_FALSE(animation->HasTween());
}

}  // namespace
}  // namespace engine
