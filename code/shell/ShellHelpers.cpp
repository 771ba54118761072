#include "code/shell/ShellHelpers.h"

#include "common/code/ui/BFRootContainer.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <cctype>
#include <filesystem>

bool CreateFolder(const std::string& path)
{
    std::error_code error;
    return std::filesystem::create_directory(FindRealPath(path), error);
}

bool DeleteFileAtPath(const std::string& path)
{
    std::error_code error;
    const std::string file = FindRealPath(path);
    return !std::filesystem::is_directory(file, error) && std::filesystem::remove(file, error);
}

std::optional<std::size_t> FindNoCase(std::string_view text, std::string_view pattern)
{
    const auto lower = [](char character) { return std::tolower(static_cast<unsigned char>(character)); };
    const auto found = std::ranges::search(text, pattern, {}, lower, lower);
    return found.empty() ? std::nullopt : std::optional(std::size_t(found.begin() - text.begin()));
}

std::string RatingText(int count)
{
    constexpr int kPlaces = 6;
    constexpr char kSign = char(0x86);
    const int signs = std::max(count, 0);
    return std::string(std::size_t(signs), kSign) +
           std::string(std::size_t(2 * std::max(kPlaces - signs, 0)), ' ');
}

bool IsHUDShown()
{
    const BFComponent* const hud = BFRootContainer::Get()->GetChild(BFRootContainer::kHud);
    return hud && hud->IsVisible();
}

BFComponent* GetHUDGrandchild(std::uint32_t child)
{
    BFComponent* const hud = BFRootContainer::Get()->GetChild(BFRootContainer::kHud);
    BFComponent* const part = hud ? hud->GetChild(child) : nullptr;
    return part ? part->GetChild(0) : nullptr;
}

void HideOverlays()
{
    for (const std::uint32_t overlay : {5, 6, 1, 2, 3, 7}) {
        if (BFComponent* const shown = BFRootContainer::Get()->GetChild(overlay);
            shown && shown->IsVisible()) {
            shown->SetVisible(false);
        }
    }
}

BFDialogBox* ShowWaitBox(const BFString& text, std::uint16_t owner)
{
    constexpr std::uint32_t kWaitBox = 14;
    BFRootContainer& root = *BFRootContainer::Get();
    auto* const box = dynamic_cast<BFDialogBox*>(root.GetChild(kWaitBox));
    if (box) {
        box->SetText(text);
        box->SetActions({}, {});
        root.OpenCentred(box, owner);
    }
    return box;
}
