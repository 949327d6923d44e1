#pragma once

// Draws the sound of files in the background: always that of a file's first audio stream. A picture is made of tiles of
// 128 pixels. What is there is answered at once; the rest is queued, and the window is told when it is there
// (WAVEFORMNOTIFY in ServerMessages.h), so that it orders again.
//
// Close views are made from the sound itself. Those from far away need the file's peak file, which its writer
// makes once, and which is kept. Any thread may ask.

#include "engine/description/RenderTypes.h"
#include "engine/servers/ServerMessages.h"
#include "engine/servers/Waveform.h"
#include "engine/servers/WaveformFileWriter.h"
#include "platform/kernel/ExpiryCache.h"

#include <list>
#include <set>

namespace OrvanAV {

class CWaveformFile;
class CWaveformTaskManager;
class RenderServices;

class CWaveformServer : public OCWorkerThread, public Kernel::CRefCount {
public:
    explicit CWaveformServer(RenderServices& engine);
    ~CWaveformServer() override;

    static constexpr int GetPixelsPerWaveform() { return 128; }
    static void SetFolder(const CString& folder); // of the peak files; before the first engine starts

    void SetTaskManager(CWaveformTaskManager* tasks) { m_tasks = tasks; } // without one, peak files are made at once
    CWaveformFileWriter& GetFileWriter() { return m_writer; }

    // Of its path, size and time: a file that has changed is another one. None when it is not there.
    static std::optional<std::uint32_t> GetHash(const CString& path);
    static CString GetWaveformFilePath(const CString& path);   // empty when the media file is not there
    void NotifyCreatedFile(const CString& path, bool created); // by the writer

    // The tiles of these pixels, as far as they are there: true when that is all of them. Otherwise the order is queued
    // if asked to, and gets an id. The scale: samples in a pixel.
    bool Order(std::vector<Kernel::CPtr<CWaveform>>& tiles, const CString& path, double scale, std::int64_t start,
               std::int64_t length, bool request, const ServerClient& client, std::int32_t& id);
    bool Cancel(std::int32_t id); // false: it is done, or was never given

    void Exit(); // returns at once; nothing is made any more
    void Go() override;

private:
    struct Tile {
        std::uint32_t file; // changes with the file
        std::int64_t scale; // in parts of a sample
        std::int64_t index;
        friend auto operator<=>(const Tile&, const Tile&) = default;
    };
    struct Request {
        CString path;
        std::uint32_t file;
        double scale;
        std::int64_t start;
        std::int64_t length;
        ServerClient client;
        std::int32_t id;
    };

    template<class Function>
    static void ForEachTile(std::int64_t start, std::int64_t length, const Function& function);
    static Tile GetTile(std::uint32_t file, double scale, std::int64_t index);

    bool TakeNext(Request& request);
    void Work(const Request& request);
    void Defer(const Request& request);
    void TakeAwake();
    void Notify(const Request& request) const;
    static CmdResult ReadTile(Kernel::CPtr<CWaveform>& tile, CWaveformFile& peaks, double scale, std::int64_t index);
    CmdResult MakeTile(Kernel::CPtr<CWaveform>& tile, const Request& request, std::int64_t index);

    RenderServices& m_engine;
    Kernel::CExpiryCache<Kernel::CPtr<CWaveform>, Tile> m_cache{10 << 20, 99'999};
    CEvent m_hasWork;
    std::atomic<CWaveformTaskManager*> m_tasks = nullptr;

    mutable CCriticalSection m_lock; // guards what follows
    std::list<Request> m_requests;
    std::list<Request> m_deferred; // until their peak files are there, or the drives of the others have woken up
    std::set<CString> m_awaited;   // media files whose peak files have been asked for
    std::int32_t m_nextID = 0;

    CWaveformFileWriter m_writer{m_engine, *this}; // the last member: its thread reports to this server until it ends
};

} // namespace OrvanAV
