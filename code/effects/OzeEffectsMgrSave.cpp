// Saves and loads the weather, lasting effects, room lights and broken panes.
#include "code/effects/OzeEffectsMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/map/BFMapScene.h"

void OzeEffectsMgr::WriteBin(std::ostream& out) const
{
    WriteWeather(out);
    GetEffects().WriteBin(out);
    const auto& rooms = BFMapScene::Get()->GetRooms();
    WriteBytes(out, std::uint32_t(rooms.size()));
    for (const std::unique_ptr<BFRoom>& room : rooms) {
        WriteBytes(out, std::uint8_t(room->mLightState));
    }
    WriteGlass(out);
}

// Call this after the map is loaded and the mission is set up.
void OzeEffectsMgr::ReadBin(std::istream& in)
{
    ReadWeather(in);
    GetEffects().ReadBin(in);
    const auto& rooms = BFMapScene::Get()->GetRooms();
    if (ReadCount(in, 1) != rooms.size()) {
        in.setstate(std::ios::failbit); // saved on another map
        return;
    }
    for (const std::unique_ptr<BFRoom>& room : rooms) {
        room->SetLightState(ReadBytes<std::uint8_t>(in) != 0);
    }
    ReadGlass(in);
}
