/*
 * Keeps the objects in a vector and hands out their indices as numbers. The setters all go through
 * Change, which checks the number before it applies their action. No object is ever removed, so a
 * number stays valid as long as the display.
 */
#include "platform/peripherals/MemoryDisplay.h"

#include <algorithm>

int MemoryDisplay::Add(Object object)
{
    mPage.push_back(std::move(object));
    return int(mPage.size()) - 1;
}

template <class Action> bool MemoryDisplay::Change(int object, Action action)
{
    if (object < 0 || std::size_t(object) >= mPage.size()) {
        return false;
    }
    action(mPage[std::size_t(object)]);
    return true;
}

int MemoryDisplay::AddText(bool scrolling, int width)
{
    return Add({.kind = scrolling ? Kind::ScrollingText : Kind::StaticText, .width = width});
}

int MemoryDisplay::AddBitmap(const std::string& iconFile, int width, int height)
{
    return Add({.kind = Kind::Bitmap, .width = width, .height = height, .text = iconFile});
}

int MemoryDisplay::AddBar(int width, int height)
{
    return Add({.kind = Kind::Bar, .width = width, .height = height});
}

bool MemoryDisplay::SetOrigin(int object, int x, int y)
{
    return Change(object, [&](Object& o) { o.x = x, o.y = y; });
}

bool MemoryDisplay::SetText(int object, const std::string& text)
{
    return Change(object, [&](Object& o) { o.text = text; });
}

bool MemoryDisplay::SetFill(int object, float fill)
{
    // Keeps a bar from being painted beyond its own width.
    return Change(object, [&](Object& o) { o.fill = std::clamp(fill, 0.0f, 1.0f); });
}

bool MemoryDisplay::Show(int object, bool visible)
{
    return Change(object, [&](Object& o) { o.visible = visible; });
}

bool MemoryDisplay::WasPressed(int button) const
{
    // A button outside 0 to 3 throws std::out_of_range; a negative one becomes a huge index and
    // does too.
    return mDown.at(std::size_t(button)) && !mDownBefore.at(std::size_t(button));
}
