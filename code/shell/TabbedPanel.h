#pragma once

#include "code/shell/ShellPanel.h"

class TabbedPanel final : public ShellPanel {
public:
    TabbedPanel() : ShellPanel({2, 3}) {}
};
