/*
 * Turns the ground's polygons and the links into a single Detour tile and answers queries on it.
 * LayLink and OpenLink record what is wanted; changes that are baked into the tile mark it stale,
 * and Refresh then builds it anew, while opening or closing a link on a fresh tile merely rewrites
 * a flag. Set the links first, then call Refresh, then query, since queries read the tile as it
 * was last built. FindPath searches for a way of polygons, turns it into corners, and falls back
 * on a flood fill when the goal can't be reached.
 */
#include "engine/navigation/NavMesh.h"

#include <recastnavigation/DetourAlloc.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

namespace engine {
namespace {

constexpr unsigned short kOpen = 1;
constexpr int kMostPolygons = 1 << 16;
constexpr int kSpareNodes = 1024;  // of a search, for links

}  // namespace

NavMesh::NavMesh(std::unique_ptr<NavGround> ground) : m_Ground(std::move(ground)) {
  const rcPolyMesh& polygons = m_Ground->Polygons();
  dtNavMeshParams params{};
  std::copy_n(polygons.bmin, 3, params.orig);
  // The tile is as wide and deep as the whole ground, so the one at place 0 holds everything.
  params.tileWidth = polygons.bmax[0] - polygons.bmin[0];
  params.tileHeight = polygons.bmax[2] - polygons.bmin[2];
  params.maxTiles = 1;
  params.maxPolys = kMostPolygons;
  m_Mesh.init(&params);
  // Detour's node indices have 16 bits and the highest is its null, so init refuses more than
  // 65535 nodes. A ground of 3000 polygons gets 4024.
  m_Query.init(&m_Mesh, std::min(polygons.npolys + kSpareNodes, kMostPolygons - 1));
  Refresh();
}

void NavMesh::Refresh() {
  // Takes back the mark and leaves when nothing baked has changed. The constructor's call gets
  // through because the mark starts out true.
  if (!std::exchange(m_IsStale, false)) return;
  const rcPolyMesh& polygons = m_Ground->Polygons();
  const rcPolyMeshDetail& details = m_Ground->Details();
  std::vector<unsigned short> groundFlags(size_t(polygons.npolys), kOpen), linkFlags;
  std::vector<Vector3> ends;
  std::vector<unsigned char> directions;
  for (const Link& link : m_Links) {
    ends.insert(ends.end(), {link.start, link.end});
    linkFlags.push_back(link.isOpen ? kOpen : 0);
    directions.push_back(link.bothWays ? DT_OFFMESH_CON_BIDIR : 0);
  }
  // How far sideways Detour looks from a link's end for the polygon to join it to.
  std::vector<float> reach(m_Links.size(), NavGround::kCell);
  std::vector<unsigned char> areas(m_Links.size());
  std::vector<unsigned> ids(m_Links.size());

  dtNavMeshCreateParams params{};
  params.verts = polygons.verts;
  params.vertCount = polygons.nverts;
  params.polys = polygons.polys;
  params.polyFlags = groundFlags.data();
  params.polyAreas = polygons.areas;
  params.polyCount = polygons.npolys;
  params.nvp = polygons.nvp;
  params.detailMeshes = details.meshes;
  params.detailVerts = details.verts;
  params.detailVertsCount = details.nverts;
  params.detailTris = details.tris;
  params.detailTriCount = details.ntris;
  // Detour reads six floats per link, start then end, so Vector3 has to be three floats without
  // padding.
  params.offMeshConVerts = reinterpret_cast<const float*>(ends.data());
  params.offMeshConRad = reach.data();
  params.offMeshConFlags = linkFlags.data();
  params.offMeshConAreas = areas.data();
  params.offMeshConDir = directions.data();
  params.offMeshConUserID = ids.data();
  params.offMeshConCount = int(m_Links.size());
  std::copy_n(polygons.bmin, 3, params.bmin);
  std::copy_n(polygons.bmax, 3, params.bmax);
  params.walkableHeight = NavGround::kHeight;
  params.walkableRadius = NavGround::kRadius;
  params.walkableClimb = NavGround::kStep;
  params.cs = polygons.cs;
  params.ch = polygons.ch;
  params.buildBvTree = true;
  unsigned char* data = nullptr;
  int size = 0;
  if (!dtCreateNavMeshData(&params, &data, &size)) throw InvalidOperation("The navigation mesh can't be laid.");

  // Under its old reference, so that those to its polygons stay valid.
  dtTileRef reference = Tile().header ? m_Mesh.getTileRef(&Tile()) : 0;
  if (reference) m_Mesh.removeTile(reference, nullptr, nullptr);
  // The flag hands the data over to the mesh, which frees it when the tile is removed at the next
  // rebuild.
  m_Mesh.addTile(data, size, DT_TILE_FREE_DATA, reference, nullptr);
}

// ---- Links

int NavMesh::LayLink(int number, Vector3 start, Vector3 end) {
  if (number < 0) {
    number = int(m_Links.size());
    m_Links.emplace_back();
    // Needed for a new link whose ends happen to equal the initial ones: the comparison below
    // would see no change.
    m_IsStale = true;
  }
  Link& link = m_Links[size_t(number)];
  // Ends are baked into the tile, so moving one calls for a rebuild, while laying the link again
  // in the same place costs nothing.
  m_IsStale |= !(link.start == start && link.end == end);
  link.start = start;
  link.end = end;
  return number;
}

void NavMesh::OpenLink(int number, bool isOpen, bool bothWays) {
  Link& link = m_Links[size_t(number)];
  link.isOpen = isOpen;
  // The direction is baked in too. Being open is not, so it alone never marks the tile stale.
  m_IsStale |= std::exchange(link.bothWays, bothWays) != bothWays;
  // The tile may not hold this link yet; Refresh will take the flag from the record.
  if (m_IsStale) return;
  // Detour stores only links that start within the tile. As the ends lie on the mesh, none is
  // dropped and the number is also the index.
  dtPolyRef polygon = m_Mesh.getPolyRefBase(&Tile()) + Tile().offMeshCons[number].poly;
  m_Mesh.setPolyFlags(polygon, isOpen ? kOpen : 0);
}

// ---- Queries

NavMesh::Place NavMesh::Nearest(Vector3 point, float sideways, float upAndDown, float distance) const {
  // Keeps the best place so far. The distance begins as the limit and shrinks with each find, so
  // later polygons must be at least as near. With limits 0.5 and 1.5, a place 0.4 aside and 1.2
  // below passes and sets the distance to about 1.26.
  struct Search : dtPolyQuery {
    void process(const dtMeshTile*, dtPoly**, dtPolyRef* polygons, int count) override {
      for (int i = 0; i < count; ++i) {
        Vector3 on;
        query.closestPointOnPoly(polygons[i], &point.x, &on.x, nullptr);
        Vector3 away = on - point;
        if (std::hypot(away.x, away.z) > sideways || std::abs(away.y) > upAndDown || Length(away) > distance) continue;
        distance = Length(away);
        found = {on, polygons[i]};
      }
    }
    Search(const dtNavMeshQuery& query, Vector3 point, float sideways, float upAndDown, float distance)
        : query(query), point(point), sideways(sideways), upAndDown(upAndDown), distance(distance) {}
    const dtNavMeshQuery& query;
    Vector3 point;
    float sideways, upAndDown, distance;
    Place found;
  } search(m_Query, point, sideways, upAndDown, distance);
  // Detour walks over every tile's place that the box touches: it ends with the only tile.
  const dtMeshHeader& tile = *Tile().header;
  Vector3 reach(sideways, upAndDown, sideways);
  // For a tile that ends at x = 100, a point at 100.3 with a reach of 0.5 gives 99.8 to 100, so
  // the middle is 99.9 and the half 0.1.
  Vector3 low = Max(point - reach, {tile.bmin[0], tile.bmin[1], tile.bmin[2]});
  Vector3 high = Min(point + reach, {tile.bmax[0], tile.bmax[1], tile.bmax[2]});
  // No overlap means no place. Being a negation, the test also catches a NaN in either corner.
  if (!(low.x <= high.x && low.y <= high.y && low.z <= high.z)) return {};
  Vector3 middle = (low + high) / 2, half = (high - low) / 2;
  m_Query.queryPolygons(&middle.x, &half.x, &m_Filter, &search);
  return search.found;
}

void NavMesh::FindPath(const Place& from, Place to, NavPath& path) {
  int length = FindWay(from, to);
  // A search that can't reach the goal still returns a way to the polygon that looked nearest, so
  // the last polygon tells the two cases apart. Both places must have been found, or the way could
  // be empty.
  path.status = m_Way[size_t(length - 1)] == to.polygon ? NavPath::Complete : NavPath::Partial;
  if (path.status == NavPath::Partial) {
    to = NearestReachable(from, to.point);
    length = FindWay(from, to);
  }
  int corners = 0;
  path.corners.resize(size_t(length) + 2);
  m_Query.findStraightPath(&from.point.x, &to.point.x, m_Way.data(), length, &path.corners[0].x, nullptr, nullptr,
                           &corners, int(path.corners.size()));
  // Detour merges equal points, so a start that coincides with the goal yields one corner. The
  // goal is added to give the path both its ends.
  if (corners < 2) path.corners[1] = to.point;
  path.corners.resize(size_t(std::max(corners, 2)));
}

int NavMesh::FindWay(const Place& from, const Place& to) {
  // The count includes the links, and a way passes no polygon twice, so it always fits.
  m_Way.resize(size_t(Tile().header->polyCount));
  int length = 0;
  m_Query.findPath(from.polygon, to.polygon, &from.point.x, &to.point.x, &m_Filter, m_Way.data(), &length,
                   int(m_Way.size()));
  return length;
}

// The search for a path ends near the goal, but only as near as it looks from the middles of edges.
NavMesh::Place NavMesh::NearestReachable(const Place& from, Vector3 goal) const {
  const dtMeshTile& tile = Tile();
  dtPolyRef base = m_Mesh.getPolyRefBase(&tile);
  // Serves as the queue of a breadth-first flood. It grows while it is walked, hence the loop by
  // index.
  std::vector<dtPolyRef> reached{from.polygon};
  std::vector<bool> seen(size_t(tile.header->polyCount));
  // Within the one tile a reference is the base plus the polygon's index, which makes the
  // difference an index into seen and polys.
  seen[from.polygon - base] = true;
  Place nearest = from;
  for (size_t i = 0; i < reached.size(); ++i) {
    const dtPoly& polygon = tile.polys[reached[i] - base];
    // A link is crossed but is never the answer, since the points along it need not lie on ground.
    if (polygon.getType() == DT_POLYTYPE_GROUND) {
      Vector3 on;
      m_Query.closestPointOnPoly(reached[i], &goal.x, &on.x, nullptr);
      if (LengthSquared(on - goal) < LengthSquared(nearest.point - goal)) nearest = {on, reached[i]};
    }
    for (unsigned link = polygon.firstLink; link != DT_NULL_LINK; link = tile.links[link].next) {
      dtPolyRef next = tile.links[link].ref;
      if (seen[next - base] || !tile.polys[next - base].flags) continue;
      seen[next - base] = true;
      reached.push_back(next);
    }
  }
  return nearest;
}

}  // namespace engine
