#pragma once

#include "common/code/core/BFMemoryPool.h"
#include "common/code/core/BFSharedCount.h"

#include <algorithm>
#include <array>

// A text shared by several strings. Sizes are in characters.
template <class Character> struct BFTextValue {
    using Char = Character;

    BFSharedCount holders;
    std::uint32_t capacity = 0; // buffer size, including the terminating zero
    std::uint32_t length = 0;
    Char* text = nullptr;
};

// The memory behind one string class: pooled values with buffers of four size classes. A text that is too
// long for them, or whose size class is used up, gets a buffer from the heap.
template <class Value> class BFTextPool {
    using Char = typename Value::Char;

public:
    struct SizeClass {
        std::uint32_t size;
        std::uint32_t count;
    };

    BFTextPool(std::uint32_t valuesPerChunk, std::uint32_t chunks, const std::array<SizeClass, 4>& classes,
               std::string_view logText)
        : mValues(valuesPerChunk, chunks, 1, "BF_STRING_CLASS_NAME StringValue Pool"),
          mBuffers{BufferPool(classes[0]), BufferPool(classes[1]), BufferPool(classes[2]),
                   BufferPool(classes[3])}
    {
        if (BFMemoryLog::IsEnabled()) {
            for (const SizeClass& c : classes) {
                BFMemoryLog::WriteCreation(logText, sizeof(Char) * (sizeof(Char) * c.size + 4) * c.count);
            }
        }
    }

    Value* Take(std::size_t length) // an empty text with room for that many characters
    {
        Value* value = mValues.Allocate();
        const std::size_t size = length + 1;
        const auto fitting =
            std::ranges::find_if(mBuffers, [size](const BufferPool& pool) { return pool.GetSize() > size; });
        value->text = fitting == mBuffers.end() ? nullptr : fitting->Take();
        if (value->text) {
            value->capacity = fitting->GetSize();
        } else { // a capacity above the largest class marks a heap buffer
            value->capacity = std::uint32_t(std::max<std::size_t>(size, mBuffers.back().GetSize() + 1));
            value->text = new Char[value->capacity];
        }
        *value->text = 0;
        value->length = 0;
        return value;
    }

    void Return(Value* value)
    {
        const auto home = std::ranges::find(mBuffers, value->capacity, &BufferPool::GetSize);
        if (home == mBuffers.end()) {
            delete[] value->text;
        } else {
            home->Return(value->text);
        }
        mValues.Free(value);
    }

private:
    // The buffers of one size class, from one allocation.
    class BufferPool {
    public:
        explicit BufferPool(const SizeClass& c)
            : mSize(c.size), mCharacters(std::make_unique<Char[]>(std::size_t(c.size) * c.count))
        {
            mFree.reserve(c.count);
            for (std::size_t i = c.count; i-- > 0;) {
                mFree.push_back(&mCharacters[i * mSize]);
            }
        }
        std::uint32_t GetSize() const { return mSize; }
        Char* Take() // null when all are in use
        {
            const std::scoped_lock lock(mLock);
            if (mFree.empty()) {
                return nullptr;
            }
            Char* buffer = mFree.back();
            mFree.pop_back();
            return buffer;
        }
        void Return(Char* buffer)
        {
            const std::scoped_lock lock(mLock);
            mFree.push_back(buffer);
        }

    private:
        BFSpinLock mLock;
        std::uint32_t mSize;
        std::unique_ptr<Char[]> mCharacters;
        std::vector<Char*> mFree;
    };

    BFMemoryPool<Value> mValues;
    std::array<BufferPool, 4> mBuffers;
};
