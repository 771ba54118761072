#pragma once

#include <cstdint>
#include <map>

// Values by name, or by another key, in ascending order. Names sort by their bytes, so case matters.
template <class Key, class Value> class BFMap {
public:
    using Iterator = typename std::map<Key, Value>::iterator;
    using ConstIterator = typename std::map<Key, Value>::const_iterator;
    using value_type = std::pair<const Key, Value>; // standard names, required by algorithms
    using const_iterator = ConstIterator;

    Iterator Insert(const Key& key, Value value) // for an existing key: keeps its value and returns End
    {
        const auto [place, added] = mItems.try_emplace(key, std::move(value));
        return added ? place : End();
    }
    bool Remove(const Key& key) { return mItems.erase(key) > 0; }
    void Clear() { mItems.clear(); }

    Iterator FindByName(const Key& key) { return mItems.find(key); } // End when there is none
    ConstIterator FindByName(const Key& key) const { return mItems.find(key); }
    std::uint32_t GetCount() const { return std::uint32_t(mItems.size()); }
    bool IsEmpty() const { return mItems.empty(); }

    Iterator Begin() { return mItems.begin(); }
    Iterator End() { return mItems.end(); }
    ConstIterator Begin() const { return mItems.begin(); }
    ConstIterator End() const { return mItems.end(); }
    Iterator begin() { return Begin(); } // for range loops
    Iterator end() { return End(); }
    ConstIterator begin() const { return Begin(); }
    ConstIterator end() const { return End(); }

private:
    std::map<Key, Value> mItems;
};
