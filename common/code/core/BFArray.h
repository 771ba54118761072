#pragma once

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFTypeText.h"

#include <algorithm>
#include <cassert>
#include <cstdint>
#include <vector>

// An array whose capacity grows in whole steps and shrinks only on request. Store flags as std::uint8_t.
template <class T> class BFArray {
    static_assert(!std::is_same_v<T, bool>);

public:
    using value_type = T; // standard names, required by algorithms and test matchers
    using const_iterator = typename std::vector<T>::const_iterator;

    static constexpr std::uint32_t kSmallestStep = std::max(1u, 16 / kBFElementSize<T>);

    explicit BFArray(std::uint32_t growStep = kSmallestStep, std::uint32_t count = 0)
        : mGrowStep(std::max(growStep, kSmallestStep))
    {
        if (growStep == 0) {
            BFErrorRecord("BFArray<" + BFTypeText(typeid(T)) + ">::__ctor", 246) << "add size is zero!\n";
        }
        if (count > 0) {
            SetSize(count);
        }
    }

    std::uint32_t GetSize() const { return std::uint32_t(mItems.size()); }
    std::uint32_t GetCapacity() const { return mCapacity; }
    bool IsEmpty() const { return mItems.empty(); }

    void SetSize(std::uint32_t count)
    {
        const std::uint32_t steps = count == 0 ? 1 : (count - 1) / mGrowStep + 1;
        Reserve(steps * mGrowStep); // counts whole steps, even if the vector reserves more
        mItems.resize(count);
    }

    void SetCapacity(std::uint32_t count) // 0, or at least kSmallestStep; drops items that no longer fit
    {
        count = count == 0 ? 0 : std::max(count, kSmallestStep);
        if (count == mCapacity) {
            return;
        }
        if (count < GetSize()) {
            mItems.resize(count);
        }
        if (count < mCapacity) {
            mItems.shrink_to_fit();
        }
        mItems.reserve(count);
        mCapacity = count;
    }

    std::uint32_t Append(T value)
    {
        const std::uint32_t index = GetSize();
        SetSize(index + 1);
        mItems[index] = std::move(value);
        return index;
    }

    std::uint32_t AddUnique(const T& value)
    {
        const int index = Find(value);
        return index < 0 ? Append(value) : std::uint32_t(index);
    }

    std::uint32_t InsertAt(std::uint32_t index, T value)
    {
        assert(index <= GetSize());
        Reserve(GetSize() + 1);
        mItems.insert(mItems.begin() + index, std::move(value));
        return index;
    }

    void RemoveAt(std::uint32_t index)
    {
        if (index < GetSize()) {
            mItems.erase(mItems.begin() + index);
        }
    }

    int Find(const T& value) const // -1 when there is none
    {
        const auto found = std::ranges::find(mItems, value);
        return found == mItems.end() ? -1 : int(found - mItems.begin());
    }

    T Get(std::uint32_t index) const { return index < GetSize() ? mItems[index] : T(); } // T() past the end
    T& operator[](std::uint32_t index) { return mItems[index]; }
    const T& operator[](std::uint32_t index) const { return mItems[index]; }
    std::vector<T>& Items() { return mItems; } // to iterate and sort; never resize it directly
    const std::vector<T>& Items() const { return mItems; }
    auto begin() { return mItems.begin(); }
    auto end() { return mItems.end(); }
    auto begin() const { return mItems.begin(); }
    auto end() const { return mItems.end(); }

private:
    void Reserve(std::uint32_t count)
    {
        mCapacity = std::max(mCapacity, count);
        if (mCapacity > mItems.capacity()) { // doubling keeps appending cheap even with small steps
            mItems.reserve(std::max<std::size_t>(mCapacity, mItems.capacity() * 2));
        }
    }

    std::vector<T> mItems;
    std::uint32_t mCapacity = 0;
    std::uint32_t mGrowStep;
};
