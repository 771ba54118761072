#pragma once

#include "common/code/core/BFBufferPool.h"
#include "common/code/core/BFTypedValues.h"

#include <span>

// Up to 65535 bytes in a message, held in a buffer of the shared pool. An empty payload has no buffer.
class BFBinaryPayloadObject final
    : public BFTypedValue<BFBinaryPayloadObject, 58, BFRef<BFBufferPool::Buffer>> {
public:
    static BFRef<BFBinaryPayloadObject> Create(std::span<const std::uint8_t> bytes = {});
    static BFRef<BFBinaryPayloadObject> Create(std::string_view bytes); // for the text of a string stream

    void* GetVoidPtr() const override { return mValue ? mValue->GetData() : nullptr; }
    const BFRef<BFBufferPool::Buffer>& GetBuffer() const { return mValue; }
};
