/*
 * Recognises a fixed list of spoken phrases with pocketsphinx. Open loads a model, and
 * SetVocabulary then teaches the decoder the words and builds a grammar from the phrases. Process
 * takes samples and divides them into recordings, each ending when speech stops or lasts too long.
 * After that, GetResults turns the decoder's text into a phrase's number and a score. An empty
 * phrase list marks a recognizer without a usable vocabulary, for which Process does nothing.
 */
#include "platform/peripherals/SpeechRecognizer.h"

#include <pocketsphinx.h>
#include <sphinxbase/err.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <numeric>
#include <set>
#include <sstream>
#include <string>

namespace {

constexpr std::string_view kModels = "/usr/share/pocketsphinx/model/";
constexpr std::size_t kLongestRecording = 8 * 16000; // in samples; longer speech is cut off
constexpr float kWorstFrame = -50;                   // average score per frame that counts as -1
constexpr double kOtherSound = 1e-18; // likelihood of other speech; a higher value rejects more orders

const char* const kSounds[] = { // English phonemes, as the models name them
    "AA", "AE", "AH", "AO", "AW", "AY", "B",  "CH", "D", "DH", "EH", "ER", "EY",
    "F",  "G",  "HH", "IH", "IY", "JH", "K",  "L",  "M", "N",  "NG", "OW", "OY",
    "P",  "R",  "S",  "SH", "T",  "TH", "UH", "UW", "V", "W",  "Y",  "Z",  "ZH"};

// One deleter for all three library types; the pointer's type selects the function that frees it.
struct Closer {
    void operator()(ps_decoder_t* decoder) const { ps_free(decoder); }
    void operator()(cmd_ln_t* settings) const { cmd_ln_free_r(settings); }
    void operator()(fsg_model_t* grammar) const { fsg_model_free(grammar); }
};

using Phrases = std::map<std::string, int, std::less<>>; // phrase to number

// A line holds a number and then the words, so "7  open   fire" maps "open fire" to 7. If a phrase
// occurs twice, the later number wins.
Phrases ReadPhrases(std::string_view vocabulary) // empty when a line is damaged
{
    Phrases phrases;
    std::istringstream lines{std::string(vocabulary)};
    for (std::string line; std::getline(lines, line);) {
        std::istringstream in(line);
        int number = 0;
        std::string phrase;
        in >> number;
        for (std::string word; in >> word;) {
            phrase += (phrase.empty() ? "" : " ") + word; // separated by single spaces, as in results
        }
        // Also catches a line without a number: the failed read leaves the stream unable to
        // deliver words. A blank line counts as damaged too.
        if (phrase.empty()) {
            return {};
        }
        phrases[phrase] = number;
    }
    return phrases;
}

class SphinxRecognizer final : public SpeechRecognizer {
public:
    explicit SphinxRecognizer(const std::string& model)
        : mDictionary(std::string(kModels) + model + "/cmudict-" + model + ".dict")
    {
        err_set_logfp(nullptr); // pocketsphinx would write every setting to the error output
        const std::string network = std::string(kModels) + model + "/" + model;
        mSettings.reset(cmd_ln_init(nullptr, ps_args(), 1, "-hmm", network.c_str(), nullptr));
        // Stays null if the settings or the model couldn't be loaded, which IsReady reports.
        mDecoder.reset(mSettings ? ps_init(mSettings.get()) : nullptr);
    }

    bool IsReady() const { return mDecoder != nullptr; }

    bool SetVocabulary(std::string_view vocabulary) override
    {
        mPhrases = ReadPhrases(vocabulary);
        // The order matters, since the grammar can only use words that the decoder already knows.
        // A failure in either step clears the phrases and so switches recognition off.
        if (mPhrases.empty() || !AddWords() || !SetGrammar()) {
            mPhrases.clear();
        }
        return !mPhrases.empty();
    }

    bool CheckUser(std::string_view user) const override { return !user.empty(); }
    void Adapt(std::string_view) override {} // the model is the same for every speaker

    unsigned Process(std::span<const std::int16_t> samples) override
    {
        if (mPhrases.empty()) {
            return 0;
        }
        // The first samples after a finished recording start a new one, and with it the results of
        // the last are gone.
        if (!mRecording) {
            ps_start_utt(mDecoder.get());
            mRecording = true;
            mSpeech = false;
            mRecorded = 0;
        }
        ps_process_raw(mDecoder.get(), samples.data(), samples.size(), 0, 0);
        mRecorded += samples.size();
        const bool speaks = ps_get_in_speech(mDecoder.get()) != 0;
        // Silence before the first word doesn't end a recording, but silence after speech does.
        // Without any speech, it runs until it exceeds 128000 samples.
        const bool finished = (mSpeech && !speaks) || mRecorded > kLongestRecording;
        mSpeech = mSpeech || speaks;
        const unsigned flags = mSpeech ? unsigned(kSpeechDetected) : 0;
        if (!finished) {
            return flags;
        }
        ps_end_utt(mDecoder.get());
        mRecording = false;
        // A recording that was cut off without speech gets these flags as well, but not
        // kSpeechDetected, and GetResults returns false for it.
        return flags | kResultReady | kRecordingFinished;
    }

    bool GetResults(std::vector<Result>& results) override
    {
        results.clear();
        // Also covers a call before the first recording, when the decoder has nothing to tell.
        if (mRecording || !mSpeech) {
            return false;
        }
        std::int32_t score = 0;
        const char* spoken = ps_get_hyp(mDecoder.get(), &score);
        // A missing text is looked up as an empty phrase, which ReadPhrases never stores, so it
        // counts as unknown.
        const auto phrase = mPhrases.find(spoken ? spoken : "");
        // At least 1, to avoid a division by zero.
        const float frames = float(std::max(ps_get_n_frames(mDecoder.get()), 1));
        if (phrase == mPhrases.end()) {
            // Speech that matched no phrase is still a result, with -1 in place of a number.
            results.push_back({-1, -100});
        } else {
            // A score of -5000 over 200 frames averages -25, which gives -0.5.
            results.push_back({phrase->second, float(score) / frames / -kWorstFrame});
        }
        return true;
    }

private:
    // Adds only the words in use: loading the whole dictionary takes ten times as long.
    bool AddWords()
    {
        // A set, so that a word shared by several phrases counts once in the comparison at the
        // end.
        std::set<std::string, std::less<>> words;
        for (const auto& [phrase, number] : mPhrases) {
            std::istringstream in(phrase);
            words.insert(std::istream_iterator<std::string>(in), {});
        }
        std::size_t found = 0;
        std::ifstream in(mDictionary);
        for (std::string line; std::getline(in, line);) {
            const std::size_t end = line.find(' ');
            const std::string word = line.substr(0, end);
            // The dictionary marks further pronunciations of a word with a number: "open(2)".
            const std::string_view plain = std::string_view(word).substr(0, word.find('('));
            if (end == std::string::npos || !words.contains(plain)) {
                continue;
            }
            // Only the plain entry counts: "open" and "open(2)" are both added but raise the
            // number by one. The total therefore shows whether the dictionary has every word.
            found += plain == word;
            AddWord(word, line.c_str() + end + 1);
        }
        return found == words.size();
    }

    // The grammar has a path for each phrase, and a loop of single phonemes that catches all other speech.
    bool SetGrammar()
    {
        constexpr int kStart = 0, kEnd = 1, kOther = 2;
        // A phrase needs a state between each two words, which is one per space.
        const auto addInnerStates = [](int count, const auto& phrase) {
            return count + int(std::ranges::count(phrase.first, ' '));
        };
        logmath_t* scale = ps_get_logmath(mDecoder.get());
        // For "fire" and "open fire" this gives four states: the three fixed ones and one between
        // the two words.
        const int states = std::accumulate(mPhrases.begin(), mPhrases.end(), kOther + 1, addInnerStates);
        const std::unique_ptr<fsg_model_t, Closer> grammar(fsg_model_init("orders", scale, 1, states));
        grammar->start_state = kStart;
        grammar->final_state = kEnd;
        int next = kOther + 1;
        for (const auto& [phrase, number] : mPhrases) {
            std::istringstream in(phrase);
            int from = kStart;
            for (std::string word; in >> word;) {
                // Phrases have no trailing space, so reading the last word reaches the end of the
                // stream. "open fire" thus leads from state 0 to 3 and from there to 1.
                const int to = in.eof() ? kEnd : next++;
                fsg_model_trans_add(grammar.get(), from, to, 0,
                                    fsg_model_word_add(grammar.get(), word.c_str()));
                from = to;
            }
        }
        // Each sound after the first costs this much, so other speech of three sounds pays twice.
        // The loop therefore wins only where the phrases fit badly.
        const int unlikely = logmath_log(scale, kOtherSound);
        for (const char* sound : kSounds) {
            // The brackets keep a phoneme's name apart from ordinary words of the dictionary.
            const std::string word = std::string("<") + sound + ">";
            AddWord(word, sound);
            const int id = fsg_model_word_add(grammar.get(), word.c_str());
            fsg_model_trans_add(grammar.get(), kStart, kOther, 0, id);
            fsg_model_trans_add(grammar.get(), kOther, kOther, unlikely, id);
            fsg_model_trans_add(grammar.get(), kOther, kEnd, unlikely, id);
        }
        return ps_set_fsg(mDecoder.get(), "orders", grammar.get()) == 0 &&
               ps_set_search(mDecoder.get(), "orders") == 0;
    }

    void AddWord(const std::string& word, const char* sounds)
    {
        // The decoder keeps its words when the vocabulary changes, so each is added just once.
        if (mKnownWords.insert(word).second) {
            // The 0 puts off updating the search, which SetGrammar sets up after the words are in.
            ps_add_word(mDecoder.get(), word.c_str(), sounds, 0);
        }
    }

    std::string mDictionary;
    // Declared before the decoder, and so freed after it.
    std::unique_ptr<cmd_ln_t, Closer> mSettings;
    std::unique_ptr<ps_decoder_t, Closer> mDecoder;
    std::set<std::string> mKnownWords;
    Phrases mPhrases;
    bool mRecording = false;
    bool mSpeech = false; // since the recording began
    std::size_t mRecorded = 0;
};

} // namespace

std::unique_ptr<SpeechRecognizer> SpeechRecognizer::Open(std::string_view driver, std::string_view network)
{
    // Only the first line names the model: "en-us" followed by a line break and more text gives
    // "en-us".
    const std::string_view model = network.substr(0, network.find_first_of("\r\n"));
    // The name becomes part of file paths, so slashes, dots, digits and capitals are refused.
    const bool named = !model.empty() &&
                       std::ranges::all_of(model, [](char c) { return (c >= 'a' && c <= 'z') || c == '-'; });
    if (driver != "sphinx" || !named) {
        return nullptr;
    }
    auto recognizer = std::make_unique<SphinxRecognizer>(std::string(model));
    return recognizer->IsReady() ? std::move(recognizer) : nullptr;
}
