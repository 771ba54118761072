#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <optional>

// An integer between two limits, changed in steps. The parent is notified when the player changes it.
class BFNumberBox : public BFContainer {
public:
    std::int32_t GetValue() const { return std::int32_t(GetUserValue()); }
    void SetLimits(std::int32_t lowest, std::int32_t highest, std::int32_t step = 1)
    {
        mLowest = lowest, mHighest = highest, mStep = step;
    }
    virtual void Step(int direction) // -1 or 1; ignored while disabled or at the limit
    {
        if (const auto next = GetNext(direction)) {
            Change(*next);
        }
    }
    bool OnArrowKey(int direction) override // left and right; at the limit they move the focus
    {
        const int step = direction == kArrowLeft ? -1 : 1;
        const bool isUsed = direction <= kArrowRight && GetNext(step);
        if (isUsed) {
            Step(step);
        }
        return isUsed;
    }

protected:
    template <class T> void ReadLimits(std::istream& in) // 16-bit, signed or unsigned
    {
        mLowest = ReadBytes<T>(in);
        mHighest = ReadBytes<T>(in);
        mStep = ReadBytes<T>(in);
    }
    std::optional<std::int32_t> GetNext(int direction) const
    {
        const std::int32_t next = GetValue() + direction * mStep;
        return IsEnabled() && next >= mLowest && next <= mHighest ? std::optional(next) : std::nullopt;
    }

    void Change(std::int32_t value)
    {
        SetUserValue(std::uint32_t(value));
        SendToParent(*this, *BFGameMessage::Create(kMsgUiValueChanged, GetId()));
    }

    std::int32_t mLowest = 0, mHighest = 1, mStep = 1;
};
