#include "code/shell/CreditsPage.h"

#include "code/shell/ShellPanel.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kCredits = 112; // string table
constexpr float kStepSeconds = 1;
constexpr int kLineHeight = 18;

float GetNow()
{
    return BFClockMgr::Get()->GetSystemTimer().GetTime(); // game time may be paused
}

} // namespace

void CreditsPage::ResetImageSize()
{
    ShellPage::ResetImageSize();
    mLineCount = 0;
    mHomes.clear();
    ForEachChild([this](const BFComponent& child) {
        if (child.GetName().StartsWith("Line")) {
            ++mLineCount;
            mHomes.push_back(child.GetRelativePosition());
        }
    });
}

void CreditsPage::SetVisible(bool on)
{
    const bool wasVisible = IsVisible();
    ShellPage::SetVisible(on);
    if (on != wasVisible) {
        on ? BFStrMgr::Get()->LoadTable(kCredits) : BFStrMgr::Get()->UnloadTable(kCredits);
    }
    mNextEntry = 1 - mLineCount;
    mStepStart = GetNow();
    ForEachChild([](BFComponent& line) { line.SetText({}); });
    PlaceLines(0);
}

void CreditsPage::PlaceLines(int rise)
{
    for (std::size_t line = 0; line < mHomes.size(); ++line) {
        BFComponent& label = *mChildren[line];
        label.SetRelativePosition({mHomes[line].x, std::int16_t(mHomes[line].y - rise)});
        label.UpdateAbsolutePosition();
    }
}

bool CreditsPage::ShowLine(int line, int entry)
{
    constexpr std::uint16_t kTitleColour = 0x2037, kNameColour = 0x2035;
    auto* const label = dynamic_cast<BFLabel*>(GetChild(std::uint32_t(line)));
    const std::uint32_t id = TextId(kCredits, std::uint32_t(std::max(entry, 0)));
    if (!label || (entry >= 0 && !BFStrMgr::Get()->HasString(id))) {
        return false;
    }
    BFString text = entry < 0 ? BFString("<N>") : BFStrMgr::Get()->GetString(id);
    const bool isTitle = text.StartsWith("<C>") || text.StartsWith("<T>");
    if (isTitle) {
        text = text.From(text.Find('>') + 1);
    } else if (text.StartsWith("<N>")) {
        text.Clear();
    }
    label->SetText(text);
    label->SetTextColour(BFColorTable::Get().GetColor(isTitle ? kTitleColour : kNameColour));
    return true;
}

void CreditsPage::Step()
{
    mStepStart = GetNow();
    ++mNextEntry;
    int line = 0;
    while (line < mLineCount && ShowLine(line, mNextEntry + line)) {
        ++line;
    }
    if (line == 0) {
        Finish();
        return;
    }
    for (; line < mLineCount; ++line) {
        GetChild(std::uint32_t(line))->SetText({});
    }
}

void CreditsPage::Finish()
{
    if (auto* const panel = dynamic_cast<ShellPanel*>(mParent)) {
        panel->End();
    }
}

void CreditsPage::Update()
{
    if (GetNow() - mStepStart >= kStepSeconds) {
        Step();
    }
    PlaceLines(int((GetNow() - mStepStart) * float(kLineHeight)));
    ShellPage::Update();
}
