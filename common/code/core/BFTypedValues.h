/*
 * Declares the small reference-counted objects that wrap one value each. BFTypedValue holds the
 * value and handles creation, recycling, class number, binary form and printing, while each class
 * below overrides the one getter of BFStreamable that suits its type. Code that holds a plain
 * BFStreamable can look at GetClassID before choosing a getter, since the other getters do not
 * convert the value.
 */
#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

#include <array>

// The values that messages carry. BFInt::Create(5) takes an object from the pool of its class; dropping the
// last reference returns it. The .cpp defines how each class is written and printed.
template <class Self, std::uint16_t kID, class T> class BFTypedValue : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = kID;
    // With no argument the value is zero, false, null or empty, ready to be filled by ReadBin.
    static BFRef<Self> Create(const T& value = T());

    std::uint16_t GetClassID() const override { return kID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
    void Print(std::ostream& out) const override;

protected:
    void Recycle() override;

    T mValue{};
};

// Each class passes itself as Self, so that Create returns a reference to it and Recycle finds its
// pool.
class BFBool final : public BFTypedValue<BFBool, 1, bool> {
public:
    bool GetBool() const override { return mValue; }
};

class BFChar final : public BFTypedValue<BFChar, 4, std::int8_t> {
public:
    std::int8_t GetChar() const override { return mValue; }
};

class BFUChar final : public BFTypedValue<BFUChar, 5, std::uint8_t> {
public:
    std::uint8_t GetUChar() const override { return mValue; }
};

class BFShort final : public BFTypedValue<BFShort, 6, std::int16_t> {
public:
    std::int16_t GetShort() const override { return mValue; }
};

class BFUShort final : public BFTypedValue<BFUShort, 7, std::uint16_t> {
public:
    std::uint16_t GetUShort() const override { return mValue; }
};

class BFInt final : public BFTypedValue<BFInt, 8, std::int32_t> {
public:
    std::int32_t GetInt() const override { return mValue; }
};

class BFUInt final : public BFTypedValue<BFUInt, 9, std::uint32_t> {
public:
    std::uint32_t GetUInt() const override { return mValue; }
};

class BFFloat final : public BFTypedValue<BFFloat, 12, float> {
public:
    float GetFloat() const override { return mValue; }
};

class BFFloat2 final : public BFTypedValue<BFFloat2, 13, std::array<float, 2>> {
public:
    // Points into the object, so it is valid only while a reference is held.
    const float* GetFloat2() const override { return mValue.data(); }
};

class BFFloat3 final : public BFTypedValue<BFFloat3, 14, std::array<float, 3>> {
public:
    const float* GetFloat3() const override { return mValue.data(); }
};

class BFFloat4 final : public BFTypedValue<BFFloat4, 15, std::array<float, 4>> {
public:
    const float* GetFloat4() const override { return mValue.data(); }
};

class BFStr final : public BFTypedValue<BFStr, 17, BFString> {
public:
    const char* GetString() const override { return mValue.GetText(); }
};

class BFInt64 final : public BFTypedValue<BFInt64, 18, std::int64_t> {
public:
    std::int64_t GetInt64() const override { return mValue; }
};

class BFVoidPtr final : public BFTypedValue<BFVoidPtr, 19, void*> {
public:
    // The address is never written to a stream, so an object filled by ReadBin keeps the pointer
    // it had.
    void* GetVoidPtr() const override { return mValue; }
};
