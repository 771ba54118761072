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
        int width = 0; // in pixels, for texts the widest
        int height = 0;
        std::string text = {}; // of a bitmap: its icon file
        float fill = 0;        // of a bar, 0 to 1
        bool visible = true;
    };
    static constexpr int kButtons = 4;

    // Driver "keyboard" asks g15daemon, "memory" only keeps the page. Null when there is no such display.
    static std::unique_ptr<KeyboardDisplay> Open(std::string_view driver, const std::string& applet,
                                                 int width, int height);
    virtual ~KeyboardDisplay() = default;
    virtual bool IsConnected() const = 0;

    // Each answers the object's number; texts are small and left-aligned.
    virtual int AddText(bool scrolling, int width) = 0;
    virtual int AddBitmap(const std::string& iconFile, int width, int height) = 0;
    virtual int AddBar(int width, int height) = 0;

    // False for an object that the page does not hold.
    virtual bool SetOrigin(int object, int x, int y) = 0;
    virtual bool SetText(int object, const std::string& text) = 0;
    virtual bool SetFill(int object, float fill) = 0;
    virtual bool Show(int object, bool visible) = 0;

    virtual bool WasPressed(int button) const = 0; // down now and up at the last update
    virtual void Update(std::uint32_t tick) = 0;   // once a frame: draws the page

    // For tests with "memory".
    virtual const std::vector<Object>& GetPage() const = 0;
    virtual void SetButton(int button, bool down) = 0;
    virtual void Connect(bool connected) = 0;
};
