/*
 * Checks the binary form, the printed form, the getters and the pooling of the value classes. A
 * table drives the first test through writing, reading back and printing, with Make building the
 * object to read into. The payload tests cover streams that end early, oversized input and an
 * exhausted buffer pool.
 */
#include "common/code/core/BFTypedValues.h"
#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFBinaryPayloadObject.h"

#include <gtest/gtest.h>
#include <numeric>
#include <sstream>

namespace {

using Value = BFRef<BFStreamable>;

// Gives the Create functions of the classes one signature, so that a pointer to each fits in the
// table.
template <class T> Value Make()
{
    return T::Create();
}

std::string Write(const BFStreamable& value)
{
    std::ostringstream out;
    value.WriteBin(out);
    return out.str();
}

TEST(BFTypedValues, EachClassHasItsBinaryAndPrintedForm)
{
    using namespace std::string_literals;
    // Expected as a 16-bit length with the low byte first, then the data: 3, 0, 7, 8, 9.
    const std::uint8_t bytes[] = {7, 8, 9};
    const struct {
        std::uint16_t classID;
        Value value;
        Value (*make)();
        std::string binary;
        std::string printed;
    } kCases[] = {
        {1, BFBool::Create(true), Make<BFBool>, "\1", "[bool] 1\n"},
        {4, BFChar::Create('a'), Make<BFChar>, "a", "[char] a\n"},
        {5, BFUChar::Create('b'), Make<BFUChar>, "b", "[uchar] b\n"},
        {6, BFShort::Create(-2), Make<BFShort>, "\xfe\xff", "[short] -2\n"},
        {7, BFUShort::Create(20), Make<BFUShort>, "\x14\0"s, "[ushort] 20\n"},
        {8, BFInt::Create(-2), Make<BFInt>, "\xfe\xff\xff\xff", "[int] -2\n"},
        {9, BFUInt::Create(3), Make<BFUInt>, "\3\0\0\0"s, "[uint] 3\n"},
        {12, BFFloat::Create(1), Make<BFFloat>, "\x01\x80\x01", "[float] 1\n"},
        {13, BFFloat2::Create({1, 0}), Make<BFFloat2>, "\x01\x80\x01\0\0"s, "[float2] <1, 0>\n"},
        {14, BFFloat3::Create({0, 0, 1}), Make<BFFloat3>, "\0\0\0\0\x01\x80\x01"s, "[float3] <0, 0, 1>\n"},
        {15, BFFloat4::Create({0, 1, 0, 0}), Make<BFFloat4>, "\0\0\x01\x80\x01\0\0\0\0"s,
         "[float4] <0, 1, 0, 0>\n"},
        {17, BFStr::Create("abc"), Make<BFStr>, "\3\0\0\0abc"s, "[string] abc\n"},
        {18, BFInt64::Create((1LL << 32) + 2), Make<BFInt64>, "\1\0\0\0\2\0\0\0"s,
         "[int64] (*can't write yet*) \n"},
        {19, BFVoidPtr::Create(nullptr), Make<BFVoidPtr>, "", "[void*] 0\n"},
        {57, BFAddressObject::Create(BFAddress(8, 1, 255, 0x0A000001)), Make<BFAddressObject>, "",
         "[BFAddressObject] KTP Raw Address of 010.000.000.001 Physical Port: 1\n"},
        {58, BFBinaryPayloadObject::Create(), Make<BFBinaryPayloadObject>, "\0\0"s,
         "[BFBinaryPayloadObject] 0\n"},
        {58, BFBinaryPayloadObject::Create(bytes), Make<BFBinaryPayloadObject>, "\3\0\7\x08\x09"s, ""},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.classID);
        EXPECT_EQ(c.value->GetClassID(), c.classID);
        EXPECT_EQ(Write(*c.value), c.binary);
        std::istringstream in(c.binary);
        const Value read = c.make();
        read->ReadBin(in);
        // The copy is judged by its bytes, so the pointer and the address, which write none, are
        // not compared as values.
        EXPECT_EQ(Write(*read), c.binary);
        // Reading one byte too many would have put the stream in a failed state.
        EXPECT_TRUE(in);
        if (!c.printed.empty()) { // an address differs each time
            std::ostringstream out;
            c.value->Print(out);
            EXPECT_EQ(out.str(), c.printed);
        }
    }
}

TEST(BFTypedValues, GettersOfOtherTypesReturnAFillPattern)
{
    int target = 0;
    EXPECT_FALSE(BFBool::Create(false)->GetBool());
    EXPECT_EQ(BFChar::Create(-3)->GetChar(), -3);
    EXPECT_EQ(BFUChar::Create(200)->GetUChar(), 200);
    EXPECT_EQ(BFShort::Create(-300)->GetShort(), -300);
    EXPECT_EQ(BFUShort::Create(60000)->GetUShort(), 60000);
    EXPECT_EQ(BFInt::Create(-70000)->GetInt(), -70000);
    EXPECT_EQ(BFUInt::Create(4000000000)->GetUInt(), 4000000000);
    EXPECT_EQ(BFInt64::Create(-(1LL << 40))->GetInt64(), -(1LL << 40));
    EXPECT_EQ(BFFloat::Create(0.5f)->GetFloat(), 0.5f);
    EXPECT_EQ(BFFloat2::Create({1, 2})->GetFloat2()[1], 2);
    EXPECT_EQ(BFFloat3::Create({1, 2, 3})->GetFloat3()[2], 3);
    EXPECT_EQ(BFFloat4::Create({1, 2, 3, 4})->GetFloat4()[3], 4);
    EXPECT_STREQ(BFStr::Create("text")->GetString(), "text");
    EXPECT_EQ(BFVoidPtr::Create(&target)->GetVoidPtr(), &target);
    EXPECT_EQ(BFAddressObject::Create(BFAddress(6, 9, 1, 2))->GetAddress()->GetPhysicalPort(), 9);

    // The pattern 0xCDCDCDCD is converted as a number, not reinterpreted as bits: 3452816845
    // rounds to the nearest float, 3452816896.
    EXPECT_EQ(BFInt::Create(1)->GetFloat(), 3452816896.0f);
    EXPECT_EQ(std::uint32_t(BFFloat::Create(1)->GetInt()), 0xCDCDCDCD);
    // The result comes from the fill pattern; the stored 0 is not looked at.
    EXPECT_TRUE(BFInt::Create(0)->GetBool());
    EXPECT_EQ(BFInt::Create(0)->GetString(), nullptr);
}

TEST(BFTypedValues, LastHolderReturnsTheValueToItsPool)
{
    BFRef<BFInt> first = BFInt::Create(1);
    BFRef<BFStreamable> second = first;
    const BFStreamable* place = first.Get();
    first = nullptr;
    EXPECT_EQ(second->GetInt(), 1);
    // The object is still in use, so the pool must give another. That temporary goes back at the
    // end of the statement.
    EXPECT_NE(BFInt::Create(2).Get(), place);
    second = nullptr;
    const BFRef<BFInt> next = BFInt::Create(3);
    // Relies on the pool handing out the object returned last.
    EXPECT_EQ(next.Get(), place);
    EXPECT_EQ(next->GetRefCount(), 1);
}

TEST(BFBinaryPayloadObject, KeepsThePartReadFromATruncatedStream)
{
    // The length says 5 but 2 bytes follow. The literal is split because \x00ab would read as one
    // escape, and the size is given because the text contains a zero.
    std::istringstream in(std::string("\x05\x00"
                                      "ab",
                                      4));
    const auto value = BFBinaryPayloadObject::Create();
    value->ReadBin(in);
    EXPECT_FALSE(in);
    EXPECT_EQ(value->GetBuffer()->GetLength(), 2);
}

TEST(BFBinaryPayloadObject, IsEmptyWhenTheBytesDoNotFit)
{
    // One byte more than the 16-bit length can express.
    const std::vector<std::uint8_t> bytes(65536);
    EXPECT_FALSE(BFBinaryPayloadObject::Create(bytes)->GetBuffer());
    std::vector<BFRef<BFBinaryPayloadObject>> taken; // uses up the shared pool
    // Holds on to payloads of the largest length until one comes back without a buffer; 100 bounds
    // the loop if that does not happen.
    do {
        taken.push_back(BFBinaryPayloadObject::Create(std::span(bytes).first(65535)));
    } while (taken.back()->GetBuffer() && taken.size() < 100);
    ASSERT_LT(taken.size(), 100);

    std::stringstream stream;
    taken.front()->WriteBin(stream);
    stream << "next";
    const auto value = BFBinaryPayloadObject::Create();
    // The pool is still used up, so the 65535 bytes must be skipped for the next word to be found.
    value->ReadBin(stream);
    EXPECT_EQ(value->GetVoidPtr(), nullptr);
    std::string next;
    stream >> next;
    EXPECT_EQ(next, "next");
}

} // namespace
