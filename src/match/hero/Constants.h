/*
 * Gathers the layers, timings, forces and object names that hero code shares. The layers are
 * looked up by name at run time and kept per world, while the numbers and names are compile-time
 * constants. HumanoidBodyParts::Initialize hands the collider names to the body parts it creates.
 */
#pragma once

#include "engine/base/Vector3.h"
#include "engine/world/Layers.h"
#include "foundation/core/Engine.h"

// What all heroes have in common.
namespace game::Constants {

// By index, and as masks.
struct LayerTable {
  // An index stands for one layer, whereas the masks below can hold several, so one can't be
  // passed for the other.
  int HERO = engine::Layers::Index("Hero");
  int IGNORE_HERO = engine::Layers::Index("Ignore Hero");
  int IGNORE_ALL = engine::Layers::Index("Ignore All");
  int WATER = engine::Layers::Index("Water");
  LayerMask HERO_SHIFTED{"Hero"}, DYNAMIC_SHIFTED{"Dynamic"}, ENVIRONMENT_SHIFTED{"Environment"},
      WATER_SHIFTED{"Water"};
  LayerMask WALKABLE_SHIFTED{"Dynamic", "Environment", "Mover"};
};
// The lookups by name run when a LayerTable is made, so each world gets its own results.
inline PerWorld<LayerTable> Layers;

namespace Hero {
inline constexpr float JUMP_PERIOD = 0.4f, GRAB_PERIOD = 0.05f, WALK_CYCLE_DURATION = 0.11f,
                       DOUBLE_JUMP_RECOVER_PERIOD = 0.8f;  // seconds
inline constexpr float jumpLenght = 0.42f;
// Both have only a y component and add nothing sideways.
inline constexpr Vector3 CounterForce{0, 10.7f, 0}, jumpForce{0, 35, 0};
}  // namespace Hero

// Names of a hero's objects.
namespace HeroParts {
inline constexpr const char *PELVIS_COLLIDER = "pelvis_physics", *LEFT_FEMUR_COLLIDER = "left_femur_physics",
                            *LEFT_KNEE_COLLIDER = "left_knee_physics", *LEFT_FOOT_COLLIDER = "left_foot_physics",
                            *RIGHT_FEMUR_COLLIDER = "right_femur_physics", *RIGHT_KNEE_COLLIDER = "right_knee_physics",
                            *RIGHT_FOOT_COLLIDER = "right_foot_physics", *MIDDLE_COLLIDER = "middle_physics",
                            *BREAST_COLLIDER = "breast_physics", *HEAD_COLLIDER = "head_physics",
                            *LEFT_SHOULDER_COLLIDER = "left_shoulder_physics", *LEFT_ARM_COLLIDER = "left_arm_physics",
                            *LEFT_HAND_COLLIDER = "left_hand_physics",
                            *RIGHT_SHOULDER_COLLIDER = "right_shoulder_physics",
                            *RIGHT_ARM_COLLIDER = "right_arm_physics", *RIGHT_HAND_COLLIDER = "right_hand_physics",
                            *ANCHOR_COLLIDER = "anchor_physics", *ANCHOR_SPHERE_COLLIDER = "anchor_sphere_physics";
// Bones and colliders don't pair up one to one: the belly has a bone but no collider name, and the
// feet have collider names but no bone.
inline constexpr const char *PELVIS_BONE = "pelvis_bone", *LEFT_FEMUR_BONE = "left_femur_bone",
                            *LEFT_KNEE_BONE = "left_knee_bone", *RIGHT_FEMUR_BONE = "right_femur_bone",
                            *RIGHT_KNEE_BONE = "right_knee_bone", *MIDDLE_BONE = "middle_bone",
                            *BELLY_BONE = "belly_bone", *BREAST_BONE = "breast_bone", *HEAD_BONE = "head_bone",
                            *LEFT_SHOULDER_BONE = "left_shoulder_bone", *LEFT_ARM_BONE = "left_arm_bone",
                            *LEFT_HAND_BONE = "left_hand_bone", *RIGHT_SHOULDER_BONE = "right_shoulder_bone",
                            *RIGHT_ARM_BONE = "right_arm_bone", *RIGHT_HAND_BONE = "right_hand_bone",
                            *ANCHOR_BONE = "anchor_bone", *ANCHOR_SPHERE_BONE = "anchor_sphere_bone";
inline constexpr const char *TARGETING_SPHERE = "interactable_searcher", *PHYSICS_PARENT = "physics",
                            *BONES_PARENT = "bones";
}  // namespace HeroParts

}  // namespace game::Constants
