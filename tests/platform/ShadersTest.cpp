/*
 * Finds a compiled shader by name in the table built into the program and checks its first word
 * and that its size is a multiple of four.
 */
#include "gpu/Shaders.h"
#include "shaders/testShaders.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <string>

TEST(Shaders, LieInTheProgramUnderTheirFileNames) {
    const gpu::ShaderImage::Function *begin = testShaders.functions, *end = begin + testShaders.numFunctions;
    const auto *inputs = std::find_if(begin, end, [](auto &f) { return std::string(f.name) == "inputs_vs"; });
    ASSERT_NE(inputs, end);
    EXPECT_EQ(inputs->code[0], 0x07230203u); // every compiled function begins so
    EXPECT_EQ(inputs->size % 4, 0u);
}
