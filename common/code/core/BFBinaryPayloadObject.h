#pragma once

#include "common/code/core/BFBufferPool.h"
#include "common/code/core/BFTypedValues.h"

#include <span>

// Bytes in a message, up to 65535, in a buffer of the shared pool. An empty one has no buffer.
class BFBinaryPayloadObject final
    : public BFTypedValue<BFBinaryPayloadObject, 58, BFRef<BFBufferPool::Buffer>> {
public:
    static BFRef<BFBinaryPayloadObject> Create(std::span<const std::uint8_t> bytes = {});
    static BFRef<BFBinaryPayloadObject> Create(std::string_view bytes); // of a string stream

    void* GetVoidPtr() const override { return mValue ? mValue->GetData() : nullptr; }
    const BFRef<BFBufferPool::Buffer>& GetBuffer() const { return mValue; }
};
