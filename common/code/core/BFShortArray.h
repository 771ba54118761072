#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

// An array for short lists. Unlike BFArray, it has exactly the capacity asked for.
template <class T> class BFShortArray {
public:
    using value_type = T; // standard names, required by algorithms and test matchers
    using const_iterator = typename std::vector<T>::const_iterator;

    std::uint32_t GetSize() const { return std::uint32_t(mItems.size()); }
    std::uint32_t GetCapacity() const { return mCapacity; }
    bool IsEmpty() const { return mItems.empty(); }

    void SetSize(std::uint32_t count)
    {
        mItems.resize(count);
        mCapacity = std::max(mCapacity, count);
    }

    void SetCapacity(std::uint32_t count) // drops items that no longer fit
    {
        if (count < GetSize()) {
            mItems.resize(count);
        }
        if (count < mCapacity) {
            mItems.shrink_to_fit();
        }
        mItems.reserve(count);
        mCapacity = count;
    }

    void Append(T value)
    {
        mItems.push_back(std::move(value));
        mCapacity = std::max(mCapacity, GetSize());
    }

    std::uint32_t RemoveAt(std::uint32_t index) // returns the number left
    {
        if (index < GetSize()) {
            mItems.erase(mItems.begin() + index);
        }
        return GetSize();
    }

    T& operator[](std::uint32_t index) { return mItems[index]; }
    const T& operator[](std::uint32_t index) const { return mItems[index]; }
    auto begin() { return mItems.begin(); }
    auto end() { return mItems.end(); }
    auto begin() const { return mItems.begin(); }
    auto end() const { return mItems.end(); }

private:
    std::vector<T> mItems;
    std::uint32_t mCapacity = 0;
};
