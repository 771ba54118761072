#include "common/code/ui/BFSpinBox.h"

#include "common/code/ui/BFInterfaceSound.h"
#include "common/code/ui/BFWidgetMessage.h"

void BFSpinBox::Read(std::istream& in)
{
    ReadLimits<std::uint16_t>(in);
    BFNumberBox::Read(in);
}

void BFSpinBox::ResetImageSize()
{
    BFNumberBox::ResetImageSize();
    SetUserValue(std::uint32_t(mLowest));
}

void BFSpinBox::SetUserValue(std::uint32_t value)
{
    BFNumberBox::SetUserValue(value);
    if (BFComponent* const text = FindChildByName("value")) {
        text->SetText(std::to_string(GetValue()));
    }
}

void BFSpinBox::Step(int direction)
{
    if (GetNext(direction)) {
        PlayInterfaceSound(kSoundStep);
        BFNumberBox::Step(direction);
    }
}

bool BFSpinBox::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return BFNumberBox::HandleMessage(message);
    }
    if (clicked->GetName() == "prev") {
        Step(-1);
    } else if (clicked->GetName() == "next") {
        Step(1);
    } else {
        SendClick();
    }
    return true;
}
