#include "gpu/Shaders.h"
#include "shaders/testShaders.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <string>

TEST(Shaders, LieInTheProgramUnderTheirFileNames) {
    const gpu::ShaderImage::Function *begin = testShaders.functions, *end = begin + testShaders.numFunctions;
    const auto *flat = std::find_if(begin, end, [](auto &f) { return std::string(f.name) == "flat_vs"; });
    ASSERT_NE(flat, end);
    EXPECT_EQ(flat->code[0], 0x07230203u); // every compiled function begins so
    EXPECT_EQ(flat->size % 4, 0u);
}
