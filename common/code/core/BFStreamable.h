#pragma once

#include "common/code/core/BFCounted.h"

#include <iosfwd>

class BFAddress;

// Base of everything that streams and messages carry, and of managers and data files. BFClassUtils recreates
// received objects from their class id; some managers and files share an id. A getter for a type that the
// object doesn't hold returns a fill pattern (GetBool true, pointers null), never a conversion.
class BFStreamable : public BFCounted {
public:
    virtual std::uint16_t GetClassID() const = 0;
    virtual void ReadBin(std::istream& in);
    virtual void WriteBin(std::ostream& out) const;
    virtual void Print(std::ostream& out) const;

    virtual void* GetVoidPtr() const { return nullptr; }
    virtual bool GetBool() const { return true; }
    virtual std::int8_t GetChar() const { return std::int8_t(0xCD); }
    virtual std::uint8_t GetUChar() const { return 0xCD; }
    virtual std::int16_t GetShort() const { return std::int16_t(0xCDCD); }
    virtual std::uint16_t GetUShort() const { return 0xCDCD; }
    virtual std::int32_t GetInt() const { return std::int32_t(0xCDCDCDCD); }
    virtual std::uint32_t GetUInt() const { return 0xCDCDCDCD; }
    virtual std::int64_t GetInt64() const { return std::int64_t(0xCDCDCDCDCDCDCDCD); }
    virtual double GetDouble() const { return 14829735431805717965.0; }
    virtual float GetFloat() const { return 3452816896.0f; }
    virtual const char* GetString() const { return nullptr; }
    virtual const float* GetFloat2() const { return nullptr; }
    virtual const float* GetFloat3() const { return nullptr; }
    virtual const float* GetFloat4() const { return nullptr; }
    virtual const BFAddress* GetAddress() const { return nullptr; }
};
