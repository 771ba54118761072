#pragma once

#include "common/code/framework/BFGameMessage.h"

// The content of kMsgGasExposure.
struct HumanEventData {
    bool ReadFromMessage(const BFGameMessage& message)
    {
        return message.Read(mHuman, mSource, mPosition, mLevel, mInnerRadius, mMiddleRadius, mOuterRadius,
                            mDuration);
    }

    std::int32_t mHuman = -1, mSource = -1;
    BFVector3 mPosition; // centre of the cloud
    std::uint8_t mLevel = 0;
    float mInnerRadius = 0, mMiddleRadius = 0, mOuterRadius = 0;
    float mDuration = 0; // seconds
};
