#include "tools/makedata/heads/MeshThinner.h"

#include <algorithm>
#include <queue>

namespace {

// Quadric error metric: the sum of squared distances from a point to a set of planes.
class PlaneSum {
public:
    void Add(const BFVector3& n, float d, float weight)
    {
        const double plane[] = {n.x, n.y, n.z, d};
        for (int i = 0, at = 0; i < 4; ++i) {
            for (int j = i; j < 4; ++j) {
                mParts[std::size_t(at++)] += weight * plane[i] * plane[j];
            }
        }
    }
    void Add(const PlaneSum& other)
    {
        std::ranges::transform(mParts, other.mParts, mParts.begin(), std::plus());
    }
    double Get(const BFVector3& p) const
    {
        const double x = p.x, y = p.y, z = p.z;
        const auto& [xx, xy, xz, xd, yy, yz, yd, zz, zd, dd] = mParts;
        return xx * x * x + yy * y * y + zz * z * z + dd + 2 * (xy * x * y + xz * x * z + yz * y * z) +
               2 * (xd * x + yd * y + zd * z);
    }

private:
    std::array<double, 10> mParts{};
};

class MeshThinner {
public:
    MeshThinner(const std::vector<ThinnedCorner>& corners, TriangleList faces)
        : mCorners(corners), mFaces(std::move(faces)), mAround(corners.size()), mSums(corners.size()),
          mAges(corners.size())
    {
        for (std::size_t i = 0; i < mFaces.size(); ++i) {
            const BFVector3 normal = GetNormal(mFaces[i]);
            const float area = std::sqrt(normal.LengthSquared());
            for (const int corner : mFaces[i]) {
                mAround[std::size_t(corner)].push_back(int(i));
                if (area > 0) {
                    const BFVector3 unit = normal / area;
                    const ThinnedCorner& c = mCorners[std::size_t(corner)];
                    mSums[std::size_t(corner)].Add(unit, -unit.Dot(c.position), area * c.weight);
                }
            }
        }
    }

    TriangleList Run(std::size_t most)
    {
        for (std::size_t i = 0; i < mCorners.size(); ++i) {
            for (const int neighbour : GetNeighbours(int(i))) {
                Propose(int(i), neighbour);
            }
        }
        std::size_t left = mFaces.size();
        while (left > most && !mProposals.empty()) {
            const Proposal proposal = mProposals.top();
            mProposals.pop();
            if (proposal.age == mAges[std::size_t(proposal.from)] + mAges[std::size_t(proposal.to)] &&
                !mAround[std::size_t(proposal.from)].empty() && CanMelt(proposal.from, proposal.to)) {
                left -= Melt(proposal.from, proposal.to);
            }
        }
        std::erase_if(mFaces, [](const auto& face) { return face[0] < 0; });
        return std::move(mFaces);
    }

private:
    struct Proposal {
        double cost;
        int from, to, age; // age: of both corners, to detect outdated proposals
        bool operator<(const Proposal& other) const { return cost > other.cost; }
    };

    BFVector3 GetNormal(const std::array<int, 3>& face) const
    {
        const auto at = [&](int i) { return mCorners[std::size_t(face[std::size_t(i)])].position; };
        return (at(1) - at(0)).Cross(at(2) - at(0));
    }

    std::vector<int> GetNeighbours(int corner) const
    {
        std::vector<int> neighbours;
        for (const int face : mAround[std::size_t(corner)]) {
            for (const int other : mFaces[std::size_t(face)]) {
                if (other != corner && std::ranges::find(neighbours, other) == neighbours.end()) {
                    neighbours.push_back(other);
                }
            }
        }
        return neighbours;
    }

    void Propose(int from, int to)
    {
        const ThinnedCorner &start = mCorners[std::size_t(from)], &end = mCorners[std::size_t(to)];
        if (start.crease != ThinnedCorner::kStays && (start.crease == 0 || start.crease == end.crease)) {
            constexpr double kShort = 3e-8; // prefers short edges among equals, so triangles stay compact
            PlaneSum sum = mSums[std::size_t(from)];
            sum.Add(mSums[std::size_t(to)]);
            const double length = BFVector3::DistanceSquared(start.position, end.position);
            mProposals.push({sum.Get(end.position) + kShort * start.weight * length, from, to,
                             mAges[std::size_t(from)] + mAges[std::size_t(to)]});
        }
    }

    // No triangle may flip over, and the surface must stay manifold.
    bool CanMelt(int from, int to) const
    {
        constexpr float kMostTurn = 0.2f; // cosine of the largest turn of a face
        int shared = 0;
        for (const int number : mAround[std::size_t(from)]) {
            std::array<int, 3> face = mFaces[std::size_t(number)];
            if (std::ranges::find(face, to) != face.end()) {
                ++shared;
                continue;
            }
            const BFVector3 before = GetNormal(face);
            std::ranges::replace(face, from, to);
            const BFVector3 after = GetNormal(face);
            if (before.Dot(after) < kMostTurn * std::sqrt(before.LengthSquared() * after.LengthSquared())) {
                return false;
            }
        }
        const std::vector<int> own = GetNeighbours(from), others = GetNeighbours(to);
        return std::ranges::count_if(own, [&](int corner) {
                   return std::ranges::find(others, corner) != others.end();
               }) == shared;
    }

    std::size_t Melt(int from, int to) // returns the number of removed triangles
    {
        std::size_t gone = 0;
        for (const int number : std::exchange(mAround[std::size_t(from)], {})) {
            std::array<int, 3>& face = mFaces[std::size_t(number)];
            if (std::ranges::find(face, to) != face.end()) {
                for (const int corner : face) {
                    std::erase(mAround[std::size_t(corner)], number);
                }
                face[0] = -1;
                ++gone;
            } else {
                std::ranges::replace(face, from, to);
                mAround[std::size_t(to)].push_back(number);
            }
        }
        mSums[std::size_t(to)].Add(mSums[std::size_t(from)]);
        ++mAges[std::size_t(to)];
        for (const int neighbour : GetNeighbours(to)) {
            Propose(to, neighbour);
            Propose(neighbour, to);
        }
        return gone;
    }

    const std::vector<ThinnedCorner>& mCorners;
    TriangleList mFaces;
    std::vector<std::vector<int>> mAround; // the faces of each corner
    std::vector<PlaneSum> mSums;
    std::vector<int> mAges;
    std::priority_queue<Proposal> mProposals;
};

} // namespace

TriangleList ThinOut(const std::vector<ThinnedCorner>& corners, TriangleList faces, std::size_t most)
{
    return MeshThinner(corners, std::move(faces)).Run(most);
}
