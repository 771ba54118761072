// Linked into the test program.
#include "common/code/core/BFRandom.h"

#include <gtest/gtest.h>

namespace {

// Every test starts from the same random numbers in each run; --gtest_random_seed=7 selects others.
class SameChance : public testing::EmptyTestEventListener {
    void OnTestSuiteStart(const testing::TestSuite&) override { Seed(); }
    void OnTestStart(const testing::TestInfo&) override { Seed(); }

    static void Seed() { BFRandom::GetShared().Seed(std::uint32_t(GTEST_FLAG_GET(random_seed))); }
};

[[maybe_unused]] const bool kIsListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new SameChance); // takes ownership
    return true;
}();

} // namespace
