#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFScreenMetrics.h"

#include <algorithm>

bool BFScreen::OpenChild(BFComponent* child, bool remember, std::uint16_t returnTo)
{
    BFContainer* const screen = child ? child->AsContainer() : nullptr;
    if (!screen || std::ranges::find(mOpenScreens, screen, &BFRef<BFContainer>::Get) != mOpenScreens.end()) {
        return false;
    }
    if (remember) {
        SetLink(screen->GetId(), returnTo == kNone ? GetId() : returnTo);
    }
    mOpenScreens.emplace_back(screen);
    BringToFront(*screen);
    if (const BFContainer* const modal = GetModalScreen()) {
        BringToFront(*modal); // it takes all clicks, so nothing may cover it
    }
    screen->Open();
    return true;
}

bool BFScreen::ShowScreenCentered(BFComponent* child, std::uint16_t returnTo)
{
    if (!OpenChild(child, true, returnTo)) {
        return false;
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    child->SetRelativePosition({std::int16_t((int(screen.displayWidth) - child->GetWidth()) / 2),
                                std::int16_t((int(screen.displayHeight) - child->GetHeight()) / 2)});
    child->UpdateAbsolutePosition();
    return true;
}

void BFScreen::CloseChild(BFContainer& child, bool announce)
{
    const BFRef<BFContainer> kept = &child;
    child.Close();
    std::erase(mOpenScreens, kept);
    if (announce && child.IsLoadedOnDemand()) {
        PostToLocalSlot(kMsgScreenClosed, child.GetId());
    }
}

void BFScreen::CloseAll()
{
    const auto open = std::exchange(mOpenScreens, {});
    std::for_each(open.rbegin(), open.rend(), [](const BFRef<BFContainer>& screen) { screen->Close(); });
}

void BFScreen::CloseModal()
{
    std::vector<BFRef<BFContainer>> modal;
    std::ranges::copy_if(mOpenScreens, std::back_inserter(modal),
                         [](auto& screen) { return screen->Has(kModal); });
    for (const BFRef<BFContainer>& screen : modal) {
        screen->Close();
        std::erase(mOpenScreens, screen);
    }
}

void BFScreen::SetLink(std::uint32_t index, std::uint16_t link)
{
    if (index < mLinks.size()) {
        mLinks[index] = link;
    }
}

BFComponent* BFScreen::GetBackScreen(std::uint32_t index)
{
    const std::uint16_t link = index < mLinks.size() ? mLinks[index] : kNone;
    return link == kNone ? nullptr : GetChild(link);
}

void BFScreen::UnloadShellScreens()
{
    for (std::uint32_t i = 0; i < GetChildCount(); ++i) {
        if (mChildren[i] && mChildren[i]->IsLoadedOnDemand()) {
            std::erase(mOpenScreens, mChildren[i]->AsContainer());
            DropChild(i);
        }
    }
}

void BFScreen::ReloadOnDemandChildren(std::uint16_t screenToShow)
{
    CloseAll();
    UnloadShellScreens();
    for (std::uint32_t i = 0; i < GetChildCount(); ++i) {
        GetChild(i);
    }
    PostToLocalSlot(kMsgShowScreen, screenToShow);
}

BFContainer* BFScreen::GetModalScreen() const
{
    const auto modal = std::find_if(mOpenScreens.rbegin(), mOpenScreens.rend(),
                                    [](const BFRef<BFContainer>& screen) { return screen->Has(kModal); });
    return modal != mOpenScreens.rend() ? modal->Get() : nullptr;
}

BFComponent* BFScreen::HitTest(std::int16_t x, std::int16_t y)
{
    BFContainer* const modal = GetModalScreen();
    return modal ? modal->HitTest(x, y) : BFContainer::HitTest(x, y);
}

bool BFScreen::HandleMessage(const BFGameMessage& message)
{
    switch (message.GetID()) {
    case kMsgShowScreen: {
        std::uint16_t index = kNone;
        std::optional<bool> remember;
        std::optional<std::uint16_t> returnTo;
        return message.Read(index, remember, returnTo) &&
               OpenChild(GetChild(index), remember.value_or(false), returnTo.value_or(kNone));
    }
    case kMsgUiCommand: {
        BFComponent* const component = FromMessage(message, 1);
        return component && component->HandleMessage(message);
    }
    case kMsgUiScreenActivated:
        if (!mOpenScreens.empty()) {
            BFRef(mOpenScreens.front())->OnScreenActivated();
        }
        return true;
    case kMsgUiCharacter:
        return BFContainer::HandleMessage(message);
    default:
        return false;
    }
}
