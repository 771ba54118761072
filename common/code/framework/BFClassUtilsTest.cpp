#include "common/code/framework/BFClassUtils.h"
#include "common/code/core/BFTypedValues.h"

#include <gtest/gtest.h>

TEST(BFClassUtils, DuplicateIdIsReportedWithBothClasses)
{
    BFClassUtils classes;
    const auto claim = [&classes] {
        classes.RegisterClass<BFInt>(224);
        classes.RegisterClass<BFFloat>(224);
    };
    EXPECT_DEATH(claim(), "class BFInt and class BFFloat have the same id 224");
}
