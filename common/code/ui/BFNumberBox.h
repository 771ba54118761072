#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFContainer.h"

#include <optional>

// Holds a whole number between two limits, which goes up and down in steps.
class BFNumberBox : public BFContainer {
public:
    std::int32_t GetValue() const { return std::int32_t(GetUserValue()); }
    void SetLimits(std::int32_t lowest, std::int32_t highest) { mLowest = lowest, mHighest = highest; }
    virtual void Step(int direction) = 0; // -1 or 1; not while it is disabled, nor beyond the limits

protected:
    template <class T> void ReadLimits(std::istream& in) // of 16 bits, with a sign or without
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

    std::int32_t mLowest = 0, mHighest = 1, mStep = 1;
};
