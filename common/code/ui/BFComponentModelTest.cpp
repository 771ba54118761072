/*
 * Draws two textured quads through a real renderer and checks pixels of the resulting picture: one
 * inside each quad and one outside both.
 */
#include "common/code/ui/BFComponentModel.h"

#include "common/code/render/TextureProbe.h"

using BFComponentModelTest = TextureProbe;

TEST_F(BFComponentModelTest, DrawsQuadsInTheirColours)
{
    Open();
    WritePicture("button.bfb", 4, 4, 0xFFFF8000);
    BFComponentModel model;
    model.SetUp(2, {.texture = "button.bfb", .blends = true});
    model.SetPosition(0, {0, 0, 0.5f, 0.5f});
    model.SetPosition(1, {0.5f, 0.5f, 1, 1});
    model.SetColours(0, {1, 1, 1, 1}, {1, 1, 1, 1});
    model.SetColours(1, {1, 1, 1, 0.5f}, {1, 1, 1, 0.5f});
    model.SetQuadCount(2);
    mRenderer.Clear(gfx::ClearTarget, 0xFF0000FF);
    mRenderer.Begin2DPass();
    model.Draw();
    const gfx::Picture picture =
        gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
    EXPECT_TRUE(gfx::IsNear(picture.At(16, 16), 0xFFFF8000));
    // Orange at half opacity over blue: red 0xFF becomes 0x80, green 0x80 becomes 0x40, and blue
    // 0xFF becomes 0x7F. The alpha left in the back buffer is masked out.
    EXPECT_TRUE(gfx::IsNear(picture.At(48, 48) | 0xFF000000, 0xFF80407F));
    EXPECT_EQ(picture.At(48, 16), 0xFF0000FF);
}
