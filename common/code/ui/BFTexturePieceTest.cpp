#include "common/code/ui/TestWidgets.h"

namespace {

// All pieces of the texture are 8 x 6 texels, and each begins one texel further right than the last.
class BFTexturePieceTest : public WidgetTest {
protected:
    // Returns "left-right piece", in pixels from the left edge; "~" marks a mirrored piece.
    std::vector<std::string> DrawPieces(TestRecord record, std::uint16_t state, bool isEnabled)
    {
        record.width = 100;
        record.height = 20;
        for (float i = 0; i < 16; ++i) {
            record.pieces.push_back({i, 0, i + 7, 5});
        }
        BFComponent& widget = Load(record);
        widget.SetEnabled(isEnabled);
        widget.SetState(state);
        std::vector<std::string> pieces;
        for (const auto& [screen, texture, first, second] : Draw(widget)) {
            const bool isMirrored = texture.left > texture.right;
            const auto piece = std::lround(std::min(texture.left, texture.right) * 64 - 0.5f);
            pieces.push_back(std::to_string(std::lround(screen.left * 640)) + '-' +
                             std::to_string(std::lround(screen.right * 640)) + (isMirrored ? " ~" : " ") +
                             std::to_string(piece));
        }
        return pieces;
    }
};

TEST_F(BFTexturePieceTest, PiecesFillTheWidget)
{
    const auto button = [](std::uint8_t kind) { return TestButton("", "", BFComponent::kNone, kind); };
    TestRecord icon = button(15), iconInCorner = button(15);
    icon.before = ToBytes(std::uint16_t(0));
    iconInCorner.before = ToBytes(std::uint16_t(1));
    const struct {
        TestRecord record;
        std::uint16_t state;
        bool isEnabled;
        std::vector<std::string> pieces;
    } kCases[] = {
        {button(10), 1, true, {"0-8 0", "88-96 ~0", "8-88 1", "92-100 2", "99-107 3"}},
        {button(10), 2, true, {"0-8 8", "88-96 ~8", "8-88 9", "92-100 10", "99-107 11"}},
        {button(13), 0, true, {"0-8 0", "92-100 2", "8-92 1"}},
        {button(13), 2, true, {"0-8 3", "92-100 5", "8-92 4"}},
        {icon, 4, true, {"0-100 1", "4-12 4"}},
        {iconInCorner, 3, true, {"0-100 2", "0-8 5"}},
        {TestLabel("", "", 16), 0, true, {"0-8 0", "92-100 ~0", "8-92 1"}},
        {TestLabel("", "", 16), 0, false, {"0-8 2", "92-100 ~2", "8-92 3"}},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(DrawPieces(c.record, c.state, c.isEnabled), c.pieces)
            << int(c.record.kind) << ' ' << c.state;
    }
}

} // namespace
