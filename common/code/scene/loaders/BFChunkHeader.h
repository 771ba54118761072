#pragma once

#include "common/code/core/BFString.h"

// Types of chunks in map, model and animation files.
enum BFChunkType : std::uint32_t {
    kPortalChunk = 0,
    kLightChunk = 1,
    kMaterialChunk = 2,
    kModelChunk = 3,
    kGeometryListChunk = 7,
    kMaterialListChunk = 8,
    kPortalListChunk = 9,
    kObjectListChunk = 10,
    kNodeTreeChunk = 10,
    kRoomListChunk = 11,
    kRoomChunk = 12,
    kLightListChunk = 13,
    kModelRecordChunk = 35,
    kTextureChunk = 38,
    kPolygonOccluderChunk = 41,
    kRectangleOccluderChunk = 42,
    kTrapezoidOccluderChunk = 44,
    kFogVolumeChunk = 56,
    kLightDecalChunk = 57,
    kOtherGeometryListChunk = 59
};

// Precedes the data of each chunk.
struct BFChunkHeader {
    std::uint32_t size = 0; // size of the data in bytes
    std::uint32_t type = 0;
    std::uint32_t version = 0;
    BFString name;

    bool IsGeometryList() const
    {
        return (type == kGeometryListChunk || type == kOtherGeometryListChunk) && size != 0;
    }
};

BFChunkHeader ReadChunkHeader(std::istream& in);
constexpr std::uint32_t kSmallestChunk = 12; // a header without a name

void SkipBytes(std::istream& in, std::uint64_t count); // sets failbit if fewer bytes are left

// Reads the whole file into memory, so that skipping is cheap. False if there is no such file.
bool OpenModelFile(const BFString& path, std::istringstream& in);
