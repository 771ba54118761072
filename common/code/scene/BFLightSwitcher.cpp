#include "common/code/scene/BFLightSwitcher.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/BFMapScene.h"

bool BFLightSwitcher::ReadBin(std::istream& in, const BFMapScene& scene)
{
    ReadBytes<std::uint32_t>(in); // the version
    mName.ReadBin(in);
    const std::uint32_t count = ReadCount(in, sizeof(std::uint32_t)); // of an empty name
    for (std::uint32_t i = 0; i < count; ++i) {
        BFString name;
        name.ReadBin(in);
        if (BFRoom* room = scene.FindRoomByName(name)) {
            mRooms.push_back(room);
        }
    }
    ReadBytes(in, mTiming);
    return bool(in);
}
