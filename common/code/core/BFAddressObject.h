#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFTypedValues.h"

// A machine's address in a message. It has no binary form, so messages with one never leave their machine.
class BFAddressObject final : public BFTypedValue<BFAddressObject, 57, BFAddress> {
public:
    const BFAddress* GetAddress() const override { return &mValue; }
};
