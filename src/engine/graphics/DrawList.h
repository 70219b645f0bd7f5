#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/base/Bounds.h"
#include "engine/base/Color.h"
#include "engine/base/Matrix4.h"
#include "engine/base/Rect.h"
#include "engine/base/Vector2.h"

namespace engine {

class Camera;
class Material;
class Mesh;
class Shader;
class Texture;

// From where and onto what a list is drawn.
struct View {
  const Camera* camera = nullptr;  // none for what lies over the whole screen
  Matrix4 toClip;
  Vector3 eye, right = Vector3::Right(), up = Vector3::Up(), forward = Vector3::Forward();
  int width = 0, height = 0;  // pixels
  float pixel = 1;            // how large one is at a distance of 1
  bool isCoarse = false;      // the form of its meshes
  float fineUpTo = 0;         // texels on one of its pixels, until which quads do without a texture's smaller levels

  static View Of(const Camera& camera);
  static View OfScreen(int width, int height);
  bool Sees(const Bounds& bounds) const;
};

struct DrawVertex {
  Vector3 position;  // in the world; over the screen: pixels from the lower left
  Vector2 uv;
  Vector2 extra;  // whatever the shader makes of it; of text: thickness and sharpness
  Color color = Color::White();
};

enum class StencilWrite : uint8_t { Keep, Up, Down };

// How quads are drawn. Neighbours of one style become one call to the driver.
struct QuadStyle {
  const Material* material = nullptr;
  Texture* texture = nullptr;                      // in place of the material's main texture
  std::optional<Rect> clip;                        // in pixels: nothing is drawn outside
  int stencil = 0;                                 // what the material's _StencilComp compares the stencil with
  StencilWrite stencilWrite = StencilWrite::Keep;  // of what passes
  bool isHidden = false;                           // only the stencil hears of it

  bool operator==(const QuadStyle&) const = default;
};

// Everything that one view shows in this frame. Whoever is asked to draw adds to it:
//   DrawVertex* corner = list.AddQuads({.material = material, .texture = atlas}, 1);
class DrawList {
 public:
  const View& GetView() const { return m_View; }

  // Four corners for each quad, going round it, to be filled in before the next call; two equal ones make a triangle.
  // Over the screen quads keep their order; through a camera their renderer's order and distance decide.
  DrawVertex* AddQuads(const QuadStyle& style, int count);

  // What holds for all further quads: whoever draws for others cuts and masks them. Material and texture don't count.
  void SetFrame(const QuadStyle& frame) { m_Frame = frame; }

  // What was added since the list held so many corners: whoever draws for others puts it into its own place.
  int VertexCount() const { return int(m_Vertices.size()); }
  std::span<DrawVertex> VerticesFrom(int first) { return std::span(m_Vertices).subspan(size_t(first)); }

  void AddMesh(Mesh& mesh, int slot, const Material& material, const Matrix4& pose);
  // `bones` take the mesh's vertices into the world; the answer is for the slots of that mesh.
  int AddBones(std::span<const Matrix4> bones);
  void AddSkinned(Mesh& mesh, int slot, const Material& material, int bones);

  // For whoever draws the list.
  void Begin(const View& view);
  void SetPlace(int order, float distance, float radius = 0) {
    m_Order = order, m_Distance = distance, m_Radius = radius;
  }
  void Finish();
  // See-through scenery lies on the solid one, as still light and shade do, and is kept with it.
  static bool IsPaint(const Shader& shader);
  // All that decides how its scenery looks, but for the view. False when part of it may change unseen.
  bool DescribeScenery(std::vector<uint32_t>& to) const;

 private:
  friend class Painter;

  struct Pose {  // a matrix's rows, as shaders take them
    Vector4 rows[3];
    Pose() = default;
    explicit Pose(const Matrix4& matrix);
  };
  struct MeshItem {
    const Material* material;
    Mesh* mesh;
    int slot;
    int pose;   // in m_Poses, or -1
    int bones;  // the first one in m_Bones, or -1
    bool isMirrored;
    float end;  // how far from the eye it reaches
  };
  struct QuadItem {
    QuadStyle style;
    int first, count;
  };
  struct Entry {
    uint64_t key;
    int sequence;
    int item;
    bool isQuads;
    bool operator<(const Entry& other) const { return key != other.key ? key < other.key : sequence < other.sequence; }
  };
  // What takes one call to the driver.
  struct Batch {
    const Material* material;
    const QuadItem* quads;  // the first one's style holds for all
    const MeshItem* mesh;
    int first, count;      // indices of quads, or poses
    float end = 0;         // of meshes: the nearest one's
    float brightness = 1;  // of quads: the most that a corner's colour has
    bool isFine = false;   // of quads: a texture's largest level will do
  };

  uint64_t KeyOf(const Material& material, int meshId) const;
  void Add(const Material& material, int meshId, int item, bool isQuads);
  void GroupOverlay();
  bool IsSeen(const QuadStyle& style, int quad) const;
  float Brightness(int quad) const;
  bool IsFine(Vector2 texels, int quad) const;
  void SortSolids();
  bool DescribeQuads(const Batch& batch, std::vector<uint32_t>& to) const;

  View m_View;
  QuadStyle m_Frame;
  int m_Order = 0;
  float m_Distance = 0, m_Radius = 0;
  std::vector<MeshItem> m_Meshes;
  std::vector<Pose> m_Poses, m_Bones;
  std::vector<QuadItem> m_Quads;
  std::vector<DrawVertex> m_Vertices;
  std::vector<Entry> m_Entries;

  std::vector<Batch> m_Batches;
  std::vector<Pose> m_BatchPoses;
  std::vector<uint32_t> m_Indices;
  struct Group {
    const QuadStyle* style;
    Vector2 low, high;
  };
  std::vector<Group> m_Groups;
};

}  // namespace engine
