#pragma once

// Inside this folder: the filter that writes the bytes it gets to their places in a file. Its drive may stop answering.

#include "platform/base/File.h"
#include "platform/media/CodecSettings.h"
#include "platform/media/GraphFilter.h"

#include <functional>

class FileWriter : public GraphFilter, public IFileSinkFilter {
public:
    FileWriter() : GraphFilter(1, 0) {}
    ~FileWriter() override;

    void SetFileName(const CString& path, bool isRecording, HANDLE stop) override;
    HRESULT Keep(std::atomic<double>* donePart) override;

private:
    struct Keeping {
        std::atomic<bool> isDecided; // by who comes first: it is kept, or given up
        std::atomic<double> donePart = 0;
    };
    class File : public CReplaceFile {
    public:
        void BeginToFlush() const; // and does not wait
        // Of an MP4 file, for players that load it from the web. All of it may have to be moved for that.
        void PutIndexFirst(Keeping& keeping);

    private:
        void MakeRoom(ULONGLONG size, Keeping& keeping); // at the start
    };

    bool Accepts(InputPin&, const CMediaType& type) override { return type.majortype == CMediaType::Stream; }
    HRESULT Start() override;
    HRESULT Receive(InputPin&, const CMediaSample& sample) override;
    HRESULT EndOfStream(InputPin&) override;

    // Does it with the file. Waits for a minute, or as long as `goesOn` says.
    HRESULT Try(std::function<void(File&)> work);
    HRESULT Try(std::function<void(File&)> work, const std::function<bool(int waited)>& goesOn);
    bool GoesOn(int waited, int longest) const;

    CString m_path;
    bool m_isRecording = false;
    HANDLE m_stop = nullptr;
    std::shared_ptr<File> m_file = std::make_shared<File>();
    std::size_t m_unflushed = 0; // bytes
    bool m_isComplete = false;
};
