#include "common/code/scene/map/BFLightSwitcher.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFRandom.h"
#include "common/code/scene/map/BFMapScene.h"

namespace {

float Draw(float duration, float random)
{
    return duration + BFRandom::GetShared().GetFloatInRange(0, random);
}

} // namespace

bool BFLightSwitcher::ReadBin(std::istream& in, const BFMapScene& scene)
{
    ReadBytes<std::uint32_t>(in); // the version
    mName.ReadBin(in);
    const std::uint32_t count = ReadCount(in, sizeof(std::uint32_t)); // size of an empty name
    for (std::uint32_t i = 0; i < count; ++i) {
        BFString name;
        name.ReadBin(in);
        if (BFRoom* room = scene.FindRoomByName(name)) {
            mRooms.push_back(room);
        }
    }
    ReadBytes(in, mTiming);
    mTiming.endState &= 1;
    return bool(in);
}

void BFLightSwitcher::WriteBin(std::ostream& out) const
{
    constexpr std::uint32_t kSwitcher = 0, kVersion = 2;
    WriteBytes(out, kSwitcher); // read by the loader
    WriteBytes(out, kVersion);
    mName.WriteBin(out);
    WriteBytes(out, std::uint32_t(mRooms.size()));
    for (const BFRoom* room : mRooms) {
        room->GetName().WriteBin(out);
    }
    WriteBytes(out, mTiming);
}

bool BFLightSwitcher::ReadState(std::istream& in)
{
    mLightState = ReadBytes<std::uint32_t>(in) & 1;
    ReadBytes(in, mNextSwitch);
    ReadBytes(in, mNextPeriod);
    mIsActive = ReadBytes<std::uint8_t>(in) != 0;
    return bool(in);
}

void BFLightSwitcher::WriteState(std::ostream& out) const
{
    WriteBytes(out, mLightState);
    WriteBytes(out, mNextSwitch);
    WriteBytes(out, mNextPeriod);
    WriteBytes(out, std::uint8_t(mIsActive));
}

void BFLightSwitcher::Start(float now)
{
    mIsActive = true;
    mNextSwitch = now + Draw(mTiming.stateDuration[0], mTiming.stateRandom[0]);
    mNextPeriod = now + Draw(mTiming.activePeriod, mTiming.activeRandom);
    SetLightState(0);
}

void BFLightSwitcher::Update(float now)
{
    if (mTiming.pausePeriod > 0 && now >= mNextPeriod) {
        if (mIsActive) {
            SetLightState(mTiming.endState);
            mNextPeriod += Draw(mTiming.pausePeriod, mTiming.pauseRandom);
        } else {
            mNextSwitch = now;
            mNextPeriod += Draw(mTiming.activePeriod, mTiming.activeRandom);
        }
        mIsActive = !mIsActive;
    }
    if (mIsActive && now >= mNextSwitch) {
        SetLightState(1 - mLightState);
        mNextSwitch += Draw(mTiming.stateDuration[mLightState], mTiming.stateRandom[mLightState]);
    }
}

void BFLightSwitcher::SetLightState(std::uint32_t state)
{
    mLightState = state;
    for (BFRoom* room : mRooms) {
        room->SetLightState(state);
    }
}
