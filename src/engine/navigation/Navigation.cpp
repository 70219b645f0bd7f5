/*
 * Gathers the colliders that count as ground, turns each into world-space triangles and has
 * NavWorld build the mesh from them; path and nearest-place queries then go to that mesh. The
 * layer hooks this into the engine: old ground is dropped when a scene is built, new ground is
 * made when it is loaded, and the crowd moves before each step. Colliders left out must be named
 * before Build looks for them.
 */
#include "engine/navigation/Navigation.h"

#include "engine/navigation/NavWorld.h"
#include "engine/physics/Collider.h"
#include "engine/world/Frame.h"
#include "engine/world/Layers.h"
#include "engine/world/Scenes.h"
#include "engine/world/Surface.h"

namespace engine {
namespace {

constexpr int kGround = 1;  // the only kind of area

PerWorld<std::vector<Ref<Collider>>> s_LeftOut;

const EngineLayer s_Navigation([] {
  Scenes::OnBuilt->Add([] {
    s_LeftOut->clear();
    NavWorld::Current->Clear();
  });
  Scenes::OnLoaded->Add([](const Text&) { Navigation::Build(); });
  Frame::OnBeforeStep->Add([] { NavWorld::Current->Step(); });
});

// Lists triangles as three corners each, in world space. A box gives 12 of them, a sphere or
// capsule 588.
NavGround::Solid SolidOf(const Collider& collider) {
  Collider::Form form = collider.Measure();
  const Transform& place = *collider.GetTransform();
  NavGround::Solid solid;
  auto add = [&](Vector3 corner) { solid.push_back(place.Position() + place.Rotation() * (form.center + corner)); };
  if (form.kind == Collider::Form::Mesh) {
    if (!form.surface) return solid;
    for (Vector3 corner : form.surface->Corners()) add(form.size * corner);
    // A scale that mirrors, such as (-1, 1, 1), turns the triangles over; swapping two corners
    // turns them back. With two negative parts the product is positive and nothing needs swapping.
    if (form.size.x * form.size.y * form.size.z < 0)  // inside out
      for (size_t i = 0; i + 2 < solid.size(); i += 3) std::swap(solid[i], solid[i + 1]);
    return solid;
  }

  // A cube, its faces cut into squares where it has to be blown up to a ball; odd ones, so that a capsule's two halves
  // can be drawn apart.
  int squares = form.kind == Collider::Form::Box ? 1 : 7;
  for (int axis = 0; axis < 3; ++axis)
    for (float side : {-1.0f, 1.0f}) {
      auto corner = [&](int a, int b) {
        Vector3 at;
        at[axis] = side;
        // The factor side reverses one direction on the opposite face, so the triangles of both
        // wind outward.
        at[(axis + 1) % 3] = side * (2 * float(a) / float(squares) - 1);
        at[(axis + 2) % 3] = 2 * float(b) / float(squares) - 1;
        if (form.kind == Collider::Form::Box) return add(form.size * at);
        Vector3 half;
        // Moves each corner to the cap on its side. With seven squares the coordinates nearest the
        // middle are -1/7 and 1/7, never 0, so the squares between them stretch into the capsule's
        // wall. A sphere has length 0 and stays whole.
        half[form.axis] = std::copysign(form.length / 2, at[form.axis]);
        add(Normalized(at) * form.radius + half);
      };
      for (int a = 0; a < squares; ++a)
        for (int b = 0; b < squares; ++b) {
          corner(a, b), corner(a + 1, b), corner(a + 1, b + 1);
          corner(a, b), corner(a + 1, b + 1), corner(a, b + 1);
        }
    }
  return solid;
}

}  // namespace

void Navigation::LeaveOut(Collider& collider) { s_LeftOut->push_back(&collider); }

bool Navigation::IsGround(const Collider& collider) {
  const Text& layer = Layers::Name(collider.GetObject()->Layer());
  return !collider.isTrigger && (layer == "Environment" || layer == "Navigation");
}

void Navigation::Build() {
  std::vector<NavGround::Solid> solids;
  for (const Ref<Collider>& collider : Scenes::FindAll<Collider>()) {
    bool counts = collider->IsActiveAndEnabled() && IsGround(*collider) &&
                  std::find(s_LeftOut->begin(), s_LeftOut->end(), collider) == s_LeftOut->end();
    if (counts) solids.push_back(SolidOf(*collider));
  }
  // With no solids the old mesh still goes, as NavWorld clears before it looks at the new ground.
  NavWorld::Current->Build(std::make_unique<NavGround>(solids));
}

bool Navigation::FindPath(Vector3 from, Vector3 to, int areas, NavPath& path) {
  path.Clear();
  NavMesh* mesh = NavWorld::Current->Mesh();
  if (!mesh || !(areas & kGround)) return false;
  NavMesh::Place start = mesh->NearestEnd(from), end = mesh->NearestEnd(to);
  if (!start || !end) return false;
  // A partial path also returns true; the caller tells by the status.
  mesh->FindPath(start, end, path);
  return true;
}

bool Navigation::Nearest(Vector3 point, float radius, int areas, Vector3& onMesh) {
  // Links don't change where ground is, so this takes the mesh without bringing them up to date.
  const NavMesh* mesh = NavWorld::Current->Ground();
  if (!mesh || !(areas & kGround)) return false;
  NavMesh::Place place = mesh->Nearest(point, radius);
  // On failure the caller's point is left untouched.
  if (place) onMesh = place.point;
  return bool(place);
}

}  // namespace engine
