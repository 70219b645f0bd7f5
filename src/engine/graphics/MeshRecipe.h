#pragma once

#include "engine/base/Color.h"
#include "engine/base/Described.h"
#include "engine/base/Quaternion.h"
#include "engine/base/Vector2.h"

namespace engine {

class Mesh;

enum class Shape { Box, Sphere, Capsule, Cylinder, Cone, Torus, Lathe, Tube, Clay, Plane, Mesh };
ENUM_NAMES(Shape, Box, Sphere, Capsule, Cylinder, Cone, Torus, Lathe, Tube, Clay, Plane, Mesh)

// A piece of a mesh. Sizes are whole widths in metres; shapes stand along y around their own middle.
struct MeshPart {
  DESCRIBED(MeshPart)

  FIELD(shape, Shape) = Shape::Box;
  FIELD(size, Vector3) = Vector3(1);
  FIELD(round, float) = 0;  // radius of its edges; a tube's or ring's thickness
  // A lathe's outline from below upwards: distance from the axis, height. A box's as seen from the front, which makes
  // it a cut-out, `size.z` thick; 0 is paint, as is a sphere without depth.
  FIELD(points, List<Vector2>);
  FIELD(path, List<Vector3>);  // a tube's middle line
  FIELD(position, Vector3);
  FIELD(rotation, Vector3);  // Euler degrees
  FIELD(scale, Vector3) = Vector3(1);

  FIELD(color, Color) = Color::White();
  FIELD(topColor, std::optional<Color>);  // blends into it upwards
  FIELD(slot, int) = 0;                   // of the renderer's materials
  FIELD(outline, float) = 1;              // part of the material's outline; 0 for details on a surface
  FIELD(tile, float) = 0;                 // metres for one repeat of the texture; 0: once over the part

  // Before it is placed, along its y axis.
  FIELD(taper, float) = 1;  // width at its top
  FIELD(bend, float) = 0;   // degrees towards +x
  FIELD(twist, float) = 0;  // degrees

  FIELD(mirror, bool) = false;  // once more on the other side of x = 0; "left" and "right" bones change places
  FIELD(count, int) = 1;        // copies, each one step further
  FIELD(step, Vector3);
  FIELD(turn, Vector3);  // degrees for each copy, around the mesh's origin

  FIELD(bone, Text);  // moves with it; absent: with the nearest ones
  // Of clay: they melt into one surface. Of a cut-out: its holes. Of a sphere: they are laid around it, in its place.
  FIELD(parts, List<MeshPart>);
  FIELD(melt, float) = 0.1f;  // how far clay reaches over between its parts
  FIELD(mesh, Ref<Mesh>);     // another recipe as a part of this one
};

// Where a bone rests, in the mesh's space.
struct MeshBone {
  DESCRIBED(MeshBone)
  FIELD(name, Text);
  FIELD(position, Vector3);
  FIELD(rotation, Vector3);
  FIELD(end, std::optional<Vector3>);  // of the limb that it moves; absent: a point
};

// The same parts, moved, turned or scaled: what a full weight shows.
struct MeshBlendShape {
  DESCRIBED(MeshBlendShape)
  FIELD(name, Text);
  FIELD(parts, List<MeshPart>);
};

}  // namespace engine
