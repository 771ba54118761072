#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFMatrix3.h"
#include "common/code/core/BFPlane.h"
#include "common/code/scene/geometry/BFRevision.h"

#include <array>
#include <iosfwd>
#include <memory>
#include <tuple>
#include <vector>

using BFIndexedFace = std::array<std::uint16_t, 3>; // vertex indices

// Types of geometry data, with the values used in files.
enum BFChannelType : std::uint32_t {
    kPositions, // for geometry without a vertex pool
    kSecondPositions,
    kPoolLink,    // no data: positions come from the model's pool
    kPoolIndices, // indices into the model's pool
    kNormals,
    kColours,
    kPackedColours, // colours as ARGB, for the renderer
    kTextureSets,   // each has coordinates for all vertices
    kFaces,
    kFacePlanes,
    kParticleSizes,
    kParticleSpins, // cosine and sine of the rotation on the screen, and the size
    kTriangleCentres,
    kParticleRotations,
    kStripLengths,
    kParticleFrames, // for animated textures
    kParticleVelocities,
    kStripIndices,
    kFirstWords, // not stored in files, like kSecondWords
    kSecondWords,
    kTrailWords = 22,
    kTrailSecondWords
};

struct BFNoChannel {};
using BFChannelElements =
    std::tuple<BFVector3, BFVector3, BFNoChannel, std::uint16_t, BFVector3, BFColor, std::uint32_t,
               std::vector<BFVector2>, BFIndexedFace, BFPlane, float, BFVector3, BFVector3, BFMatrix3,
               std::uint16_t, std::uint8_t, BFVector3, std::uint32_t, std::uint32_t, std::uint32_t,
               BFNoChannel, BFNoChannel, std::uint32_t, std::uint32_t>;
template <BFChannelType type> using BFChannelElement = std::tuple_element_t<type, BFChannelElements>;

// Data of one type for a piece of geometry, which copies of the geometry may share.
class BFGeometryChannel {
public:
    explicit BFGeometryChannel(BFChannelType type) : mType(type) {}
    virtual ~BFGeometryChannel() = default;

    BFChannelType GetType() const { return mType; }
    bool IsPerVertex() const;
    BFRevision mRevision;

    virtual std::shared_ptr<BFGeometryChannel> Clone() const = 0;
    virtual void Resize(std::size_t count) = 0; // resizes each texture set
    virtual bool ReadBinary(std::istream& in) = 0;
    virtual void WriteBinary(std::ostream& out) const = 0;

private:
    BFChannelType mType;
};

template <BFChannelType type> class BFDataChannel final : public BFGeometryChannel {
public:
    BFDataChannel() : BFGeometryChannel(type) {}

    std::shared_ptr<BFGeometryChannel> Clone() const override;
    void Resize(std::size_t count) override;
    bool ReadBinary(std::istream& in) override;
    void WriteBinary(std::ostream& out) const override;

    std::vector<BFChannelElement<type>> mItems;
};

std::shared_ptr<BFGeometryChannel> CreateGeometryChannel(std::uint32_t type); // null for an unknown type
