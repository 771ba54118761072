#include "common/code/core/BFCPUInfo.h"

#include "platform/os/Clock.h"

#include <algorithm>
#include <cpuid.h>
#include <iterator>
#include <string_view>
#include <x86intrin.h>

namespace {

constexpr std::string_view kIntel = "GenuineIntel";
constexpr std::string_view kAmd = "AuthenticAMD";
constexpr std::string_view kCyrix = "CyrixInstead";
constexpr std::uint32_t kExtended = 0x80000000;  // number of the first extended leaf
constexpr std::int64_t kMeasuredNs = 20'000'000; // long enough for an error below one in ten thousand

constexpr const char* kModelNames[] = {
    "Unknown Processor",
    "Unknown Intel",
    "Intel 486",
    "Pentium",
    "Pentium Overdrive",
    "Pentium w/ MMX",
    "Pentium Overdrive w/ MMX",
    "Pentium Pro",
    "Pentium II",
    "Pentium II Overdrive",
    "Pentium III",
    "Pentium III Coppermine",
    "Pentium 4",
    "Recent Intel",
    "Celeron",
    "Unknown AMD",
    "AMD K5",
    "AMD K6",
    "AMD K6-2",
    "AMD K6-III",
    "AMD-K7",
    "AMD Athlon",
    "AMD Duron",
    "AMD Athlon XP",
    "Recent AMD",
    "Unknown Cyrix",
    "Cyrix 6x86",
    "Cyrix M II",
    "MediaGX",
    "MediaGX w/ MMX",
};
constexpr int kCeleron = 14;

constexpr int kAny = -1;

struct Signature {
    int family, model, type;
};

// The first matching row gives the model.
struct ModelRow {
    std::string_view vendor;
    int firstFamily, lastFamily;
    int model, type;
    int code;
};
constexpr ModelRow kModels[] = {
    {kIntel, 4, 4, kAny, kAny, 2},    {kIntel, 5, 5, 1, 1, 4},           {kIntel, 5, 5, 2, 1, 4},
    {kIntel, 5, 5, 4, 0, 5},          {kIntel, 5, 5, 4, 1, 6},           {kIntel, 5, 5, kAny, kAny, 3},
    {kIntel, 6, 6, 1, kAny, 7},       {kIntel, 6, 6, 3, 1, 9},           {kIntel, 6, 6, 3, kAny, 8},
    {kIntel, 6, 6, 5, kAny, 8},       {kIntel, 6, 6, 6, kAny, kCeleron}, {kIntel, 6, 6, 7, kAny, 10},
    {kIntel, 6, 6, 8, kAny, 11},      {kIntel, 6, 6, 10, kAny, 11},      {kIntel, 6, 6, 11, kAny, 11},
    {kIntel, 15, 15, kAny, kAny, 12}, {kIntel, 6, 999, kAny, kAny, 13},  {kIntel, 0, 999, kAny, kAny, 1},
    {kAmd, 5, 5, 6, kAny, 17},        {kAmd, 5, 5, 7, kAny, 17},         {kAmd, 5, 5, 8, kAny, 18},
    {kAmd, 5, 5, 9, kAny, 19},        {kAmd, 5, 5, kAny, kAny, 16},      {kAmd, 6, 6, 1, kAny, 20},
    {kAmd, 6, 6, 2, kAny, 21},        {kAmd, 6, 6, 4, kAny, 21},         {kAmd, 6, 6, 3, kAny, 22},
    {kAmd, 6, 6, 7, kAny, 22},        {kAmd, 6, 6, 6, kAny, 23},         {kAmd, 6, 999, kAny, kAny, 24},
    {kAmd, 0, 999, kAny, kAny, 15},   {kCyrix, 5, 5, 2, kAny, 26},       {kCyrix, 6, 6, 0, kAny, 27},
    {kCyrix, 4, 4, 4, kAny, 28},      {kCyrix, 5, 5, 4, kAny, 29},       {kCyrix, 0, 999, kAny, kAny, 25},
};

int FindModel(std::string_view vendor, const Signature& signature, bool noSecondLevelCache)
{
    if (vendor == kIntel && signature.family == 6 && signature.model == 5 && noSecondLevelCache) {
        return kCeleron; // a Pentium II without a second-level cache
    }
    const auto row = std::ranges::find_if(kModels, [&](const ModelRow& candidate) {
        return candidate.vendor == vendor && signature.family >= candidate.firstFamily &&
               signature.family <= candidate.lastFamily &&
               (candidate.model == kAny || candidate.model == signature.model) &&
               (candidate.type == kAny || candidate.type == signature.type);
    });
    return row == std::end(kModels) ? 0 : row->code;
}

bool HasBit(std::uint32_t value, int bit)
{
    return (value >> bit & 1) != 0;
}

Signature ReadSignature(std::uint32_t value)
{
    Signature signature{
        .family = int(value >> 8 & 15), .model = int(value >> 4 & 15), .type = int(value >> 12 & 3)};
    if (signature.family == 6 || signature.family == 15) { // higher bits extend the model number
        signature.model += int(value >> 16 & 15) << 4;
    }
    if (signature.family == 15) {
        signature.family += int(value >> 20 & 255);
    }
    return signature;
}

// Every byte of the registers is a cache descriptor, except the lowest of the first, which is a count.
bool HasCacheDescriptor(const BFCPUInfo::Leaf& leaf, std::uint32_t descriptor)
{
    const std::uint32_t registers[] = {leaf.a & ~0xFFu, leaf.b, leaf.c, leaf.d};
    return std::ranges::any_of(registers, [&](std::uint32_t value) {
        return (value & 255) == descriptor || (value >> 8 & 255) == descriptor ||
               (value >> 16 & 255) == descriptor || value >> 24 == descriptor;
    });
}

bool ReadProcessor(std::uint32_t number, BFCPUInfo::Leaf& leaf)
{
    return __get_cpuid(number, &leaf.a, &leaf.b, &leaf.c, &leaf.d) != 0;
}

std::uint32_t MeasureClockSpeed()
{
    const std::int64_t start = GetCounterNs();
    const std::uint64_t firstTick = __rdtsc();
    std::int64_t elapsed = 0;
    while (elapsed < kMeasuredNs) {
        elapsed = GetCounterNs() - start;
    }
    return std::uint32_t(std::int64_t(__rdtsc() - firstTick) * 1000 / elapsed);
}

} // namespace

const BFCPUInfo& BFCPUInfo::Get()
{
    static const BFCPUInfo info = [] {
        BFCPUInfo processor(ReadProcessor);
        if (processor.mFlags.timeStampCounter) {
            processor.mClockSpeed = MeasureClockSpeed();
        }
        return processor;
    }();
    return info;
}

BFCPUInfo::BFCPUInfo(Reader read)
{
    Leaf leaf{};
    if (!read(0, leaf)) {
        return;
    }
    mFlags.identification = true;
    mFlags.standardLeaves = leaf.a >= 1;
    mVendor.clear();
    for (const std::uint32_t part : {leaf.b, leaf.d, leaf.c}) {
        mVendor.append(reinterpret_cast<const char*>(&part), sizeof(part));
    }
    Signature signature{};
    if (mFlags.standardLeaves && read(1, leaf)) {
        signature = ReadSignature(leaf.a);
        mFlags.timeStampCounter = HasBit(leaf.d, 4);
        mFlags.mmx = HasBit(leaf.d, 23);
        mFlags.sse = HasBit(leaf.d, 25);
        mFlags.sseIntegerExtensions = mFlags.sse;
        mFlags.extendedLeaves = read(kExtended, leaf) && leaf.a > kExtended;
    }
    if (mFlags.extendedLeaves && read(kExtended + 1, leaf)) {
        mFlags.amd3DNow = HasBit(leaf.d, 31);
        if (mVendor == kAmd) {
            mFlags.amd3DNowExtensions = HasBit(leaf.d, 30);
            mFlags.sseIntegerExtensions |= HasBit(leaf.d, 22);
        }
        mFlags.noSecondLevelCache = mVendor == kIntel && read(2, leaf) && HasCacheDescriptor(leaf, 0x40);
    }
    mModel = FindModel(mVendor, signature, mFlags.noSecondLevelCache);
}

const char* BFCPUInfo::GetModelName() const
{
    return kModelNames[mModel];
}
