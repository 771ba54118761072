#pragma once

#include "common/code/onlineservice/client/JVServiceConnectionTable.h"

inline const JVServiceName kLadderService{"ladderquery"};
inline const JVServiceName kAlgorithmService{"remotealgorithm"};
inline const JVServiceName kDataService{"persistantdata"}; // so it is called there
inline const JVServiceName kClanService{"clanservice"};

enum JVServiceError { kNoServiceServer = 55, kNoServiceProxy = 58 }; // why one can't be reached

constexpr double kServiceIdle = 120; // in seconds: then it is given up
