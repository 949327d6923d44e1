#pragma once

// Writes a film that nobody watches to a file, with an engine of its own. The file appears when it is complete: whoever
// destroys a writer before that leaves nothing behind.
//
//   CProxyWriter writer([](HRESULT result) { ... });   called once, on a thread of the engine
//   if (!writer.Start(source, path)) ...               GetReason says why not
//
// Of one thread.

#include "engine/exporting/ExportFile.h"

namespace OrvanAV {

namespace Rec {
class CRecList;
}

class FilmWriter {
public:
    using Listener = std::function<void(HRESULT)>;

    virtual ~FilmWriter();
    FilmWriter(const FilmWriter&) = delete;
    FilmWriter& operator=(const FilmWriter&) = delete;

    // --- Once it has been started ---
    void CutShort() { m_file->CutShort(); } // what there is becomes the file
    void Suspend() { m_file->Suspend(); }
    void Resume() { m_file->Resume(); }
    int GetProgress() const;                                                       // percent
    CString GetReason() const { return m_file ? m_file->GetReason() : CString(); } // fit to show

protected:
    enum Pace { AtOnce, InBackground }; // which leaves processor and drives to everybody else
    FilmWriter(Listener listener, Pace pace);

    // Of what has been described to the engine.
    bool Write(CExporter* exporter, CExportOptions* options, const CTRange& range, int quality, const CString& path);

    const Kernel::CPtr<CRenderEngine> m_engine;

private:
    const Listener m_listener;
    std::unique_ptr<CExportFile> m_file; // since it was started
};

// Writes a part of a film as good as it can be exported; its pictures only.
class CPreviewFileWriter : public FilmWriter {
public:
    explicit CPreviewFileWriter(Listener listener) : FilmWriter(std::move(listener), AtOnce) {}
    bool Start(const Rec::CRecList& film, const CVideoStreamInfo& format, const CTRange& range, const CString& path);
};

// Writes a small copy of a file's pictures: a proxy.
class CProxyWriter : public FilmWriter {
public:
    explicit CProxyWriter(Listener listener) : FilmWriter(std::move(listener), InBackground) {}
    bool Start(const CString& source, int stream, const CString& path);
};

// Writes the sound of a file as plain samples.
class CAudioConformer : public FilmWriter {
public:
    explicit CAudioConformer(Listener listener) : FilmWriter(std::move(listener), InBackground) {}
    bool Start(const CString& source, int stream, const CString& path);
};

} // namespace OrvanAV
