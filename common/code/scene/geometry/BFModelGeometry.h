#pragma once

#include "common/code/scene/geometry/BFGeometry.h"

// Updates a piece of geometry each time before it is drawn, e.g. to animate its texture.
class BFGeometryEffect {
public:
    virtual ~BFGeometryEffect() = default;
    virtual void Update() = 0;
    virtual std::unique_ptr<BFGeometryEffect> CopyTo(BFGeometry& geometry) const = 0; // may be null
};

class BFModelGeometry : public BFGeometry {
public:
    enum Option : std::uint32_t { // set by the model's author
        kOrdinary = 2,            // actors with other parts get Actor::kMarkedMaterial
        kUnlit = 4,               // always white
        kCastsNoShadow = 0x10,
        kReceivesProjections = 0x20, // see BFProjectionClipper::kMarked
        kMirrorOnly = 0x40,          // invisible apart from its reflections
        kNestedMirror = 0x80         // uses the options for nested reflections
    };
    enum Omission : std::uint32_t { // data to leave out
        kNoNormals = 0x10,
        kNoColours = 0x20,
        kNoPackedColours = 0x40,
        kNoFaces = 0x100,
        kNoFacePlanes = 0x200
    };

    std::uint32_t mOptions = kOrdinary;

    bool IsUnlit() const override { return mOptions & kUnlit; }
    void AttachEffect(std::unique_ptr<BFGeometryEffect> effect);
    std::unique_ptr<BFGeometryEffect>
    DetachEffect(const BFGeometryEffect& effect); // may be called from its Update
    void UpdateAttachedEffects() override;

protected:
    BFModelGeometry(Kind kind, std::uint32_t omissions);
    BFModelGeometry(const BFModelGeometry& source, std::uint32_t shareMask);

private:
    std::vector<std::unique_ptr<BFGeometryEffect>> mEffects;
};
