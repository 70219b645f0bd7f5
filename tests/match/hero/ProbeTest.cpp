/*
 * Prints, for 40 frames or 0.8 s each, how breast, pelvis, speed and anchor sphere follow when a
 * walking hero is sent back, to the side and to a stop; it expects nothing, so the output has to
 * be read.
 */
#include <cstdio>
#include "HeroStage.h"
#include "support/TestWorld.h"
namespace game { namespace {
struct ProbeTest : TestWorld, HeroStage {};
TEST_F(ProbeTest, Turn) {
  Hero& hero = AddHero({0, 0.01f, 0});
  Run(1);
  Stick(hero, 0, 1); Run(2); Stick(hero, 0.07f, -1);
  auto line=[&](const char* n, Vector3 w){ for (int i=0;i<40;++i){Frame(); Vector3 p=hero.Body->Pelvis.trans->Forward(); std::printf("%s %.2f breast %.0f pelvis %.0f speed %.2f wx %.1f wz %.1f\n", n, i*0.02+0.02, Facing(hero,w), Angle(Vector3(p.x,0,p.z),w), Dot(Velocity(hero),w), hero.Body->AnchorSphere.rigid->AngularVelocity().x, hero.Body->AnchorSphere.rigid->AngularVelocity().z);} };
  line("back",{0,0,-1}); Run(1);
  Stick(hero, 1, 0); line("side",{1,0,0}); Run(1);
  Stick(hero,0,0); line("stop",{1,0,0});
}
}}
