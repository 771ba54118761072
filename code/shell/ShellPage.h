#pragma once

#include "common/code/ui/BFContainer.h"

// A plain page, such as the credits or a tab of the options.
class ShellPage : public BFContainer {
public:
    virtual void Enter() {}
    virtual void Leave() {}
};
