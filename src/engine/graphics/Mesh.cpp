/*
 * Builds a mesh's geometry from its recipe when it is first asked for, and keeps it until Shrink.
 * Geometry() builds on the calling thread, unless Prepare() has handed the work to a worker
 * through Making, in which case it takes that result. Geometry filled by code through
 * ChangeGeometry goes the same way to the driver: a flag marks it as changed, and Buffers() sends
 * it once. The coarse form is a second mesh with the same recipe and a lower detail.
 */
#include "engine/graphics/Mesh.h"

#include <atomic>
#include <mutex>

#include "engine/base/Json.h"
#include "engine/graphics/MeshBuffers.h"
#include "engine/graphics/MeshBuilder.h"
#include "engine/world/MadeOnce.h"
#include "engine/world/Workers.h"
#include "engine/world/WorldSettings.h"

namespace engine {

REGISTER(Mesh);

namespace {

constexpr float kCoarseDetail = 0.35f;

std::unique_ptr<MeshGeometry> Build(const Mesh& mesh) {
  MeshBuilder builder(mesh);
  auto geometry = std::make_unique<MeshGeometry>(builder.Build(mesh.parts));
  for (const MeshBlendShape& shape : mesh.blendShapes) {
    MeshGeometry full = builder.Build(shape.parts);
    auto& moves = geometry->blendShapes.emplace_back();
    // Moves are matched to vertices by index, so the counts must agree. If not, the shape keeps an
    // empty list, and the shapes after it keep their places.
    if (full.vertices.size() != geometry->vertices.size()) {
      Log::Error(mesh.Name() + ": blend shape \"" + shape.name + "\" isn't built like the mesh.");
      continue;
    }
    for (size_t i = 0; i < full.vertices.size(); ++i)
      moves.push_back(full.vertices[i].position - geometry->vertices[i].position);
  }
  return geometry;
}

std::unique_ptr<Mesh> CopyOfRecipe(const Mesh& mesh) {
  auto copy = std::make_unique<Mesh>();
  copy->SetName(mesh.Name());
  copy->parts = mesh.parts;
  copy->bones = mesh.bones;
  copy->blendShapes = mesh.blendShapes;
  copy->shade = mesh.shade;
  copy->detail = mesh.detail;
  return copy;
}

void AddRecipe(const Mesh& mesh, std::string& recipe);

void AddMeshesIn(const List<MeshPart>& parts, std::string& recipe) {
  for (const MeshPart& part : parts) {
    if (part.mesh) AddRecipe(*part.mesh, recipe);
    AddMeshesIn(part.parts, recipe);
  }
}

// Appends the recipes of meshes inside this one, so that a change in one of them changes the text
// that BuiltBefore uses as its key.
void AddRecipe(const Mesh& mesh, std::string& recipe) {
  WriteJson(TypeOf<Mesh>(), &mesh, recipe);  // but for the other meshes in it
  AddMeshesIn(mesh.parts, recipe);
  for (const MeshBlendShape& shape : mesh.blendShapes) AddMeshesIn(shape.parts, recipe);
}

std::unique_ptr<MeshGeometry> BuiltBefore(const Mesh& mesh) {
  std::string recipe;
  AddRecipe(mesh, recipe);
  return std::make_unique<MeshGeometry>(MadeOnce<MeshGeometry>(recipe, [&] { return std::move(*Build(mesh)); }));
}

}  // namespace

// A worker builds from copies of the recipe and of those in it, which nobody else touches.
struct Mesh::Making {
  // Shared by the worker and the Making, so the flag outlives whichever of them goes first.
  struct Job {
    std::once_flag once;  // the worker, or whoever can't wait for it to begin
    std::atomic<bool> isDone = false;
    const Mesh* recipe = nullptr;
    std::unique_ptr<MeshGeometry> geometry;

    void Run() {
      std::call_once(once, [this] { geometry = Build(*recipe); });
      isDone = true;
    }
  };

  explicit Making(const Mesh& mesh) {
    job->recipe = Own(mesh);
    Workers::Run(nullptr, [job = job] { job->Run(); });
  }
  ~Making() {
    // Uses up the flag: a job that hasn't begun will then build nothing, and one under way is
    // waited for. Either way the copies aren't read after they are gone.
    std::call_once(job->once, [] {});
  }

  std::unique_ptr<MeshGeometry> Take() {
    // Builds here if the worker hasn't begun, else waits for it to finish.
    job->Run();
    return std::move(job->geometry);
  }

  Mesh* Own(const Mesh& mesh) {
    // Entered before its parts are followed, so a mesh used twice is copied once and one that
    // contains itself doesn't recurse for ever.
    auto [found, isNew] = copies.try_emplace(&mesh);
    if (!isNew) return found->second.get();
    Mesh* copy = (found->second = CopyOfRecipe(mesh)).get();
    Own(copy->parts);
    for (MeshBlendShape& shape : copy->blendShapes) Own(shape.parts);
    return copy;
  }
  void Own(List<MeshPart>& parts) {
    for (MeshPart& part : parts) {
      if (part.mesh) part.mesh = Own(*part.mesh);
      Own(part.parts);
    }
  }

  std::shared_ptr<Job> job = std::make_shared<Job>();
  std::unordered_map<const Mesh*, std::unique_ptr<Mesh>> copies;
};

Mesh::Mesh() = default;
Mesh::~Mesh() = default;

void Mesh::OnLoaded() {
  if (bonesOf && bones.IsAbsent()) bones = bonesOf->bones;
}

const MeshGeometry& Mesh::Geometry() const {
  if (!m_Geometry) m_Geometry = m_Making ? m_Making->Take() : BuiltBefore(*this);
  // Dropped after its result is taken, or because code filled the geometry in the meantime.
  m_Making = nullptr;
  return *m_Geometry;
}

bool Mesh::Prepare() {
  if (m_Geometry || WorldSettings::Current->driven) return true;  // a driven world's pictures don't depend on luck
  if (!m_Making) m_Making = std::make_unique<Making>(*this);
  return m_Making->job->isDone;
}

Mesh& Mesh::Form(bool isCoarse) {
  if (!isCoarse || parts.IsEmpty()) return *this;
  if (!m_Coarse) {
    m_Coarse = CopyOfRecipe(*this);
    m_Coarse->blendShapes.Clear();  // what is morphed is fine
    // A detail of 1 or more becomes 0.35, and 0.5 becomes 0.175.
    m_Coarse->detail = std::min(detail, 1.0f) * kCoarseDetail;
  }
  return *m_Coarse;
}

MeshGeometry& Mesh::ChangeGeometry() {
  if (!m_Geometry) m_Geometry = std::make_unique<MeshGeometry>();
  m_IsChanged = true;
  return *m_Geometry;
}

MeshBuffers& Mesh::Buffers() {
  if (!m_Buffers) {
    m_Buffers = std::make_unique<MeshBuffers>();
    // New buffers are empty, so they need filling even if the geometry is old.
    m_IsChanged = true;
  }
  if (std::exchange(m_IsChanged, false)) m_Buffers->Fill(Geometry());
  return *m_Buffers;
}

std::vector<Vector3> Mesh::Corners() const {
  std::vector<Vector3> corners;
  for (const auto& slot : Geometry().slots)
    for (uint32_t vertex : slot) corners.push_back(Geometry().vertices[vertex].position);
  return corners;
}

// A recipe can be built again.
void Mesh::Shrink() {
  // Without parts there is nothing to build from, and what code filled in would be lost.
  if (parts.IsEmpty()) return;
  m_Geometry = nullptr;
  m_Buffers = nullptr;
  m_Coarse = nullptr;
}

}  // namespace engine
