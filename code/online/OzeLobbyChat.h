#pragma once

#include <string>

// The way into the service's chat, for whoever offers it to players. Its owner steps it each frame.
class OzeLobbyChat {
public:
    enum State { kEnded = 1, kIdle = 3, kLogIn, kTalking, kNoServer, kRefused, kLost };

    void LogIn(std::string nickname, std::string gameTag, std::string userName, bool hasServer);
    bool Step(); // whether the conversation goes on
    State GetState() const { return mState; }

private:
    State mState = kIdle;
    bool mHasServer = false;
    std::string mNickname, mGameTag, mUserName;
};
