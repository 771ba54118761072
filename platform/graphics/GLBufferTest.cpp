#include "platform/graphics/DrawingProbe.h"

namespace {

using namespace gfx;

class GLBufferTest : public DrawingTest {
protected:
    using Triangle = std::array<Vertex, 3>;

    // Covers the middle of a column that is 4 pixels wide.
    static Triangle MakeTriangle(int column, std::uint32_t color)
    {
        const float left = float(column) / 8 - 1;
        return {{{left, 1, 0, color, 0, 0, 0},
                 {left + 0.25f, 1, 0, color, 0, 0, 0},
                 {left, -3, 0, color, 0, 0, 0}}};
    }
    static void Fill(Buffer& buffer, std::size_t place, LockMode mode, const Triangle& triangle)
    {
        void* memory = buffer.Lock(place * sizeof triangle, sizeof triangle, mode);
        ASSERT_TRUE(memory);
        std::memcpy(memory, triangle.data(), sizeof triangle);
        buffer.Unlock();
    }
    static std::uint32_t GetColor(int column)
    {
        return 0xFF000000 | std::uint32_t(column * 0x0F0705 + 0x101010);
    }
    void ExpectColumns()
    {
        const Picture picture = TakePicture(*device, *device->GetBackBuffer());
        for (int column = 0; column < 16; ++column) {
            EXPECT_EQ(picture.At(column * 4 + 1, 8), GetColor(column)) << column;
        }
    }
};

TEST_F(GLBufferTest, StreamedVerticesNeverChangeEarlierDraws)
{
    std::unique_ptr<Buffer> buffer;
    ASSERT_EQ(device->CreateBuffer(2 * sizeof(Triangle), true, buffer), Result::Ok);
    device->SetStream(0, buffer.get(), 0, sizeof(Vertex));
    for (int column = 0; column < 16; ++column) { // the buffer holds two triangles
        const bool full = column % 2 == 0;
        Fill(*buffer, full ? 0 : 1, full ? LockMode::Discard : LockMode::NoOverwrite,
             MakeTriangle(column, GetColor(column)));
        device->Draw(Primitive::Triangles, full ? 0 : 3, 1);
    }
    ExpectColumns();
}

TEST_F(GLBufferTest, PartsOfABufferCanBeReplaced)
{
    for (const bool dynamic : {false, true}) {
        std::unique_ptr<Buffer> buffer, indices;
        ASSERT_EQ(device->CreateBuffer(16 * sizeof(Triangle), dynamic, buffer), Result::Ok);
        ASSERT_EQ(device->CreateBuffer(16 * 3 * 2 + 2, dynamic, indices), Result::Ok);
        device->SetStream(0, buffer.get(), sizeof(Vertex), sizeof(Vertex));
        device->SetIndices(indices.get());
        auto* index = static_cast<std::uint16_t*>(indices->Lock(0, 0, LockMode::Whole));
        *index++ = 999; // skipped by the draw
        for (std::uint16_t i = 0; i < 16 * 3; ++i) {
            *index++ = i;
        }
        indices->Unlock();
        for (std::size_t column = 0; column < 16; ++column) {
            Fill(*buffer, column, LockMode::Whole, MakeTriangle(int(column), 0xFF));
        }
        for (const int column : {3, 15}) {
            Fill(*buffer, std::size_t(column), LockMode::Whole, MakeTriangle(column, ~0u));
        }
        device->Clear(ClearTarget, 0, 1, 0);
        device->DrawIndexed(Primitive::Triangles, -1, 1, 16); // the stream starts at the second vertex
        const Picture picture = TakePicture(*device, *device->GetBackBuffer());
        EXPECT_EQ(picture.At(2 * 4 + 1, 8), 0xFFu);
        EXPECT_EQ(picture.At(3 * 4 + 1, 8), ~0u);
        EXPECT_EQ(picture.At(15 * 4 + 1, 8), ~0u);

        EXPECT_FALSE(buffer->Lock(buffer->bytes - 4, 8, LockMode::Whole));
        EXPECT_FALSE(buffer->Lock(buffer->bytes + 1, 0, LockMode::Whole));
    }
}

} // namespace
