/*
 * Builds meshes from lists of parts and measures the geometry that results. Parts come from JSON
 * or are filled in directly, and must be in place before Geometry is asked for. Sizes, signed
 * volumes and signed areas stand in for looking at the shapes, so holes and faces turned the wrong
 * way show up as wrong numbers. The later tests cover blend shapes, bones and the triangle budget
 * of the game's own meshes.
 */
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRecipe.h"

#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/world/Resources.h"
#include "support/TestWorld.h"

namespace engine {
namespace {

struct MeshTest : TestWorld {
  // The list replaces the mesh's parts; "[]" gives an empty mesh for tests that fill in the parts
  // themselves.
  Ref<Mesh> Make(const char* parts) {
    Mesh* mesh = Resources::Make<Mesh>();
    mesh->parts = FromJson<List<MeshPart>>(parts);
    return mesh;
  }
};

TEST_F(MeshTest, ShapesHaveTheirSizeAndFaceOutwards) {
  // Expected sizes follow from the parts. The path is 2 long with a radius of 0.25 at both ends,
  // so 2.5 high. The melted pair spans -0.5 to 1.1, so 1.6. The mirrored part reaches from 0.5 to
  // 1.5 and again on the other side, so 3. Three copies 2 apart span 2 * 2 + 1 = 5.
  struct {
    const char* part;
    Vector3 size;
    bool isClosed = true;
  } cases[] = {
      {R"([{"shape":1,"size":{"x":2,"y":1,"z":1}}])", {2, 1, 1}},
      {R"([{"shape":0,"size":{"x":1,"y":2,"z":3},"round":0.2}])", {1, 2, 3}},
      {R"([{"shape":0,"size":{"x":1,"y":2,"z":3}}])", {1, 2, 3}},
      {R"([{"shape":2,"size":{"x":1,"y":3,"z":1}}])", {1, 3, 1}},
      {R"([{"shape":2,"size":{"x":1,"y":3,"z":1},"taper":0.5}])", {1, 3, 1}},
      {R"([{"shape":3,"size":{"x":1,"y":2,"z":1},"round":0.1}])", {1, 2, 1}},
      {R"([{"shape":5,"size":{"x":2,"y":1,"z":1},"round":0.2}])", {2, 0.4f, 2}},
      {R"([{"shape":7,"path":[{"x":0,"y":0,"z":0},{"x":0,"y":2,"z":0}],"round":0.25}])", {0.5f, 2.5f, 0.5f}},
      {R"([{"shape":8,"parts":[{"shape":1},{"shape":1,"position":{"x":0.6,"y":0,"z":0}}],"melt":0.05}])", {1.6f, 1, 1}},
      {R"([{"shape":0,"size":{"x":1,"y":1,"z":1},"position":{"x":1,"y":0,"z":0},"mirror":true}])", {3, 1, 1}},
      {R"([{"points":[{"x":0,"y":0},{"x":1,"y":0},{"x":0,"y":1}],"size":{"x":0,"y":0,"z":0.05}}])",
       {2.03f, 1.02f, 0.05f}},
      {R"([{"shape":0,"size":{"x":1,"y":1,"z":1},"count":3,"step":{"x":0,"y":2,"z":0}}])", {1, 5, 1}},
  };
  for (const auto& c : cases) {
    const MeshGeometry& geometry = Make(c.part)->Geometry();
    EXPECT_LT(Distance(geometry.bounds.Size(), c.size), 0.05f)
        << c.part << " " << testing::PrintToString(geometry.bounds.Size().x);
    // The volume inside a closed surface that faces outwards is positive; it has no holes when its faces' areas cancel
    // out.
    float volume = 0;
    Vector3 sum;
    for (const auto& slot : geometry.slots)
      for (size_t i = 0; i < slot.size(); i += 3) {
        Vector3 a = geometry.vertices[slot[i]].position, b = geometry.vertices[slot[i + 1]].position,
                d = geometry.vertices[slot[i + 2]].position;
        // The signed volume of the tetrahedron between the triangle and the origin. Over a closed
        // surface, what lies outside cancels out, so the shape needn't contain the origin.
        volume += Dot(a, Cross(b, d)) / 6;
        sum += Cross(b - a, d - a);
      }
    // The bound is low because shapes fill their box only partly: the three spaced copies can fill
    // at most 3/5 of theirs.
    EXPECT_GT(volume, 0.15f * c.size.x * c.size.y * c.size.z) << c.part;
    EXPECT_LT(Length(sum), 0.02f) << c.part;
  }
}

TEST_F(MeshTest, CutOutsFillTheirOutlineAndNotTheirHoles) {
  MeshPart disc, hook, frame;
  disc.shape = Shape::Sphere, disc.size = {2, 1, 0};
  // A square of 3 x 3 with a notch of 2 x 1 cut from its left side, so the area is 9 - 2 = 7.
  hook.size = {}, hook.points = {{1, 0}, {4, 0}, {4, 3}, {1, 3}, {1, 2}, {3, 2}, {3, 1}, {1, 1}};
  // This outline touches x = 0 and is expected on both sides of it: 2 * (3 * 2) = 12. The hook
  // stays clear of that line and counts once.
  frame.size = {}, frame.points = {{0, -1}, {3, -1}, {3, 1}, {0, 1}};
  frame.parts = {disc};
  // The hole is mirrored too, at x = 1.5 and -1.5. Each takes away an ellipse of pi / 4 * 2 * 1 =
  // pi / 2, which leaves 12 - pi.
  frame.parts[0].position.x = 1.5f, frame.parts[0].mirror = true;
  for (auto [part, area] : {std::pair(disc, kPi / 2), std::pair(hook, 7.0f), std::pair(frame, 12 - kPi)}) {
    Ref<Mesh> mesh = Make("[]");
    mesh->parts = {part};
    const MeshGeometry& geometry = mesh->Geometry();
    const auto& slot = geometry.slots.at(0);
    float covered = 0;
    for (size_t i = 0; i < slot.size(); i += 3) {
      auto corner = [&](size_t k) { return geometry.vertices[slot[i + k]].position; };
      // Signed, so a triangle that faces backwards subtracts its area and one that overlaps
      // another counts twice.
      covered += Cross(corner(1) - corner(0), corner(2) - corner(0)).z / 2;
    }
    EXPECT_NEAR(covered, area, 0.03f);
  }
}

TEST_F(MeshTest, PartsOfABallLieAroundIt) {
  MeshPart band, ball;
  // On both sides of x = 0 the band is pi long, the circumference of a ball of radius 0.5, so it
  // closes into a ring. Its z of 0.1 lifts it to a radius of 0.6, hence the width of 1.2. Its
  // edges at 0.1 / 0.5 = 0.2 radians give a height of 2 * 0.6 * sin(0.2), about 0.24.
  band.size = {}, band.points = {{0, -0.1f}, {kPi / 2, -0.1f}, {kPi / 2, 0.1f}, {0, 0.1f}}, band.position.z = 0.1f;
  ball.shape = Shape::Sphere, ball.parts = {band};
  Ref<Mesh> mesh = Make("[]");
  mesh->parts = {ball};
  const MeshGeometry& geometry = mesh->Geometry();
  EXPECT_LT(Distance(geometry.bounds.Size(), Vector3(1.2f, 0.24f, 1.2f)), 0.03f);
  // Every vertex lies 0.6 from the centre with its normal pointing straight out, so the ball
  // itself adds no surface of its own.
  for (const MeshVertex& vertex : geometry.vertices) EXPECT_LT(Distance(vertex.position, vertex.normal * 0.6f), 0.001f);
}

TEST_F(MeshTest, BendAndTaperMoveWhatLiesAbove) {
  const MeshGeometry& bent = Make(R"([{"shape":0,"size":{"x":0.2,"y":2,"z":0.2},"bend":90}])")->Geometry();
  // A quarter of a circle of that length: its radius is 2 / (pi / 2).
  EXPECT_NEAR(bent.bounds.Max().x, 4 / kPi, 0.03f);
  EXPECT_TRUE(std::ranges::any_of(bent.vertices, [](const MeshVertex& vertex) {
    return vertex.position.x > 1.2f && vertex.normal.x > 0.99f && vertex.hull.x > 0.3f;
  })) << "its end faces the way that it was bent";
  const MeshGeometry& cone = Make(R"([{"shape":0,"size":{"x":1,"y":1,"z":1},"taper":0.5}])")->Geometry();
  // The taper halves the width at the top, from 0.5 on each side to 0.25; the rest is for
  // rounding.
  for (const MeshVertex& vertex : cone.vertices)
    if (vertex.position.y > 0.49f) EXPECT_LE(std::abs(vertex.position.x), 0.251f);
}

TEST_F(MeshTest, BlendShapesMoveByTheirWeight) {
  Ref<Mesh> wave = Make(R"([{"shape":0,"size":{"x":1,"y":1,"z":1}}])");
  MeshBlendShape tall;
  tall.parts = wave->parts;
  tall.parts[0].scale.y = 3;
  wave->blendShapes = {tall};
  SkinnedMeshRenderer* renderer = Add<SkinnedMeshRenderer>();
  renderer->mesh = wave;
  Ref<Mesh> baked = Resources::Make<Mesh>();
  // Weights are percentages between the shape and its target: 50 gives 1 + (3 - 1) * 0.5 = 2. The
  // same mesh is baked into each time, so Bake must replace what it held.
  for (auto [weight, height] : {std::pair(0.0f, 1.0f), std::pair(50.0f, 2.0f), std::pair(100.0f, 3.0f)}) {
    renderer->SetBlendShapeWeight(0, weight);
    renderer->Bake(*baked);
    EXPECT_NEAR(baked->LocalBounds().Size().y, height, 1e-4f);
  }
  // There is one blend shape, so index 1 is the first beyond the end.
  EXPECT_THROW(renderer->SetBlendShapeWeight(1, 5), ArgumentRangeFault);
}

TEST_F(MeshTest, MirroredPartsHangOnTheOtherSidesBones) {
  Ref<Mesh> mesh = Make(R"([{"shape":1,"position":{"x":-1,"y":0,"z":0},"mirror":true,"bone":"left_hand"}])");
  MeshBone left, right;
  left.name = "left_hand", right.name = "right_hand";
  mesh->bones = {left, right};
  // The part at x = -1 hangs on bone 0, left_hand. Its mirror image at x = 1 must switch to bone
  // 1, right_hand, or the left hand would move both.
  for (const MeshVertex& vertex : mesh->Geometry().vertices) EXPECT_EQ(vertex.bones[0], vertex.position.x < 0 ? 0 : 1);
}

// Phones draw some hundred of them at once.
TEST_F(MeshTest, ContentStaysLightAndHeroesKeepTheirEarsFromAfar) {
  for (const Text& path : Resources::PathsBelow("Meshes/")) {
    Ref<Mesh> mesh = Resources::Load<Mesh>(path);
    ASSERT_TRUE(mesh) << path.Str();
    size_t triangles = 0;
    for (const auto& slot : mesh->Geometry().slots) triangles += slot.size() / 3;
    // Meshes named Bones may be without triangles.
    EXPECT_TRUE(triangles || path.EndsWith("/Bones")) << path.Str();
    EXPECT_LT(triangles, path.Contains("Props/") ? 5000 : 15000) << path.Str();
    if (!path.Contains("Heroes/h_")) continue;
    const MeshGeometry &fine = mesh->Geometry(), &coarse = mesh->Form(true).Geometry();
    // Ears stick out at the edge of the bounds, so a coarse form that dropped them would shrink
    // its box by more than the tolerance.
    EXPECT_LT(Distance(fine.bounds.Min(), coarse.bounds.Min()), 0.05f) << path.Str();
    EXPECT_LT(Distance(fine.bounds.Max(), coarse.bounds.Max()), 0.05f) << path.Str();
    // Three corners make a triangle, so the coarse form has to stay below 3600 triangles.
    EXPECT_LT(mesh->Form(true).Corners().size(), 3 * 3600u) << path.Str();
  }
}

}  // namespace
}  // namespace engine
