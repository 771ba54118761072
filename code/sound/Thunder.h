#pragma once

// Lightning and its thunder, every minute or so, in missions with such weather.
class Thunder {
public:
    void Start();
    void Update();

private:
    float mNext = 0; // on the game's clock
};
