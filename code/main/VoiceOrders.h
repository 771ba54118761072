#pragma once

#include "code/main/SquadLeader.h"
#include "platform/peripherals/SpeechRecognizer.h"

// Posts the message of the order that was spoken, or the answer of a squad that doesn't understand it.
void GiveSpokenOrder(SquadLeader& speaker, std::int32_t speakerID, const SpeechRecognizer::Result& spoken);
