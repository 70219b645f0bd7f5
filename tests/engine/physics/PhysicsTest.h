/*
 * Gives physics tests a world and short ways to fill it. Box and Ball go through Put, which makes
 * an object, places it and adds the shape, and Crate goes through Box. What comes back is the
 * collider for still things and the body for those that move, and its object can be reached from
 * there.
 */
#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "support/TestWorld.h"

namespace engine {

struct PhysicsTest : TestWorld {
  using TestWorld::TestWorld;
  static WorldSettings WithContent() {
    WorldSettings settings = Settings();
    settings.content = "tests/content";
    return settings;
  }

  template <class Shape>
  Shape* Put(Text name, Vector3 position, Text layer = "Default", Below parent = {}) {
    Object* object = NewObject(std::move(name), parent);
    object->SetLayer(Layers::Index(layer));
    // Layer and place are set before the shape is added, so it begins its life where it belongs.
    object->GetTransform()->SetPosition(position);
    return object->AddComponent<Shape>();
  }
  BoxCollider* Box(Vector3 position, Vector3 size, Text layer = "Environment") {
    auto box = Put<BoxCollider>("Box", position, layer);
    box->size = size;
    return box;
  }
  BoxCollider* Floor() { return Box({0, -0.5f, 0}, {60, 1, 60}); }  // its top at 0

  RigidBody* Crate(Vector3 position, float size = 1) {
    // The position is the middle: a crate of size 1 at y = 1 reaches from 0.5 to 1.5.
    return Box(position, Vector3(size), "Dynamic")->GetObject()->AddComponent<RigidBody>();
  }
  RigidBody* Ball(Vector3 position, float radius = 0.5f) {
    auto ball = Put<SphereCollider>("Ball", position, "Dynamic");
    ball->radius = radius;
    return ball->GetObject()->AddComponent<RigidBody>();
  }
  static Vector3 At(const Component* component) { return component->GetTransform()->Position(); }
};

}  // namespace engine
