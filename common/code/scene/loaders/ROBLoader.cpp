/*
 * Expects a geometry list header and then the header of a non-empty model record, whose name, size
 * and version it hands to the inherited LoadPolygonalModel; a header that doesn't fit is logged
 * and gives a null reference.
 */
#include "common/code/scene/loaders/ROBLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

BFRef<BFModelNode> ROBLoader::LoadGeometry(std::istream& in)
{
    if (!ReadChunkHeader(in).IsGeometryList()) {
        BFErrorRecord("ROBLoader::LoadGeometry") << "Error loading geometry chunk header\n";
        return {};
    }
    // Discarded, but it must be read to bring the stream to the model's header.
    ReadBytes<std::uint32_t>(in);
    const BFChunkHeader header = ReadChunkHeader(in);
    if (header.type != kModelRecordChunk) {
        BFErrorRecord("ROBLoader::LoadGeometry") << "BFPolygonalModel is not of type .ROB\n";
        return {};
    }
    if (header.size == 0) {
        BFErrorRecord("ROBLoader::LoadGeometry") << "BFPolygonalModel is of size 0.\n";
        return {};
    }
    return LoadPolygonalModel(in, header.name, header.size, header.version, true);
}
