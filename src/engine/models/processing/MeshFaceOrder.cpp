// The index list of a mesh, with its faces in an order that makes good use of the device's vertex cache.

#include "engine/models/processing/PostProcess.h"
#include "engine/models/processing/TextMesh.h"

#include <list>
#include <numeric>

namespace {

// First in, first out: a hit doesn't keep a vertex any longer.
class SimulatedCache {
public:
    SimulatedCache() { m_vertices.fill(-1); }

    bool IsFaceInCache(const MaxFace& face) const {
        return std::ranges::all_of(face.vertices, [this](int vertex) { return Holds(vertex); });
    }

    // Returns the number of misses.
    int addFaceToSimulatedCache(const MaxFace& face) {
        int misses = 0;
        for (const int vertex : face.vertices)
            if (!Holds(vertex)) {
                std::shift_right(m_vertices.begin(), m_vertices.end(), 1);
                m_vertices.front() = vertex;
                ++misses;
            }
        return misses;
    }

private:
    static constexpr size_t Size = 15;

    bool Holds(int vertex) const { return std::ranges::find(m_vertices, vertex) != m_vertices.end(); }

    std::array<int, Size> m_vertices; // The newest first.
};

// Each round takes the faces that are wholly in the cache, and then the first with the fewest misses.
std::vector<int> CacheFriendlyOrder(const List<MaxFace>& faces) {
    std::list<int> pending(faces.count);
    std::iota(pending.begin(), pending.end(), 0);
    std::vector<int> order;
    SimulatedCache cache;
    while (!pending.empty()) {
        auto best = pending.end();
        int fewestMisses = INT32_MAX;
        for (auto face = pending.begin(); face != pending.end();) {
            if (cache.IsFaceInCache(faces[*face])) {
                order.push_back(*face);
                face = pending.erase(face);
                continue;
            }
            const int misses =
                fewestMisses == 1 ? 1 : SimulatedCache(cache).addFaceToSimulatedCache(faces[*face]);
            if (misses < fewestMisses) {
                fewestMisses = misses;
                best = face;
            }
            ++face;
        }
        if (best != pending.end()) {
            cache.addFaceToSimulatedCache(faces[*best]);
            order.push_back(*best);
            pending.erase(best);
        }
    }
    return order;
}

} // namespace

void MdlNodeTriMesh::OptimizeFacesForTriLists() {
    const List<MaxFace> faces = m_faces;
    const std::vector<uint32_t> smoothing = m_textRecord->smoothingOfFace;
    const std::vector<int> order = CacheFriendlyOrder(faces);
    for (int place = 0; place < faces.count; ++place) {
        m_faces[place] = faces[order[place]];
        m_textRecord->smoothingOfFace[place] = smoothing[order[place]];
    }
}

void MdlNodeTriMesh::BuildIndexArrays() {
    if (g_bTrimeshPerformancePostProcess)
        OptimizeFacesForTriLists();
    std::vector<uint16_t> indices;
    for (const MaxFace& face : m_faces)
        indices.insert(indices.end(), face.vertices.begin(), face.vertices.end());
    m_primitive = MeshPrimitive::TriangleList;
    SetIndices(indices);
}
