#pragma once

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFString.h"

#include <algorithm>
#include <vector>

// A hash table of objects by their exact names. Its size is fixed; a full index refuses further names.
template <class T> class BFNameIndex {
public:
    explicit BFNameIndex(std::uint32_t slotCount) : mSlots(slotCount) {}

    void Clear() { std::ranges::fill(mSlots, Slot{}); }
    bool Insert(const BFString& name, T* value)
    {
        Slot* const slot = FindSlot(Hash(name), BFString());
        if (slot) {
            *slot = {name, value};
        } else {
            BFErrorRecord("BFNameIndex::Insert") << "No room for " << name << '\n';
        }
        return slot;
    }
    void Remove(const BFString& name)
    {
        if (Slot* const slot = FindSlot(Hash(name), name)) {
            *slot = {};
        }
    }
    T* Find(const BFString& name) const // null when it is absent
    {
        const Slot* const slot = const_cast<BFNameIndex*>(this)->FindSlot(Hash(name), name);
        return slot ? slot->value : nullptr;
    }

private:
    struct Slot {
        BFString name;
        T* value = nullptr;
    };

    std::uint32_t Hash(const BFString& name) const
    {
        std::uint32_t sum = 0;
        for (const char letter : name.View()) {
            sum += std::uint32_t(letter);
        }
        return std::uint32_t(name.View().size()) * sum % std::uint32_t(mSlots.size());
    }
    Slot* FindSlot(std::uint32_t start, const BFString& name) // probes all slots: removals leave gaps
    {
        for (std::size_t i = 0; i < mSlots.size(); ++i) {
            Slot& slot = mSlots[(start + i) % mSlots.size()];
            if (slot.name == name) {
                return &slot;
            }
        }
        return nullptr;
    }

    std::vector<Slot> mSlots;
};
