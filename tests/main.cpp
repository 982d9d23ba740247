#include <gtest/gtest.h>

#include "Environment.h"

int main(int argc, char** argv) {
    const TestEnvironment environment;
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
