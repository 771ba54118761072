#include "code/shell/ShellHelpers.h"

#include "code/shell/ShellRoot.h"
#include "common/code/ui/BFButton.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <filesystem>

bool DeleteFileAtPath(const std::string& path)
{
    std::error_code error;
    const std::string file = FindRealPath(path);
    return !std::filesystem::is_directory(file, error) && std::filesystem::remove(file, error);
}

void TellFileFailure(FileFailure what, const BFString& file, std::uint16_t owner)
{
    constexpr std::uint32_t kItFailed = TextId(103, 340);
    BFStrMgr& texts = *BFStrMgr::Get();
    ShellRoot::Get()->ShowMessageBox(
        texts.GetString(kItFailed) + " " + texts.GetString(std::uint32_t(what)) + " " + file, owner);
}

void AskToLoseChanges(std::uint16_t owner, std::function<void()> onYes)
{
    constexpr std::uint32_t kQuestion = TextId(103, 354);
    ShellRoot::Get()->ShowQuestionBox({.text = BFStrMgr::Get()->GetString(kQuestion),
                                       .owner = owner,
                                       .onYes = [onYes = std::move(onYes)](BFDialogBox&) { onYes(); }});
}

std::string RatingText(int count)
{
    constexpr int kPlaces = 6, kMost = 20; // limits what the online service sends
    constexpr char kSign = char(0x86);
    const int signs = std::clamp(count, 0, kMost);
    return std::string(std::size_t(signs), kSign) +
           std::string(std::size_t(2 * std::max(kPlaces - signs, 0)), ' ');
}

bool IsTicked(const BFComponent& box)
{
    return box.GetState() == BFButton::kSelectedState || box.GetState() == BFButton::kSelectedDisabledState;
}

void SetTicked(BFComponent& box, bool on)
{
    if (box.IsEnabled()) {
        box.SetState(on ? BFButton::kSelectedState : BFButton::kNormalState);
    } else {
        box.SetState(on ? BFButton::kSelectedDisabledState : BFButton::kDisabledState);
    }
}
