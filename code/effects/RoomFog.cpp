#include "code/effects/RoomFog.h"

#include "code/simulation/SimPlayerEyes.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/simcore/BFSimRoom.h"

void RoomFog::RegisterFogHandlers()
{
    static constexpr BFHandlerRow<RoomFog> kRows[] = {
        {kMsgSetFog, &RoomFog::HandleFog},
    };
    RegisterHandlers(*this, kRows);
}

void RoomFog::HandleFog(const BFGameMessage& message)
{
    std::uint32_t red = 0, green = 0, blue = 0;
    if (message.Read(mOfMap.isOn, red, green, blue, mNear, mFar, mOfMap.density)) {
        mOfMap.colour = {float(red) / 255, float(green) / 255, float(blue) / 255, 1};
        mShown = mOfMap;
        mTime = 0;
    }
}

RoomFog::Fog RoomFog::GetFogOf(const BFRoom& room) const
{
    const BFRoom::Fog& fog = room.mFog;
    if (fog.isOfMap) {
        return mOfMap;
    }
    const auto& [red, green, blue] = fog.colour;
    return {fog.isOn,
            fog.isOn ? BFColor{float(red) / 255, float(green) / 255, float(blue) / 255, 1} : mShown.colour,
            fog.density};
}

void RoomFog::UpdateFog()
{
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(0);
    const BFSimRoom* const room = player ? player->GetRoom() : nullptr;
    if (!mOfMap.isOn || !room || !room->mRoom) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    const float most = mTime == 0 ? std::numeric_limits<float>::max() : now - mTime; // a whole step a second
    mTime = now;
    Approach(GetFogOf(*room->mRoom), most);
}

void RoomFog::Approach(const Fog& aim, float most)
{
    const BFColor from = mShown.colour, to = aim.colour;
    const float change = std::max({std::abs(to.red - from.red), std::abs(to.green - from.green),
                                   std::abs(to.blue - from.blue), std::abs(aim.density - mShown.density)});
    if (change == 0) {
        return;
    }
    if (change > most) {
        const float part = most / change;
        mShown.colour = (1 - part) * from + part * to;
        mShown.density += part * (aim.density - mShown.density);
        mShown.isOn = mShown.density > 0;
    } else {
        mShown = aim;
    }
    const auto toByte = [](float value) { return int(std::lrint(255 * value)); };
    const BFColor& colour = mShown.colour;
    OzeDisplayMgr::Get()->SetFog(0, mShown.isOn, toByte(colour.red), toByte(colour.green),
                                 toByte(colour.blue), mNear, mFar, mShown.density);
}
