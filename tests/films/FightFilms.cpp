// The films of powers and abilities, played by touch on the roof. tools/films shoots them.
#include "Reel.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/rig/VirtualCamera.h"
#include "engine/world/Frame.h"
#include "match/presentation/hud/GameUI.h"
#include "support/match/PowerMatch.h"

namespace game {
namespace {

// Declared ahead because Script's play takes the fixture, while the fixture takes Script as its
// parameter.
struct FightFilms;

// One film. Its name is also the path below content/Videos, and play must call Roll, directly or
// through a helper, once the preparation is done.
struct Script {
  const char* name;
  const char* heroId;
  float distance;  // to the opponent
  void (*play)(FightFilms&);
  // Must not exceed 14, the upper bound of the clamp in Aim.
  float view = 8;  // the camera's least distance
};
// GoogleTest finds this by argument lookup and prints the name instead of the raw bytes.
void PrintTo(const Script& script, std::ostream* out) { *out << script.name; }

// Plays one Script and films it. Roll opens the reel and hooks OnFrameEnd, which from then on
// takes pictures and moves the camera while the script presses buttons.
struct FightFilms : PowerMatch, testing::WithParamInterface<Script> {
  void Hold(const char* button, double seconds) {
    Touch(button, true);
    Run(seconds);
    Touch(button, false);
  }
  void Walk(Vector2 way, double seconds) {
    Steer(way);
    Run(seconds);
    Steer({});
  }
  // Looks for Bob anew before each blow, since both fighters move, and drops the height to steer
  // on the ground. It goes for Bob even when partner is set. A blow takes at least 0.18 + 0.15 s,
  // so six take about 2 s.
  void Box(int blows) {
    for (; blows > 0; --blows) {
      Vector3 way = host->In([&] { return bob->BreastPosition() - ann->BreastPosition(); });
      Walk(Normalized(Vector2(way.x, way.z)), 0.18);
      Tap("Hit");
      Run(0.15);
    }
  }
  // Call it before Roll, or the respawn would be in the picture.
  void Learn(const char* ability) {
    host->In([&] { PlayerData::FindById("ann")->ragdollActions.Add(ability); });
    Respawn();
  }
  void Wound(const Ref<Hero>& hero) {
    host->In([&] { hero->Status->SetHealth(hero->Status->maxHealth / 4); });
  }

  // All before it is preparation.
  void Roll() {
    host->In([&] {
      GameUI::Inst()->Get<CanvasGroup>()->alpha = 0;
      // Aim places the camera from here on, and an enabled virtual camera could move it too.
      Scenes::Find<VirtualCamera>()->SetEnabled(false);
      Screen::SetWorldScale(1);
      m_Reel.emplace(GetParam().name, 270'000);
      // A share of 1 jumps straight to the target, so the film doesn't open with a pan from the
      // origin.
      Aim(1);
      Frame::OnEnd->Add([this] { OnFrameEnd(); });
    });
    Run(0.4);
  }
  // Destroying the reel finishes the video. Frames that end later are turned away by the check in
  // OnFrameEnd.
  void TearDown() override { m_Reel.reset(); }

  Ref<Hero> partner;  // in the picture beside Ann; else it is Bob

 private:
  void OnFrameEnd() {
    if (!m_Reel) return;
    // Only a frame that was drawn is taken, then the next one is left undrawn. Reel plays 25
    // pictures a second, so two steps of 0.02 s make one picture at natural speed.
    if (!Painter::Current->isBlind) m_Reel->Take();
    Painter::Current->isBlind = !Painter::Current->isBlind;  // a picture for two steps
    Aim(0.06f);
  }
  // Closes the given share of the gap to the wanted view. At 0.06 a frame, about 54% of a gap is
  // left after ten frames, which smooths sudden moves. If a hero is missing, the last centre and
  // distance stay.
  void Aim(float share) {
    Ref<Hero> other = partner ? partner : bob;
    if (ann && other) {
      Vector3 a = ann->BreastPosition(), b = other->BreastPosition();
      m_Centre = Lerp(m_Centre, (a + b) / 2 + Vector3(0, 0.25f, 0), share);
      // Heroes 2.5 apart want 1.9 * 2.5 + 2 = 6.75, raised to a view of 8; 4 apart gives 9.6;
      // beyond about 6.3 the limit of 14 holds.
      m_Distance = Lerp(m_Distance, std::clamp(1.9f * Distance(a, b) + 2, GetParam().view, 14.0f), share);
    }
    Camera& camera = *Camera::MainOrAny();
    camera.fieldOfView = 30;
    // The direction has a length of about 1, so m_Distance is the real distance; the camera looks
    // down at about 32 degrees.
    camera.GetTransform()->SetPosition(m_Centre + Vector3(0, 0.53f, -0.85f) * m_Distance);
    camera.GetTransform()->LookAt(m_Centre);
  }

  std::optional<Reel> m_Reel;
  Vector3 m_Centre;
  float m_Distance = 0;
};

constexpr Vector2 kAhead{1, 0}, kBack{-1, 0};

void TapAndWatch(FightFilms& f) { f.Roll(), f.Tap("Super"), f.Run(3.6); }
// Super stays pressed to the end of the film, through all the blows.
void HoldAndBox(FightFilms& f) { f.Roll(), f.Touch("Super", true), f.Run(0.7), f.Box(6), f.Run(0.3); }
void AimAndFire(FightFilms& f) {
  f.Roll();
  f.Touch("Super", true);
  for (int shot = 0; shot < 3; ++shot) f.Run(0.7), f.Tap("Hit"), f.Run(0.35);
}

const Script kScripts[] = {
    {"Superpowers/rage", "h_bulldog", 2.5f, HoldAndBox},
    {"Superpowers/resize_body", "h_panda", 2.5f, HoldAndBox, 9.5f},
    {"Superpowers/invisibility", "h_chameleon", 3, HoldAndBox},
    {"Superpowers/spring_punch", "h_kangaroo", 3, AimAndFire},
    {"Superpowers/banana_gun", "h_gorilla", 3.5f, AimAndFire},
    {"Superpowers/balloon_pull", "h_bunny", 3.5f, TapAndWatch, 10},
    {"Superpowers/electric_strike", "h_wolf", 2.5f,
     [](FightFilms& f) {
       // The second opponent must be added first, because TapAndWatch begins with Roll.
       f.AddHero("cat", 2, {3.4f, 0, 1.2f}, -90, "h_panda"), TapAndWatch(f);
     }},
    {"Superpowers/ice_ball", "h_penguin", 3, [](FightFilms& f) { f.Roll(), f.Tap("Super"), f.Run(1.5), f.Box(5); }},
    {"Superpowers/shrink_ray", "h_axolotl", 3, [](FightFilms& f) { f.Roll(), f.Tap("Super"), f.Run(2), f.Box(4); }},
    {"Superpowers/fire_breathing", "h_dragon", 2, [](FightFilms& f) { f.Roll(), f.Hold("Super", 2.2), f.Run(1.4); }},
    {"Superpowers/bomber", "h_bomber_bot", 4.2f, TapAndWatch},
    {"Superpowers/heal_tower", "h_shaman", 3, [](FightFilms& f) { f.Wound(f.ann), TapAndWatch(f); }},
    {"Superpowers/turret_gun", "h_racoon", 3.6f, TapAndWatch},
    {"Superpowers/mirror_clone", "h_ginger_cat", 3, HoldAndBox},
    {"Superpowers/shadow_clone", "h_jaguar", 3, TapAndWatch},
    {"Superpowers/jetpack", "h_grumpy_cat", 2.5f,
     [](FightFilms& f) {
       f.Roll(), f.Touch("Super", true), f.Run(0.2), f.Walk(kAhead, 0.45), f.Touch("Super", false), f.Run(0.5),
           f.Steer(kBack), f.Hold("Super", 0.6), f.Steer({}), f.Run(1.4);
     },
     13},
    {"Superpowers/ground_shell", "h_turtle", 2.6f,
     [](FightFilms& f) {
       f.Roll(), f.Tap("Super"), f.Run(0.5), f.Walk(kAhead, 0.6), f.Run(0.9), f.Walk(kBack, 0.5), f.Run(0.4),
           f.Tap("Super"), f.Run(0.7);
     }},
    {"Superpowers/ground_swim", "h_shark", 2.5f,
     [](FightFilms& f) {
       f.Roll(), f.Tap("Super"), f.Run(0.5), f.Walk(kBack, 0.3), f.Run(0.2), f.Walk(kAhead, 0.12), f.Tap("Jump"),
           f.Run(0.12), f.Hold("Hit", 0.9), f.Run(1.2);
     },
     9.5f},
    {"Superpowers/ufo", "h_alien", 2.5f,
     [](FightFilms& f) {
       f.Roll(), f.Tap("Super"), f.Run(0.3), f.Hold("Jump", 0.6), f.Walk(kAhead, 0.25), f.Touch("Lift", true),
           f.Run(0.9), f.Walk(kBack, 0.4), f.Run(0.5), f.Touch("Lift", false), f.Run(0.7);
     },
     12},

    {"Abilities/power_punch", "h_bulldog", 1.6f,
     [](FightFilms& f) {
       // Hit is held for 1.35 s, the last 0.25 of them walking, and the film goes on for 1.8 s
       // after its release.
       f.Learn("power_punch"), f.Roll(), f.Touch("Hit", true), f.Run(1.1), f.Walk(kAhead, 0.25), f.Touch("Hit", false),
           f.Run(1.8);
     }},
    {"Abilities/jump_kick", "h_kangaroo", 3.2f,
     [](FightFilms& f) {
       f.Learn("jump_kick"), f.Roll(), f.Steer(kAhead), f.Run(0.3), f.Hold("Jump", 0.25), f.Tap("Hit"), f.Run(0.3),
           f.Steer({}), f.Run(1.7);
     },
     11},
    {"Abilities/double_jump", "h_bunny", -2.2f,
     [](FightFilms& f) {
       // With Ann as her own partner the distance is 0, so the view of 10 decides and the camera
       // follows her alone. The first walk isn't filmed.
       f.Learn("double_jump"), f.partner = f.ann, f.Walk(kAhead, 0.9), f.Roll(), f.Steer(kBack), f.Run(0.3),
                               f.Hold("Jump", 0.25), f.Run(0.08), f.Tap("Jump"), f.Run(0.4), f.Steer({}), f.Run(1.3);
     },
     10},
    {"Abilities/revive_teammates", "h_panda", -6,
     [](FightFilms& f) {
       // The camera frames Ann and the teammate instead of Bob. The knock-out and 0.6 s after it
       // pass before filming starts.
       f.Learn("revive_teammates"), f.partner = &f.AddHero("cat", 1, {2.2f, 0, 0}, -90, "h_bunny"),
                                    f.KnockOut(f.partner), f.Run(0.6), f.Roll(), f.Walk(kAhead, 0.4), f.Run(3);
     }},
};

// GoogleTest skips names with this prefix unless it is told to run disabled tests too.
TEST_P(FightFilms, DISABLED_Shoot) {
  Begin(GetParam().heroId, Hosted, GetParam().distance);
  GetParam().play(*this);
}
// Test names can't hold a slash, so "Superpowers/rage" becomes "rage". The last parts must
// therefore differ between films.
INSTANTIATE_TEST_SUITE_P(Films, FightFilms, testing::ValuesIn(kScripts),
                         [](const auto& film) { return std::filesystem::path(film.param.name).filename().string(); });

}  // namespace
}  // namespace game
