#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

// Recognises spoken phrases. The string views are the contents of the three voice files.
class SpeechRecognizer {
public:
    enum Flags : unsigned { kResultReady = 1, kSpeechDetected = 2, kRecordingFinished = 4 };
    struct Result {
        int phrase;  // number in the vocabulary
        float score; // 0 is perfect, below -1 not understood
    };

    // Driver "sphinx" or "none". The network file contains the name of a speech model, such as en-us. Null
    // when that model isn't installed.
    static std::unique_ptr<SpeechRecognizer> Open(std::string_view driver, std::string_view network);
    virtual ~SpeechRecognizer() = default;

    // Each line has a number and its phrase. False, and nothing is recognised, when the text is damaged or
    // the model lacks a word.
    virtual bool SetVocabulary(std::string_view vocabulary) = 0;
    virtual bool CheckUser(std::string_view user) const = 0; // false when the data cannot be used
    virtual void Adapt(std::string_view user) = 0;           // tunes the model to the user's voice, if it can

    // Takes the next 16-bit mono samples, 16000 a second. Returns Flags; silence ends a phrase.
    virtual unsigned Process(std::span<const std::int16_t> samples) = 0;
    // Best result first. False when nothing was spoken.
    virtual bool GetResults(std::vector<Result>& results) = 0;
};
