#include "engine/app/Platform.h"

#include <gmock/gmock.h>

#include "engine/data/Files.h"
#include "engine/data/Text.h"

namespace Engine {
namespace {

// The id travels with every request; the machine's own is confidential.
TEST(Platform, DerivesAnIdFromTheMachine) {
    const std::string machine(Trim(ReadFile("/etc/machine-id").value_or("")));
    if (machine.empty()) GTEST_SKIP() << "this machine has no id";
    const Platform device = Platform::Detect();
    EXPECT_EQ(device.DeviceId.size(), 32U);
    EXPECT_EQ(device.DeviceId, Platform::Detect().DeviceId);
    EXPECT_THAT(device.DeviceId, testing::Not(testing::HasSubstr(machine)));
    EXPECT_GT(device.ProcessorMegahertz, 0);
}

}  // namespace
}  // namespace Engine
