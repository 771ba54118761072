#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/particles/BFParticleMesh.h"

// Rays from a rectangle on the floor towards one on the ceiling, such as sunbeams in dust or falling streaks.
// Noise varies their position and shape, optionally over time. Copies of trees omit them.
class BFRayBundleNode : public BFGroupNode {
public:
    enum Flags : std::uint32_t { // what changes over time
        kSize = 1,
        kLength = 2,
        kFoot = 4,
        kTop = 8,
        kAlpha = 0x10,
        kFadesEndOn = 0x20 // fades rays that point at the eye
    };
    enum Pattern : std::uint32_t { kGrid, kScatter, kDisc, kStaggered };
    struct Noise {
        float amplitude, frequency;
    };
    struct Settings { // in file order
        float baseWidth, baseDepth, topWidth, topDepth;
        float tiltX, tiltY; // radians
        float height;       // distance from the floor to the ceiling
        float length;
        Noise lengthNoise;
        float size;
        Noise sizeNoise, footNoise, topNoise;
        float alpha; // 0 to 1
        Noise alphaNoise;
        std::uint32_t firstColour, secondColour; // ARGB
        Pattern pattern;
        std::uint16_t countX, countY;
    };
    struct Ray { // rotates and moves with the node, but isn't scaled
        BFVector3 foot, direction;
        float length, size;
        std::uint32_t firstColour, secondColour;
    };

    BFRayBundleNode() : BFGroupNode(kRayBundleNode) {}

    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    bool Rebuild(std::uint32_t flags, const Settings& settings); // false if a mesh can't hold that many rays
    const std::vector<Ray>& GetRays() const { return mRays; }
    void Draw(BFCamera& camera, int category) override;
    void Animate(float time, const BFVector3& eye); // in seconds; steps back in time change nothing

protected:
    BFRef<BFGroupNode> Copy() override;
    BFRef<BFXformObject> CloneForTree() override { return {}; }
    void ComputeWorldBounds() override;

private:
    struct Spot { // positions on the floor and on the ceiling, from 0 to 1
        float u, v, topU, topV;
    };
    void CreateMesh();
    void FillMesh();
    void PlaceSpots();
    void Shape(Ray& ray, Spot spot) const;
    void Colour(Ray& ray, const BFVector3& eye) const;

    std::uint32_t mFlags = 0;
    Settings mSettings{};
    BFString mTexture;
    std::vector<Spot> mSpots;
    std::vector<Ray> mRays;
    BFRef<BFParticleMesh> mMesh; // draws the rays; null without a renderer
    float mLastUpdate = -1;
    float mTime = 0; // drives the noise
};
