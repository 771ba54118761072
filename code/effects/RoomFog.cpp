#include "code/effects/RoomFog.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFRoom.h"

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
        mViews.fill({mOfMap});
    }
}

RoomFog::Fog RoomFog::GetFogOf(const BFRoom& room, const Fog& shown) const
{
    const BFRoom::Fog& fog = room.mFog;
    if (fog.isOfMap) {
        return mOfMap;
    }
    const auto& [red, green, blue] = fog.colour;
    if (!fog.isOn) { // the room's own density may equal the current one, which would leave the fog on
        return {false, shown.colour, 0};
    }
    return {true, {float(red) / 255, float(green) / 255, float(blue) / 255, 1}, fog.density};
}

void RoomFog::UpdateFog(std::size_t view, const BFRoom* room)
{
    if (!mOfMap.isOn || !room) {
        return;
    }
    float& last = mViews[view].time;
    const float now = BFClockMgr::Get()->GetTime();
    const float most = last == 0 ? std::numeric_limits<float>::max() : now - last; // a full change takes 1 s
    last = now;
    Approach(view, GetFogOf(*room, mViews[view].shown), most);
}

void RoomFog::Approach(std::size_t view, const Fog& aim, float most)
{
    Fog& shown = mViews[view].shown;
    const BFColor from = shown.colour, to = aim.colour;
    const float change = std::max({std::abs(to.red - from.red), std::abs(to.green - from.green),
                                   std::abs(to.blue - from.blue), std::abs(aim.density - shown.density)});
    if (change == 0) {
        return;
    }
    if (change > most) {
        const float part = most / change;
        shown.colour = (1 - part) * from + part * to;
        shown.density += part * (aim.density - shown.density);
        shown.isOn = shown.density > 0;
    } else {
        shown = aim;
    }
    const auto toByte = [](float value) { return int(std::lrint(255 * value)); };
    const BFColor& colour = shown.colour;
    OzeDisplayMgr::Get()->SetFog(int(view), shown.isOn, toByte(colour.red), toByte(colour.green),
                                 toByte(colour.blue), mNear, mFar, shown.density);
}
