#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The small display of some keyboards: a page of objects, with four soft buttons below it.
class KeyboardDisplay {
public:
    enum class Kind { ScrollingText, StaticText, Bitmap, Bar };
    struct Object {
        Kind kind;
        int x = 0;
        int y = 0;
        int width = 0; // in pixels; the maximum for texts
        int height = 0;
        std::string text = {}; // bitmaps: the icon file
        float fill = 0;        // bars: filled part, 0 to 1
        bool visible = true;
    };
    static constexpr int kButtons = 4;

    // Driver "keyboard" uses g15daemon, "memory" only stores the page. Null without such a display.
    static std::unique_ptr<KeyboardDisplay> Open(std::string_view driver, const std::string& applet,
                                                 int width, int height);
    virtual ~KeyboardDisplay() = default;
    virtual bool IsConnected() const = 0;

    // Return the object's number. Texts are small and left-aligned.
    virtual int AddText(bool scrolling, int width) = 0;
    virtual int AddBitmap(const std::string& iconFile, int width, int height) = 0;
    virtual int AddBar(int width, int height) = 0;

    // False when the page has no such object.
    virtual bool SetOrigin(int object, int x, int y) = 0;
    virtual bool SetText(int object, const std::string& text) = 0;
    virtual bool SetFill(int object, float fill) = 0;
    virtual bool Show(int object, bool visible) = 0;

    virtual bool WasPressed(int button) const = 0; // down now, but not at the last update
    virtual void Update(std::uint32_t tick) = 0;   // once a frame: draws the page

    // For tests with driver "memory".
    virtual const std::vector<Object>& GetPage() const = 0;
    virtual void SetButton(int button, bool down) = 0;
    virtual void Connect(bool connected) = 0;
};
