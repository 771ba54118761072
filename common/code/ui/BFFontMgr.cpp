#include "common/code/ui/BFFontMgr.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/ui/BFInterfaceFile.h"
#include "common/code/ui/BFScreenMetrics.h"

#include <algorithm>

int BFFontMgr::Initialize(int characterLimit)
{
    mCharacterLimit = characterLimit;
    mInitialized = true;
    return 0;
}

bool BFFontMgr::LoadFontFile(const BFString& path)
{
    BFString used = path;
    return ReadInterfaceFileOrFallBack(used, "shell/", "BFFontMgr::LoadFontFile", [this](std::istream& in) {
        Clear(); // drops what a damaged file has left
        LoadFontFile(in);
    });
}

void BFFontMgr::LoadFontFile(std::istream& in)
{
    BFString().ReadBin(in); // title and number, for information only
    in.ignore(4);
    for (auto count = ReadBytes<std::uint32_t>(in); in && count > 0; --count) {
        auto page = std::make_unique<BFGlyphPage>();
        page->Read(in);
        if (in) {
            page->CreateModel(GetLimit(*page));
            mPages.push_back(std::move(page));
        }
    }
    for (auto count = ReadBytes<std::uint32_t>(in); in && count > 0; --count) {
        BFFont font;
        font.Read(in);
        if (in) {
            AddFont(std::move(font));
        }
    }
}

void BFFontMgr::AddFont(BFFont font)
{
    BindFont(font);
    mFonts.push_back(std::move(font));
}

void BFFontMgr::BindFont(BFFont& font) const
{
    const auto page = std::ranges::find(mPages, font.GetName(), &BFGlyphPage::GetName);
    font.SetPage(page == mPages.end() ? nullptr : page->get());
}

void BFFontMgr::Clear()
{
    mFonts.clear();
    mPages.clear();
}

const BFFont& BFFontMgr::GetFont(std::size_t index) const
{
    static const BFFont none;
    return index < mFonts.size() ? mFonts[index] : none;
}

BFString BFFontMgr::FitText(std::string_view text, std::size_t font, std::uint16_t width,
                            std::uint16_t& start) const
{
    const std::string_view rest = text.substr(std::min<std::size_t>(start, text.size()));
    std::size_t end = rest.size();
    std::uint32_t sum = 0;
    for (std::size_t i = 0; i < rest.size(); ++i) {
        sum += GetFont(font).GetCharWidth(rest[i]);
        if (sum > width) {
            end = i > 2 ? i - 1 : end; // takes everything if fewer than three characters fit
            break;
        }
    }
    start = std::uint16_t(start + end);
    return rest.substr(0, end);
}

std::uint32_t BFFontMgr::GetLimit(const BFGlyphPage& page) const
{
    return mCharacterLimit == -1 ? page.GetCharacterLimit() : std::uint32_t(mCharacterLimit);
}

void BFFontMgr::DrawText(std::string_view text, float x, float y, const BFColor& colour, const BFFont& font,
                         const BFTextFrame& frame)
{
    if (BFGlyphPage* const page = font.GetPage()) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        x += page->GetOffsetX() / screen.GetViewWidth();
        y += page->GetOffsetY() / screen.GetViewHeight();
        FillModel(page->mQueued, GetLimit(*page), page->GetModel(), text, x, y, colour, font, frame);
    }
}

bool BFFontMgr::DrawTextAt(std::string_view text, std::int16_t x, std::int16_t y, const BFColor& colour,
                           const BFFont& font, const BFTextFrame& frame)
{
    if (mInitialized) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        DrawText(text, (x - screen.view.left) / screen.GetViewWidth(),
                 (y - screen.view.top) / screen.GetViewHeight(), colour, font, frame);
    }
    return mInitialized;
}

void BFFontMgr::DrawTextWithFont(std::string_view text, float x, float y, const BFColor& colour,
                                 std::size_t font, const BFTextFrame& frame)
{
    if (mInitialized) {
        DrawText(text, x, y, colour, GetFont(font), frame);
    }
}

void BFFontMgr::FillModel(std::uint32_t& count, std::uint32_t limit, BFComponentModel& model,
                          std::string_view text, float x, float y, const BFColor& colour, const BFFont& font,
                          const BFTextFrame& frame)
{
    constexpr float kRightEdge = 1.1f;
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float pixelX = 1 / (frame.width > 0 ? frame.width : screen.GetViewWidth());
    const float pixelY = 1 / (frame.height > 0 ? frame.height : screen.GetViewHeight());
    const float height = font.GetHeight() * pixelY;
    if (x > 1 || x + font.GetTextWidth(text) * pixelX < 0 || y > 1 || y + height < 0) {
        return;
    }
    limit = std::min(limit, model.GetCapacity());
    const float edge = frame.clipWidth > 0 ? x + frame.clipWidth * pixelX : kRightEdge;
    const float top = y - pixelY / 2; // pixel coordinates refer to pixel centres
    for (const char character : text) {
        const float next = x + font.GetCharWidth(character) * pixelX;
        if (character == ' ') {
            x = next;
            continue;
        }
        if (count >= limit) {
            BFErrorRecord("BFFontMgr::FillModel", 538)
                << "ERROR!!! BFFontMgr::CreateModel() you have exceeded the max "
                   "number of characters for this frame!\n";
            break;
        }
        if (next >= edge) {
            break;
        }
        model.SetPosition(count, {x - pixelX / 2, top, next - pixelX / 2, top + height});
        model.SetTextureArea(count, font.GetGlyphRect(character));
        model.SetColours(count, colour, colour);
        ++count;
        x = next + font.GetSpacing() * pixelX;
    }
    model.SetQuadCount(count);
}

void BFFontMgr::FlushText()
{
    for (const std::unique_ptr<BFGlyphPage>& page : mPages) {
        if (page->mQueued > 0) {
            page->GetModel().Draw();
            page->mQueued = 0;
        }
    }
}
