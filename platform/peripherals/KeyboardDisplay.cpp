#include "platform/peripherals/KeyboardDisplay.h"

#include <algorithm>
#include <array>

namespace {

class MemoryDisplay final : public KeyboardDisplay {
public:
    bool IsConnected() const override { return mConnected; }

    int AddText(bool scrolling, int width) override
    {
        return Add({.kind = scrolling ? Kind::ScrollingText : Kind::StaticText, .width = width});
    }
    int AddBitmap(const std::string& iconFile, int width, int height) override
    {
        return Add({.kind = Kind::Bitmap, .width = width, .height = height, .text = iconFile});
    }
    int AddBar(int width, int height) override
    {
        return Add({.kind = Kind::Bar, .width = width, .height = height});
    }

    bool SetOrigin(int object, int x, int y) override
    {
        return Change(object, [&](Object& o) { o.x = x, o.y = y; });
    }
    bool SetText(int object, const std::string& text) override
    {
        return Change(object, [&](Object& o) { o.text = text; });
    }
    bool SetFill(int object, float fill) override
    {
        return Change(object, [&](Object& o) { o.fill = std::clamp(fill, 0.0f, 1.0f); });
    }
    bool Show(int object, bool visible) override
    {
        return Change(object, [&](Object& o) { o.visible = visible; });
    }

    bool WasPressed(int button) const override
    {
        return mDown.at(std::size_t(button)) && !mDownBefore.at(std::size_t(button));
    }
    void Update(std::uint32_t) override { mDownBefore = mDown; }

    const std::vector<Object>& GetPage() const override { return mPage; }
    void SetButton(int button, bool down) override { mDown.at(std::size_t(button)) = down; }
    void Connect(bool connected) override { mConnected = connected; }

private:
    int Add(Object object)
    {
        mPage.push_back(std::move(object));
        return int(mPage.size()) - 1;
    }
    template <class Action> bool Change(int object, Action action)
    {
        if (object < 0 || std::size_t(object) >= mPage.size()) {
            return false;
        }
        action(mPage[std::size_t(object)]);
        return true;
    }

    std::vector<Object> mPage;
    std::array<bool, kButtons> mDown = {};
    std::array<bool, kButtons> mDownBefore = {};
    bool mConnected = true;
};

} // namespace

std::unique_ptr<KeyboardDisplay> KeyboardDisplay::Open(std::string_view driver, const std::string&, int, int)
{
    return driver == "memory" ? std::make_unique<MemoryDisplay>() : nullptr;
}
