#pragma once

#include "common/code/core/BFRef.h"

#include <memory>

class BFComponent;
class BFComponentModel;
class BFScreen;

// The component that keys mean: the one that the pointer was moved to last, or that the arrow keys have led
// to since. The player may change between pointer and keys at any time. A page opens without one, a dialog
// with its main button.
//
// Arrow keys stop at each focusable component of the open screens, and at each list and number box as a
// whole; the heads of a list that sort it are stops of their own.
class BFKeyFocus {
public:
    explicit BFKeyFocus(BFScreen& root);
    ~BFKeyFocus();
    BFKeyFocus(const BFKeyFocus&) = delete;
    BFKeyFocus& operator=(const BFKeyFocus&) = delete;

    void SetByPointer(BFComponent* hit); // null: nothing is lit any more
    // An arrow key: 0 left, 1 right, 2 up, 3 down. The focus and what it is part of may use it, as a list
    // does; else it leads to the nearest stop. False when there is none.
    bool Move(int direction);
    bool MoveToNextField(); // for typing; after the last comes the first

    BFComponent* Get() const; // null once it is hidden or disabled, like what lies behind a dialog
    bool CameByKeys() const { return mCameByKeys && Get(); }
    void DrawFrame(); // around it, if it came by keys

private:
    void Set(BFComponent& component, bool byKeys);

    BFScreen& mRoot;
    BFRef<BFComponent> mContainer; // of the focus, which is its focused child
    bool mCameByKeys = false;
    std::unique_ptr<BFComponentModel> mFrame;
};
