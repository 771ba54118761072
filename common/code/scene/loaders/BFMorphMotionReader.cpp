#include "common/code/scene/loaders/BFMorphMotionReader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

#include <sstream>

std::shared_ptr<MorphMotion> BFMorphMotionReader::Load(const BFString& name, std::uint16_t id, bool search)
{
    BFString path = name;
    std::istringstream in;
    if ((search && !BFFileSystem::Get().FindFile(name, path)) || !OpenModelFile(path, in)) {
        return nullptr;
    }
    auto motion = std::make_shared<MorphMotion>();
    motion->id = id;
    motion->name = path.GetBaseName();
    SkipBytes(in, 3); // an unused word and flag
    const auto count = ReadBytes<std::uint16_t>(in);
    return in && motion->ReadCurves(in, count) ? motion : nullptr;
}
