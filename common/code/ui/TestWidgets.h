#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFComponentFactory.h"
#include "common/code/ui/BFWidgetMessage.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

template <class... T> std::string ToBytes(const T&... values)
{
    std::ostringstream out;
    (WriteBytes(out, values), ...);
    return out.str();
}

template <class T> std::string ToBytes(const std::vector<T>& list) // preceded by its 16-bit count
{
    std::string bytes = ToBytes(std::uint16_t(list.size()));
    for (const T& each : list) {
        bytes += ToBytes(each);
    }
    return bytes;
}

inline std::string TextBytes(std::string_view text)
{
    return ToBytes(std::uint32_t(text.size())) + std::string(text);
}

// A component record as in the shell file. `before` and `after` are the bytes of the class's own fields.
struct TestRecord {
    std::uint8_t kind = 0;
    std::string name = "";
    BFComponent::Point at = {};
    std::uint16_t width = 0, height = 0;
    std::uint32_t style = 0;
    std::uint16_t flags = BFComponent::kVisible | BFComponent::kEnabled;
    std::uint32_t value = 0;
    std::uint16_t animation = BFComponent::kNone;
    std::vector<BFArea> pieces = {};
    std::string before = "", after = "";
    std::vector<TestRecord> children = {};

    bool IsContainer() const
    {
        return kind == 1 || kind == 44 || (kind >= 6 && kind <= 9) || (kind >= 18 && kind <= 20) ||
               kind == 34 || (kind >= 88 && kind <= 114);
    }
    std::string GetBytes() const
    {
        constexpr std::uint16_t kTextureSize = 64, kNoColour = BFComponent::kNone;
        std::string bytes =
            before + ToBytes(flags, std::uint16_t(0), style, std::uint16_t(0), value, at,
                             BFComponent::Point(), width, height, kNoColour, std::uint16_t(0), 0u);
        bytes +=
            ToBytes(BFComponent::kNoString) + TextBytes("") + ToBytes(BFComponent::kNoString) + TextBytes("");
        bytes += ToBytes(pieces) + ToBytes(std::vector<std::uint16_t>{0, 1}) + TextBytes(name) +
                 ToBytes(animation);
        if (animation != BFComponent::kNone) {
            bytes += ToBytes(0.0f, 1.0f, std::uint16_t(BFAlphaAnimation::kFadeNotice));
        }
        bytes += ToBytes(BFComponent::kNone, kTextureSize, kTextureSize, std::uint8_t(0), 0u);
        if (IsContainer()) {
            bytes += ToBytes(0u, std::uint16_t(children.size()));
            for (const TestRecord& child : children) {
                bytes += ToBytes(child.kind, std::uint8_t(0)) + child.GetBytes();
            }
        }
        return bytes + after;
    }
};

// Text and font of a button or label.
inline std::string TextFields(std::string_view text)
{
    return ToBytes(std::uint16_t(0), BFComponent::kNoString) + TextBytes(text);
}

inline TestRecord TestButton(const std::string& name, const std::string& text = "",
                             std::uint16_t group = BFComponent::kNone, std::uint8_t kind = 3)
{
    constexpr std::array<std::uint16_t, 6> kColours = {0, 1, 2, 0, 1, 2};
    return {.kind = kind,
            .name = name,
            .width = 40,
            .height = 10,
            .after = TextFields(text) + ToBytes(kColours, BFComponent::Point{1, 1}, group, std::uint16_t(0))};
}

inline TestRecord TestLabel(const std::string& name, const std::string& text = "", std::uint8_t kind = 4)
{
    return {.kind = kind,
            .name = name,
            .width = 40,
            .height = 10,
            .after = ToBytes(std::uint16_t(0)) + TextFields(text) +
                     ToBytes(BFComponent::Point{0, 0}, BFColor{0, 0, 1, 1}, BFColor{0, 1, 0, 1},
                             BFColor{1, 0, 0, 1}, std::uint16_t(0))};
}

// Parent of the tested widget. It records the widget's messages, such as "1022 name" or "1026 5".
class TestOwner : public BFContainer {
public:
    explicit TestOwner(const char* name = "owner") { mName = name; }
    bool HandleMessage(const BFGameMessage& message) override
    {
        std::string text = std::to_string(message.GetID());
        for (std::size_t i = 0; i < message.GetPayloadCount(); ++i) {
            std::int32_t number = 0;
            std::uint16_t id = 0;
            if (const BFComponent* const component = FromMessage(message, i)) {
                text += ' ' + std::string(component->GetName().View());
            } else if (message.GetInt(i, number)) {
                text += ' ' + std::to_string(number);
            } else if (message.GetUShort(i, id)) {
                text += " child " + std::to_string(id);
            }
        }
        mHeard.push_back(text);
        return true;
    }
    std::vector<std::string> Take() { return std::exchange(mHeard, {}); }

private:
    std::vector<std::string> mHeard;
};

// The root has the colours red, green and blue, a button group and a fading animation. All characters are 8
// pixels wide and 10 high.
class WidgetTest : public testing::Test {
protected:
    WidgetTest()
    {
        const std::vector<BFColor> colours = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}};
        const std::vector<std::uint16_t> none;
        std::istringstream shell(
            TextBytes("") + ToBytes(0u, std::uint16_t(1)) + ToBytes(colours) +
            ToBytes(std::uint16_t(640), std::uint16_t(480), std::uint16_t(1), std::uint16_t(1)) +
            ToBytes(none));
        mRoot.ReadShell(shell, true);
        EXPECT_TRUE(shell);
        std::istringstream fonts(
            TextBytes("") + ToBytes(0u, 0u, 1u) + TextBytes("fixed") +
            ToBytes(std::array<std::uint16_t, 4>{8, 10, 8, 0}, std::uint8_t(1), 1.0f, 1.0f));
        BFFontMgr::Get()->LoadFontFile(fonts);
        EXPECT_TRUE(fonts);
        mRoot.AddChild(mOwner);
    }

    template <class T = BFComponent> T& Load(const TestRecord& record)
    {
        const BFRef<BFComponent> widget = BFCreateComponent(record.kind);
        std::istringstream in(record.GetBytes());
        widget->JoinTree(mOwner.Get(), 0); // as BFContainer does when it reads a file
        widget->Initialize();
        widget->Read(in);
        EXPECT_TRUE(in && in.peek() == EOF) << record.name;
        mOwner->AddChild(widget);
        widget->ResetImageSize();
        widget->UpdateAbsolutePosition();
        return dynamic_cast<T&>(*widget);
    }

    // These imitate how the root forwards pointer clicks and keys.
    void Click(BFComponent& target)
    {
        ASSERT_TRUE(target.IsVisible() && target.IsEnabled()) << target.GetName();
        target.SetFlag(BFComponent::kPressed, true);
        target.SetFlag(BFComponent::kPressed, false);
        target.OnClick(target.GetPosition().x, target.GetPosition().y, true);
    }
    template <class... T> static bool Send(BFComponent& target, std::uint16_t id, T... values)
    {
        return target.HandleMessage(*BFGameMessage::Create(id, values...));
    }

    std::vector<QuadRenderer::Quad> Draw(BFComponent& widget)
    {
        widget.SetFlag(BFComponent::kHasQuad, true);
        widget.CreateResources();
        widget.Update();
        return mTest.renderer.Take();
    }

    TestInterface mTest;
    BFScreen mRoot;
    BFRef<TestOwner> mOwner = BFRef<TestOwner>::Take(new TestOwner);
};
