#pragma once

#include <cstdint>
#include <iterator>
#include <list>

// An ordered list of objects that it doesn't own. An iterator stays valid until its own pointer is removed.
template <class T> class BFPointerList {
public:
    using Iterator = typename std::list<T*>::iterator;
    using ConstIterator = typename std::list<T*>::const_iterator;
    using value_type = T*; // standard names, required by algorithms and test matchers
    using const_iterator = ConstIterator;

    Iterator PushBack(T* value) { return mItems.insert(mItems.end(), value); }
    Iterator Append(T* value) { return PushBack(value); }
    Iterator Prepend(T* value) { return mItems.insert(mItems.begin(), value); }

    bool Remove(Iterator& place) // false if place is End; always sets it to End
    {
        if (place == End()) {
            return false;
        }
        mItems.erase(place);
        place = End();
        return true;
    }
    void RemoveAll() { mItems.clear(); }
    void CopyFrom(const BFPointerList& other) { mItems = other.mItems; }

    std::uint32_t GetCount() const { return std::uint32_t(mItems.size()); }
    bool IsEmpty() const { return mItems.empty(); }

    Iterator Begin() { return mItems.begin(); }
    Iterator End() { return mItems.end(); }
    Iterator GetLast() { return IsEmpty() ? End() : std::prev(End()); }
    Iterator begin() { return Begin(); } // for range loops
    Iterator end() { return End(); }
    ConstIterator begin() const { return mItems.begin(); }
    ConstIterator end() const { return mItems.end(); }

private:
    std::list<T*> mItems;
};
