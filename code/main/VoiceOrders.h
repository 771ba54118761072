#pragma once

#include "code/main/SquadLeader.h"
#include "platform/peripherals/SpeechRecognizer.h"

// Posts the message of the spoken order, or the squad's answer if the order makes no sense.
void GiveSpokenOrder(SquadLeader& speaker, std::int32_t speakerID, const SpeechRecognizer::Result& spoken);
