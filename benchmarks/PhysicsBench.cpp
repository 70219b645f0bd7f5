/*
 * Holds the engine's physics against Bullet alone. An Arena has puppets standing on a floor, and
 * BareWorld and BareParts rebuild their bodies, shapes and joints from it, so that the same Puppet
 * and Move can drive either side. After comparing steps and rays, the benchmark counts allocations
 * in a warmed-up arena and checks that two equal arenas still agree bit for bit after a long run.
 */
#include <btBulletDynamicsCommon.h>

#include "../tests/support/Puppet.h"
#include "Bench.h"
#include "engine/physics/Convert.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Shapes.h"
#include "engine/world/Frame.h"
#include "engine/world/Scenes.h"
#include "engine/world/World.h"

using namespace engine;
using namespace engine::puppet;

namespace {

constexpr float kStepTime = 0.02f;

// The least that simulates the same bodies: Bullet and the forces, nothing else.
class BareWorld {
 public:
  BareWorld() {
    btContactSolverInfo& solver = world.getSolverInfo();
    solver.m_numIterations = 20;
    solver.m_erp = 0.5f;
    solver.m_splitImpulsePenetrationThreshold = 0;
    // Bullet otherwise gathers small islands into larger batches; with 1 each is solved by itself.
    solver.m_minimumSolverBatchSize = 1;
    // Bounds are then updated for active bodies only, which spares the resting floor.
    world.setForceUpdateAllAabbs(false);
    dispatcher.setDispatcherFlags(dispatcher.getDispatcherFlags() &
                                  ~btCollisionDispatcher::CD_USE_RELATIVE_CONTACT_BREAKING_THRESHOLD);
  }
  // The world holds plain pointers, so everything leaves it before the members are destroyed, and
  // joints go before the bodies they refer to.
  ~BareWorld() {
    for (auto& joint : joints) world.removeConstraint(joint.get());
    for (auto& body : bodies) world.removeRigidBody(body.get());
  }

  btRigidBody& Add(float mass, Vector3 inertia, const Collider& collider) {
    shapes.push_back(MakeShape(collider.Measure(), true));
    bodies.push_back(std::make_unique<btRigidBody>(mass, nullptr, shapes.back().get(), ToBullet(inertia)));
    btRigidBody& body = *bodies.back();
    const Transform& at = *collider.GetTransform();
    // The body sits at the collider's centre, not at the object's origin: the floor, 1 thick with
    // its centre at -0.5, has its top at height 0.
    body.setWorldTransform(ToBullet(at.Position() + at.Rotation() * collider.Measure().center, at.Rotation()));
    body.setFriction(collider.material ? collider.material->friction : 1);
    // Clears Bullet's default flag for gyroscopic forces.
    body.setFlags(0);
    int layer = collider.GetObject()->Layer(), mask = 0;
    // Sets one bit for each layer that this one meets: layers 0 and 3 give 9. Bullet lets two
    // bodies touch only if each one's mask holds the other's group.
    for (int i = 0; i < 8; ++i) mask |= Layers::Meet(layer, i) << i;
    world.addRigidBody(&body, 1 << layer, mask);
    // Moving bodies never fall asleep, so a quiet puppet costs as much as a struck one.
    if (mass > 0) body.setActivationState(DISABLE_DEACTIVATION);
    return body;
  }

  // Both bodies must already be in their starting poses, since the joint's place in the world is
  // converted into the frame of each. The joint's axis becomes the x axis of the constraint.
  void Tie(btRigidBody& other, btRigidBody& own, const Joint& joint) {
    Joint::Form form = joint.Measure();
    const Transform& at = *joint.GetTransform();
    Vector3 z = Cross(form.axis, form.secondaryAxis);
    btTransform place = ToBullet(at.Position(), at.Rotation() * Look(z, Cross(z, form.axis)));
    auto& tie = *joints.emplace_back(std::make_unique<btGeneric6DofSpring2Constraint>(
        other, own, other.getWorldTransform().inverse() * place, own.getWorldTransform().inverse() * place));
    for (int i = 0; i < 3; ++i) {
      tie.setLimit(i, 0, 0);
      tie.setParam(BT_CONSTRAINT_STOP_ERP, 0.5f, i);
      auto [low, high] = form.angular[i];
      // A lower limit above the upper one leaves an axis free. The reversed form swaps and negates
      // the limits: -20 to 70 degrees becomes -70 to 20, in radians.
      low > high ? tie.setLimit(3 + i, 1, -1) : tie.setLimitReversed(3 + i, low * kDegToRad, high * kDegToRad);
    }
    world.addConstraint(&tie, true);
  }

  // Members are destroyed from the last to the first, so joints go before bodies, bodies before
  // their shapes, and the world before the parts it was built from.
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
  std::vector<std::unique_ptr<btCollisionShape>> shapes;
  std::vector<std::unique_ptr<btRigidBody>> bodies;
  std::vector<std::unique_ptr<btGeneric6DofSpring2Constraint>> joints;
};

struct BareParts {
  struct Part {
    btRigidBody* body;
    btVector3 velocity{0, 0, 0}, spin{0, 0, 0};
  };
  std::vector<Part> parts;

  // Copies the poses as they are now. All bodies are added before any joint, because a joint finds
  // its other body by the index in source.bodies, which parts shares.
  BareParts(BareWorld& world, const EngineParts& source) {
    for (const RigidBody* body : source.bodies)
      parts.push_back({&world.Add(body->mass, body->InertiaTensor(), *body->GetObject()->Get<Collider>())});
    for (size_t i = 0; i < parts.size(); ++i)
      if (Ref<Joint> joint = source.bodies[i]->GetObject()->Get<Joint>()) {
        auto other = std::find(source.bodies.begin(), source.bodies.end(), joint->connectedBody.Get());
        world.Tie(*parts[size_t(other - source.bodies.begin())].body, *parts[i].body, *joint);
      }
    for (auto [part, other] : kIgnored) parts[part].body->setIgnoreCollisionCheck(parts[other].body, true);
  }

  Vector3 Axis(int part, int axis) const {
    return FromBullet(parts[size_t(part)].body->getWorldTransform().getBasis().getColumn(axis));
  }
  Vector3 Up(int part) const { return Axis(part, 1); }
  Vector3 Forward(int part) const { return Axis(part, 2); }
  Vector3 Spin(int part) const { return FromBullet(parts[size_t(part)].body->getAngularVelocity()); }
  void Push(int part, Vector3 velocity) { parts[size_t(part)].velocity += ToBullet(velocity); }
  void Turn(int part, Vector3 torque) {
    parts[size_t(part)].spin += parts[size_t(part)].body->getInvInertiaTensorWorld() * ToBullet(torque * kStepTime);
  }
  // Takes effect at once, but leaves the spin that Turn has gathered for Apply.
  void StopSpin(int part) { parts[size_t(part)].body->setAngularVelocity({0, 0, 0}); }

  // Has to run once before each step: it adds what Push and Turn have gathered and then empties
  // it. Damping comes after the downward pull, so a still body gets -0.42 * 0.97, about -0.41. A
  // spin of 25 is damped to 24.5 and then cut to 20.
  void Apply() {
    for (Part& part : parts) {
      btVector3 velocity = part.body->getLinearVelocity() + part.velocity + btVector3(0, -21 * kStepTime, 0);
      btVector3 spin = part.body->getAngularVelocity() + part.spin;
      part.body->setLinearVelocity(velocity * (1 - 1.5f * kStepTime));
      spin *= 1 - kStepTime;
      if (spin.length() > 20) spin *= 20 / spin.length();
      part.body->setAngularVelocity(spin);
      part.velocity = part.spin = {0, 0, 0};
    }
  }
};

// They stand in a ring, and now and then one of them is struck.
Vector3 Place(int hero) { return Euler(0, 36.0f * float(hero), 0) * Vector3(0, 0.02f, 1.6f); }
// Strikes one hero every 25 steps, which is half a second, in turn: step 50 hits the third of ten,
// and step 75 the first of three.
template <class Heroes>
void Move(Heroes& heroes, int step) {
  for (auto& hero : heroes) hero.Stand();
  if (step % 25 == 0) heroes[size_t(step) / 25 % heroes.size()].parts.Push(Breast, {4, 2, 3});
}

struct Arena {
  explicit Arena(int count) : world(Settings()) {
    auto floor = NewObject("Floor")->AddComponent<BoxCollider>();
    floor->GetObject()->SetLayer(Layers::Index("Environment"));
    floor->size = {60, 1, 60};
    floor->center = {0, -0.5f, 0};
    for (int i = 0; i < count; ++i) heroes.emplace_back(EngineParts(Place(i)));
    // The listener keeps a pointer to this arena, which therefore must stay where it is.
    Frame::OnBeforeStep->Add([this] { Move(heroes, Clock::Steps()); });
  }
  static WorldSettings Settings() {
    WorldSettings settings;
    settings.driven = true;
    settings.seed = 1;
    settings.content = "tests/content";
    return settings;
  }
  World world;
  std::vector<Puppet<EngineParts>> heroes;
};

// Static, because Bullet takes plain function pointers, and those can't capture a local count.
long s_BulletAllocations = 0;

}  // namespace

BENCH(physics) {
  btAlignedAllocSetCustom(
      [](size_t size) {
        ++s_BulletAllocations;
        return std::malloc(size);
      },
      [](void* memory) { std::free(memory); });
  {
    Arena arena(10);
    BareWorld bare;
    bare.Add(0, {}, *Scenes::Find<BoxCollider>());
    std::vector<Puppet<BareParts>> bareHeroes;
    // Must come before the arena runs, while its puppets are still in their starting poses.
    for (const auto& hero : arena.heroes) bareHeroes.emplace_back(BareParts(bare, hero.parts));
    arena.world.Run(1);
    int step = 0;
    bench::Ratio(
        "a step of ten bodies, to bare Bullet", 1.3, [&] { arena.world.Frame(); },
        [&] {
          Move(bareHeroes, ++step);
          for (auto& hero : bareHeroes) hero.parts.Apply();
          // With no substeps allowed, Bullet makes a single step of just the given length.
          bare.world.stepSimulation(kStepTime, 0);
        });

    // Starts about 2 above the ring and moves up to 0.6 aside, so a ray of length 5 reaches below
    // the floor's top. Each side counts its own i and so casts the same sequence.
    auto from = [&](int i) { return Place(i % 10) + Vector3(0.1f * float(i % 7), 2, 0); };
    bench::Ratio(
        "a ray among them, to Bullet's own", 2,
        [&, i = 0]() mutable {
          Physics::Ray(from(++i), {0, -1, 0}, 5, {"Environment", "Hero"});
        },
        [&, i = 0]() mutable {
          btVector3 start = ToBullet(from(++i)), end = start - btVector3(0, 5, 0);
          btCollisionWorld::ClosestRayResultCallback nearest(start, end);
          bare.world.rayTest(start, end, nearest);
        });
  }
  {
    Arena arena(3);
    // A thousand steps with 40 strikes come first, so that buffers have grown before the count
    // begins.
    arena.world.Run(20);
    long before = bench::Allocations() + s_BulletAllocations;
    arena.world.Run(2);
    long made = bench::Allocations() + s_BulletAllocations - before;
    bench::Count("allocations in 100 steps", 0, double(made));
  }
  {
    Arena one(3), other(3);
    World::RunAll({&one.world, &other.world}, 200);
    int differences = 0;
    for (int i = 0; i < 3; ++i)
      for (int part = 0; part < kPartCount; ++part) {
        Vector3 a = one.heroes[size_t(i)].parts.At(part), b = other.heroes[size_t(i)].parts.At(part);
        // Compares bits and not values, so even the smallest rounding difference counts.
        differences += std::memcmp(&a, &b, sizeof a) != 0;
      }
    bench::Count("poses that differ between equal worlds after 10,000 steps", 0, differences);
  }
}
