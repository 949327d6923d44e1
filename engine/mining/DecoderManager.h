#pragma once

// Which installed decoder reads which codec. Each codec has a list of decoders in the order in which they are tried,
// first the one that worked last time. A decoder that crashed the program is not tried again. Any thread.

#include "platform/devices/InstalledDecoders.h"

#include <map>
#include <mutex>

namespace OrvanAV {

class CDecoderManager {
public:
    static CDecoderManager& Instance();

    void Load();                       // from the settings, when the program starts
    CString GetCrashedDecoder() const; // that has ended the program the last time; empty: none
    void Enable(bool isEnabled);       // at first none of them is used

    struct Choice {
        InstalledDecoder decoder;
        CString mediaFile; // with which it was found
    };
    using Choices = std::map<CString, std::vector<Choice>>; // by codec: "video\\h264"
    Choices GetChoices() const;
    void SetChoices(const Choices& choices); // and saves them
    // All that could read the streams of a file. The program reads most codecs itself, unless one is chosen for them.
    static Choices FindChoices(const CString& mediaFile);
    // Is there any for what the program does not read itself?
    static bool HasChoicesFor(const CString& mediaFile);

    std::vector<CString> GetBlacklist() const; // decoders that have ended the program, by their names
    void SetBlacklist(const std::vector<CString>& names);

private:
    std::unique_ptr<PacketDecoder> FindDecoder(const DecoderRequest& stream);
    bool Works(const InstalledDecoder& decoder, const DecoderRequest& stream);
    void Save() const;

    mutable std::mutex m_lock; // guards what follows
    Choices m_choices;
    std::vector<CString> m_blacklist; // by their names
    std::map<CString, bool> m_tried;  // by codec and name: did it work?
    CString m_crashed;
};

} // namespace OrvanAV
