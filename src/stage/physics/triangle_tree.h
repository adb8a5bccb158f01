// Triangles that find out quickly which of them a ray meets first.
#pragma once
#include "stage/core/maths.h"
#include <array>
#include <span>
#include <vector>

namespace stage {

class TriangleTree {
public:
    using Triangle = std::array<Vector3, 3>;

    TriangleTree(std::span<const Vector3> positions, std::span<const std::uint32_t> indices);

    const Bounds& bounds() const { return m_bounds; }

    struct Hit {
        float distance = infinity; // in lengths of the ray's direction
        const Triangle* triangle = nullptr;
    };
    // Of those that turn their front to it.
    Hit cast(const Ray& ray);
    // After all of it was moved by the matrix.
    Vector3 nearest(const Vector3& point, const Matrix4& placement);

private:
    // Halves of their triangles, down to a few.
    struct Node {
        Bounds bounds;
        int first, count;
        int right = 0; // the left half comes next; 0: no halves
    };

    void sort();
    int addNode(int first, int count);
    void cast(const Node& node, const Ray& ray, Hit& hit) const;

    Bounds m_bounds;
    std::vector<Triangle> m_triangles;
    std::vector<Node> m_nodes; // none before the first question
};

} // namespace stage
