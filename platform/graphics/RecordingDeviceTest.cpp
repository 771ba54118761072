#include "platform/graphics/RecordingDevice.h"

#include <gmock/gmock.h>

namespace {

using namespace gfx;

TEST(RecordingDevice, RecordsCallsAndReturnsTheGivenResults)
{
    RecordingDevice device;
    device.results = {Result::OutOfVideoMemory};
    std::unique_ptr<Texture> texture;
    std::unique_ptr<Buffer> buffer;
    EXPECT_EQ(device.CreateTexture({.width = 8, .height = 4}, texture), Result::OutOfVideoMemory);
    EXPECT_EQ(device.CreateTexture({.width = 8, .height = 4}, texture), Result::Ok);
    EXPECT_EQ(device.CreateBuffer(8, true, buffer), Result::Ok);
    static_cast<std::uint8_t*>(buffer->Lock(4, 4, LockMode::Discard))[1] = 7;
    buffer->Unlock();
    const float kRegisters[] = {0, 0, 0, 0, 1, 2, 3, 4};
    device.SetTexture(1, texture.get());
    device.SetTargets(device.GetBackBuffer(), nullptr);
    device.Set(State::SlopeScaledDepthBias, 5);
    device.Set(2, Sampler::MipLodBias, 6);
    device.SetConstants(Stage::Pixel, 8, kRegisters, 2);
    device.Draw(Primitive::TriangleStrip, 3, 2);
    EXPECT_THAT(device.calls,
                testing::ElementsAre("CreateTexture 2 8 4", "CreateTexture 2 8 4", "CreateBuffer 8 dynamic",
                                     "SetTexture 1 texture1", "SetTargets backBuffer none",
                                     "Set SlopeScaledDepthBias 5", "Set 2 MipLodBias 6",
                                     "SetConstants Pixel 8 2", "Draw TriangleStrip 3 2"));
    EXPECT_EQ(RecordingDevice::GetMemory(*buffer)[5], 7);
    EXPECT_EQ(device.GetConstant(Stage::Pixel, 9)[3], 4);
}

} // namespace
