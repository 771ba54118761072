#include "common/code/core/BFMath.h"

namespace {

consteval double Sqrt(double x)
{
    double root = 1;
    for (int step = 0; step < 6; ++step) { // from 1, six steps are exact for x in [0.5, 2)
        root = (root + x / root) / 2;
    }
    return root;
}

consteval BFFastMathTables BFBuildFastMathTables()
{
    constexpr std::uint32_t kMantissa = 0x7FE000;
    BFFastMathTables tables{};
    for (std::uint32_t i = 0; i < 1024; ++i) {
        const double exact = Sqrt(std::bit_cast<float>(0x3F000000 | i << 14));
        const auto root = float(exact);
        const auto inverse = float(1 / exact);
        // The inverse 1.0 is just above this exponent's range, so it becomes the largest value below.
        tables.invSqrt[i] = inverse == 1 ? kMantissa : std::bit_cast<std::uint32_t>(inverse) & kMantissa;
        tables.sqrt[i] = std::bit_cast<std::uint32_t>(root) & kMantissa;
    }
    return tables;
}

} // namespace

constinit const BFFastMathTables gFastMathTables = BFBuildFastMathTables();

BFSinCos SinCos(float angle)
{
    // A quarter turn in two parts: the first has few bits, so its multiples are exact.
    constexpr float kQuarterHigh = 1.5703125f, kQuarterLow = 0.0004838268f;
    const float x = std::abs(angle);
    const auto quarters = std::int64_t(x * 0.63661975f + 0.5f);
    const float rest = x - float(quarters) * kQuarterHigh - float(quarters) * kQuarterLow;
    const float sin = SinApprox(rest);
    const float cos = SinApprox(kQuarterHigh + kQuarterLow - rest);
    const BFSinCos result = quarters & 1 ? BFSinCos{cos, -sin} : BFSinCos{sin, cos};
    const float half = quarters & 2 ? -1 : 1;
    return {angle < 0 ? -half * result.sin : half * result.sin, half * result.cos};
}

float WrapAngle(float angle)
{
    angle = std::fmod(angle, 2 * kBFPi);
    if (angle < 0) {
        angle += 2 * kBFPi;
    }
    return angle < 2 * kBFPi ? angle : 0; // a tiny negative angle rounds up to the full turn
}
