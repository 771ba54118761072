#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/particles/BFParticleMesh.h"

// Rays from a floor rectangle towards a ceiling one, such as sunbeams in dust or falling streaks. Noise moves
// and shapes them, and may do so with time. Copies of trees leave them out.
class BFRayBundleNode : public BFGroupNode {
public:
    enum Flags : std::uint32_t { // what changes with time
        kSize = 1,
        kLength = 2,
        kFoot = 4,
        kTop = 8,
        kAlpha = 0x10,
        kFadesEndOn = 0x20 // rays that point at the eye
    };
    enum Pattern : std::uint32_t { kGrid, kScatter, kDisc, kStaggered };
    struct Noise {
        float amplitude, frequency;
    };
    struct Settings { // as they follow each other in files
        float baseWidth, baseDepth, topWidth, topDepth;
        float tiltX, tiltY; // radians
        float height;       // of the ceiling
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
    struct Ray { // turns and moves with the node, but is not scaled
        BFVector3 foot, direction;
        float length, size;
        std::uint32_t firstColour, secondColour;
    };

    BFRayBundleNode() : BFGroupNode(kRayBundleNode) {}

    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    bool Rebuild(std::uint32_t flags, const Settings& settings); // false for more rays than a mesh can hold
    const std::vector<Ray>& GetRays() const { return mRays; }
    void Draw(BFCamera& camera, int category) override;
    void Animate(float time, const BFVector3& eye); // seconds; a time that goes back changes nothing

protected:
    BFRef<BFGroupNode> Copy() override;
    BFRef<BFXformObject> CloneForTree() override { return {}; }
    void ComputeWorldBounds() override;

private:
    struct Spot { // a place on the floor and the one on the ceiling, from 0 to 1 on each side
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
    BFRef<BFParticleMesh> mMesh; // shows them; null where nothing is drawn
    float mLastUpdate = -1;
    float mTime = 0; // of the noise
};
