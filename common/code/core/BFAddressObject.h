#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFTypedValues.h"

// A machine's address in a message. It has no binary form: messages with one stay on their machine.
class BFAddressObject final : public BFTypedValue<BFAddressObject, 57, BFAddress> {
public:
    const BFAddress* GetAddress() const override { return &mValue; }
};
