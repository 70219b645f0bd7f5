/*
 * Turns a collider's form into a Bullet shape, and into the volume, centre of mass and inertia it
 * has when filled evenly. Meshes go two ways: MakeShape gives a convex hull or the bare triangles,
 * as the caller asks, while Fill measures the hull in both cases. Both start from Corners, which
 * scales the triangles and keeps their fronts outside. IsBack reads those corners again through
 * the shape, so their order must match Bullet's triangle numbers.
 */
#include "engine/physics/Shapes.h"

#include <numeric>

#include <LinearMath/btConvexHullComputer.h>
#include <btBulletCollisionCommon.h>

#include "engine/physics/Convert.h"
#include "engine/world/Surface.h"

namespace engine {
namespace {

struct Triangles {
  // The array points into both vectors, so neither may grow once it is filled. The indices take
  // their count from the corners and have to be declared after them.
  std::vector<Vector3> corners;
  std::vector<int> indices;
  btTriangleIndexVertexArray array;

  explicit Triangles(std::vector<Vector3> all) : corners(std::move(all)), indices(corners.size()) {
    std::iota(indices.begin(), indices.end(), 0);
    array = btTriangleIndexVertexArray(int(corners.size() / 3), indices.data(), 3 * sizeof(int), int(corners.size()),
                                       &corners[0].x, sizeof(Vector3));
  }
};
// Triangles is the first base so that the array is filled when Bullet's constructor builds its
// tree from it.
struct TriangleShape : Triangles, btBvhTriangleMeshShape {
  BT_DECLARE_ALIGNED_ALLOCATOR();
  explicit TriangleShape(std::vector<Vector3> all) : Triangles(std::move(all)), btBvhTriangleMeshShape(&array, true) {}
};

std::vector<Vector3> Corners(const Collider::Form& form) {
  std::vector<Vector3> corners, scaled;
  if (form.surface) corners = form.surface->Corners();
  // An odd number of negative sizes turns triangles inside out: (-1, 1, 1) swaps b and c, while
  // (-1, -1, 1) is just a turn and doesn't.
  bool isMirrored = form.size.x * form.size.y * form.size.z < 0;  // its front stays outside
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    Vector3 a = corners[i] * form.size, b = corners[i + 1] * form.size, c = corners[i + 2] * form.size;
    if (!IsFinite(a) || !IsFinite(b) || !IsFinite(c)) continue;
    scaled.insert(scaled.end(), {a, isMirrored ? c : b, isMirrored ? b : c});
  }
  return scaled;
}

btConvexHullComputer Hull(const Collider::Form& form) {
  std::vector<Vector3> corners = Corners(form);
  btConvexHullComputer hull;
  if (!corners.empty()) hull.compute(&corners[0].x, sizeof(Vector3), int(corners.size()), 0, 0);
  return hull;
}

std::unique_ptr<btCollisionShape> MakeMesh(const Collider::Form& form, bool isHull) {
  if (!isHull) {
    std::vector<Vector3> corners = Corners(form);
    if (!corners.empty()) return std::make_unique<TriangleShape>(corners);
  } else if (btConvexHullComputer hull = Hull(form); hull.vertices.size() > 0) {
    auto shape = std::make_unique<btConvexHullShape>(&hull.vertices[0].x(), hull.vertices.size());
    shape->setMargin(0);
    return shape;
  }
  return std::make_unique<btCompoundShape>();  // nothing to run into
}

// Sums over the tetrahedra between the origin and each triangle.
Solid FillMesh(const Collider::Form& form) {
  btConvexHullComputer hull = Hull(form);
  float volume = 0;
  Vector3 centre, squares;
  auto add = [&](Vector3 a, Vector3 b, Vector3 c) {
    // Six times the signed volume of the tetrahedron. For corners one along x, y and z it is 1:
    // volume 1/6, and a centre sum of 1/24 that the division below turns into 1/4.
    float six = Dot(a, Cross(b, c));
    volume += six / 6;
    centre += (a + b + c) * (six / 24);
    squares += (a * a + b * b + c * c + a * b + b * c + c * a) * (six / 60);
  };
  for (int i = 0; i < hull.faces.size(); ++i) {
    const btConvexHullComputer::Edge* first = &hull.edges[hull.faces[i]];
    auto corner = [&](int index) { return FromBullet(hull.vertices[index]); };
    // A fan from the first corner: a face 0, 1, 2, 3 gives (0, 1, 2) and (0, 2, 3), and the edge
    // back to 0 ends it.
    for (auto edge = first->getNextEdgeOfFace(); edge->getTargetVertex() != first->getSourceVertex();
         edge = edge->getNextEdgeOfFace())
      add(corner(first->getSourceVertex()), corner(edge->getSourceVertex()), corner(edge->getTargetVertex()));
  }
  // A flat or empty hull has no volume to divide by and weighs nothing.
  if (std::abs(volume) < 1e-9f) return {};
  centre /= volume;
  squares = squares / volume - centre * centre;
  return {std::abs(volume), centre, Vector3(squares.Sum()) - squares};
}

}  // namespace

std::unique_ptr<btCollisionShape> MakeShape(const Collider::Form& form, bool isHull) {
  switch (form.kind) {
    case Collider::Form::Sphere:
      return std::make_unique<btSphereShape>(form.radius);
    case Collider::Form::Capsule:
      if (form.axis == 0) return std::make_unique<btCapsuleShapeX>(form.radius, form.length);
      if (form.axis == 2) return std::make_unique<btCapsuleShapeZ>(form.radius, form.length);
      return std::make_unique<btCapsuleShape>(form.radius, form.length);
    case Collider::Form::Box:
      return std::make_unique<btBoxShape>(ToBullet(form.size));
    case Collider::Form::Mesh:
      break;
  }
  return MakeMesh(form, isHull);
}

bool IsBack(const btCollisionObject& object, int triangle, const btVector3& way) {
  if (object.getCollisionShape()->getShapeType() != TRIANGLE_MESH_SHAPE_PROXYTYPE) return false;
  const Vector3* corner = &static_cast<const TriangleShape*>(object.getCollisionShape())->corners[size_t(triangle) * 3];
  Vector3 front = Cross(corner[1] - corner[0], corner[2] - corner[0]);
  // Only the sign counts, so the front needn't be of length one. A way along the surface counts as
  // from behind.
  return (object.getWorldTransform().getBasis() * ToBullet(front)).dot(way) >= 0;
}

Solid Fill(const Collider::Form& form) {
  float r = form.radius, l = form.length;
  float ball = 0.4f * r * r;
  switch (form.kind) {
    case Collider::Form::Sphere:
      return {4 / 3.0f * kPi * r * r * r, {}, Vector3(ball)};
    case Collider::Form::Capsule: {
      float cylinder = l / (l + 4 / 3.0f * r), caps = 1 - cylinder;  // shares of the mass
      float along = cylinder * r * r / 2 + caps * ball;
      // Each half ball has its own centre 3/8 r beyond the cylinder's end, hence the last term.
      // Length 4 and radius 3 give the cylinder and the caps half the mass each.
      float across = cylinder * (l * l / 12 + r * r / 4) + caps * (ball + l * l / 4 + 0.375f * l * r);
      Vector3 inertia(across);
      inertia[form.axis] = along;
      return {kPi * r * r * (l + 4 / 3.0f * r), {}, inertia};
    }
    case Collider::Form::Box: {
      Vector3 squares = form.size * form.size;
      // The size is half the box's sides: (1, 2, 3) has volume 48 and inertia (13, 10, 5) / 3.
      return {8 * form.size.x * form.size.y * form.size.z, {}, (Vector3(squares.Sum()) - squares) / 3};
    }
    case Collider::Form::Mesh:
      break;
  }
  return FillMesh(form);
}

}  // namespace engine
