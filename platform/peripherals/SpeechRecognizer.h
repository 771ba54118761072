#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

// Finds out which of some phrases was spoken. It is given the contents of the three voice files.
class SpeechRecognizer {
public:
    enum Flags : unsigned { kResultReady = 1, kSpeechDetected = 2, kRecordingFinished = 4 };
    struct Result {
        int phrase;  // number in the vocabulary
        float score; // 0 is perfect, below -1 not understood
    };

    // Driver "sphinx" or "none". The network file holds the name of a speech model: en-us. Null when there is
    // no such model.
    static std::unique_ptr<SpeechRecognizer> Open(std::string_view driver, std::string_view network);
    virtual ~SpeechRecognizer() = default;

    // Lines of a number and its phrase. False when it is damaged or the model lacks a word; nothing is
    // understood then.
    virtual bool SetVocabulary(std::string_view vocabulary) = 0;
    virtual bool CheckUser(std::string_view user) const = 0; // false when the data cannot be used
    virtual void Adapt(std::string_view user) = 0;           // to the speaker

    // The next 16-bit mono samples, 16000 a second. Answers flags; a phrase ends with the silence after it.
    virtual unsigned Process(std::span<const std::int16_t> samples) = 0;
    // The best first. False when nothing was spoken.
    virtual bool GetResults(std::vector<Result>& results) = 0;
};
