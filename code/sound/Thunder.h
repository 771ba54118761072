#pragma once

// Lightning and thunder about once a minute, in missions with rain or thunderstorms.
class Thunder {
public:
    void Start();
    void Update();

private:
    float mNext = 0; // game time
};
