#pragma once

#include <string>

// The connection to the service's chat. Its owner must call Step in each frame.
class OzeLobbyChat {
public:
    enum State { kEnded = 1, kIdle = 3, kLogIn, kTalking, kNoServer, kRefused, kLost };

    void LogIn(std::string nickname, std::string gameTag, std::string userName, bool hasServer);
    bool Step(); // false while there is no connection
    State GetState() const { return mState; }

private:
    State mState = kIdle;
    bool mHasServer = false;
    std::string mNickname, mGameTag, mUserName;
};
