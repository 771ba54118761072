#pragma once

#include <cstdint>
#include <deque>

// A FIFO queue that grows as needed. Items can also be removed from the middle.
template <class T> class BFKTPQueue {
public:
    void PushBack(T item) { mItems.push_back(std::move(item)); }
    void PopFront() { mItems.pop_front(); }
    void Clear() { mItems.clear(); }
    T& Front() { return mItems.front(); }
    const T& Front() const { return mItems.front(); }
    bool IsEmpty() const { return mItems.empty(); }
    std::uint32_t GetCount() const { return std::uint32_t(mItems.size()); }
    auto begin() { return mItems.begin(); }
    auto end() { return mItems.end(); }
    auto begin() const { return mItems.begin(); }
    auto end() const { return mItems.end(); }
    // Returns the next item.
    auto Remove(typename std::deque<T>::iterator place) { return mItems.erase(place); }
    template <class Match> void RemoveIf(Match match) { std::erase_if(mItems, match); }

private:
    std::deque<T> mItems;
};
