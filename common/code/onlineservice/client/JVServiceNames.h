#pragma once

#include "common/code/onlineservice/client/JVServiceConnectionTable.h"

inline const JVServiceName kLadderService{"ladderquery"};
inline const JVServiceName kAlgorithmService{"remotealgorithm"};
inline const JVServiceName kDataService{"persistantdata"}; // the service's own spelling
inline const JVServiceName kClanService{"clanservice"};

enum JVServiceError { kNoServiceServer = 55, kNoServiceProxy = 58 }; // why a service can't be reached

constexpr double kServiceIdle = 120; // seconds until an unused service is disconnected
