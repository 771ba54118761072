#pragma once

#include "common/code/scene/geometry/BFGeometry.h"

// Changes a piece of geometry each time before it is drawn, as animated textures do.
class BFGeometryEffect {
public:
    virtual ~BFGeometryEffect() = default;
    virtual void Update() = 0;
    virtual std::unique_ptr<BFGeometryEffect> CopyTo(BFGeometry& geometry) const = 0; // may be null
};

// Geometry of models.
class BFModelGeometry : public BFGeometry {
public:
    enum Option : std::uint32_t { // of the model's maker
        kOrdinary = 2,            // an actor with other parts is marked
        kUnlit = 4,               // white whatever the light
        kCastsNoShadow = 0x10,
        kReceivesProjections = 0x20, // of the kind that not everything does
        kMirrorOnly = 0x40,          // never shows itself, only what it mirrors
        kNestedMirror = 0x80         // shows little; see SceneImage
    };
    enum Omission : std::uint32_t { // data that need not be there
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
    DetachEffect(const BFGeometryEffect& effect); // may be called by its Update
    void UpdateAttachedEffects() override;

protected:
    BFModelGeometry(Kind kind, std::uint32_t omissions);
    BFModelGeometry(const BFModelGeometry& source, std::uint32_t shareMask);

private:
    std::vector<std::unique_ptr<BFGeometryEffect>> mEffects;
};
