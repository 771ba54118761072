#pragma once

#include <cstdint>
#include <string>

// Identifies the processor with the CPUID instruction.
class BFCPUInfo {
public:
    struct Leaf { // the registers that CPUID returns
        std::uint32_t a, b, c, d;
    };
    using Reader = bool (*)(std::uint32_t number, Leaf& leaf); // false: the processor has no such leaf

    struct Flags {
        bool identification;
        bool standardLeaves;
        bool extendedLeaves;
        bool timeStampCounter;
        bool sse;
        bool mmx;
        bool amd3DNow;
        bool amd3DNowExtensions;
        bool sseIntegerExtensions;
        bool noSecondLevelCache;
    };

    static const BFCPUInfo& Get();
    explicit BFCPUInfo(Reader read); // doesn't measure the clock speed

    const std::string& GetVendor() const { return mVendor; } // "UnknownVendr" without CPUID
    int GetModel() const { return mModel; }
    const char* GetModelName() const;
    std::uint32_t GetClockSpeed() const { return mClockSpeed; } // in MHz; 0 when not measured
    const Flags& GetFlags() const { return mFlags; }

private:
    std::string mVendor = "UnknownVendr";
    int mModel = 0;
    std::uint32_t mClockSpeed = 0;
    Flags mFlags{};
};
