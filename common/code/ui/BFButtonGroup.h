#pragma once

class BFButton;

// Of the buttons that name one group, one is selected.
struct BFButtonGroup {
    BFButton* selected = nullptr;

    void Select(BFButton& button, bool withSound);
};
