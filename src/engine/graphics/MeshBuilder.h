#pragma once

#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRecipe.h"
#include "engine/graphics/Solid.h"

namespace engine {

class Clay;

// Turns the parts of a recipe into triangles.
class MeshBuilder {
 public:
  explicit MeshBuilder(const Mesh& mesh) : m_Mesh(mesh) {}
  MeshGeometry Build(const List<MeshPart>& parts);

 private:
  // What flat parts are laid around.
  struct Ball {
    Matrix4 matrix;
    Vector3 radii;
    void Wrap(MeshVertex& vertex) const;
  };
  // Where a part lands, and what it takes over from the parts around it.
  struct Place {
    Matrix4 matrix;
    Color tint = Color::White(), topTint = Color::White();
    int slot = 0;
    bool isMirrored = false;
    float detail = 1;
    int depth = 0;             // of meshes in meshes
    std::optional<Ball> ball;  // if there is one, `matrix` leads onto the sheet that is laid around it
  };
  // A vertex before it is placed: its height in the part runs from 0 to 1.
  struct Corner {
    Vector3 position, normal;
    Vector2 uv;
  };

  void AddAll(const List<MeshPart>& parts, const Place& place);
  void AddCopy(const MeshPart& part, const Place& place);
  void AddBox(const MeshPart& part, const Place& place);
  void AddSpot(const MeshPart& part, const Place& place);
  void AddLathe(const MeshPart& part, const Place& place);
  void AddTube(const MeshPart& part, const Place& place);
  void AddPlane(const MeshPart& part, const Place& place);
  void AddCutOut(const MeshPart& part, const Place& place);
  void AddAround(const MeshPart& ball, const Place& place);
  void AddClay(const MeshPart& part, const Place& place);
  void AddSurface(const MeshPart& part, const Place& place, const Clay& clay, const Clay& lumps, float cell,
                  const std::function<bool(Vector3)>& isHidden);

  // A sheet of corners, row by row.
  void AddGrid(const MeshPart& part, const Place& place, int columns, const std::vector<Corner>& corners);
  uint32_t AddCorner(const MeshPart& part, const Place& place, Corner corner);
  uint32_t AddMelted(const MeshPart& part, const Place& place, const Clay& clay, const Corner& corner);
  void AddTriangle(int slot, uint32_t a, uint32_t b, uint32_t c);
  void Bind(MeshVertex& vertex, const Text& bone, bool isMirrored) const;
  static void SetWeights(MeshVertex& vertex, std::vector<std::pair<int, float>>& pulls);
  int BoneIndex(const Text& name, bool isMirrored) const;
  void Shade();

  const Mesh& m_Mesh;
  MeshGeometry m_Out;
  std::vector<Solid> m_Solids;
};

}  // namespace engine
