#include "engine/exporting/PngListExporter.h"

#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/drawing/FilterManager.h"

#include <deque>
#include <future>

namespace OrvanAV {

// Until all pictures are there, the folder's name says so: the program may be killed.
HRESULT CPngListExporter::Export() {
    const CString path = GetOption(GUID_OptionFileName, CString());
    OCFileName folder(OCFileName::Join(OCFileName::GetPath(path), OCFileName::GetTitle(path)));
    OCFileName unfinished(FormatTranslated(u"%s (unfinished)", CString(folder)));
    unfinished.MakeUnique();
    m_folder = unfinished;
    if (!OCFileName::CreateFolder(m_folder)) {
        return Fail(ExportResult_NotStarted, FormatTranslated(u"The folder \"%s\" could not be made.", m_folder));
    }
    BeginPass();
    HRESULT result = WritePictures(OCFileName::GetFile(folder));
    if (SUCCEEDED(result) && !IsAborted()) {
        folder.MakeUnique();
        if (MoveFileW(unfinished, folder)) {
            m_folder = folder;
            return result;
        }
        result = Fail(ExportResult_Aborted, FormatTranslated(u"The folder \"%s\" could not be made.", CString(folder)));
    }
    if (!KnownFiles::IsSilent(m_folder)) {
        OCFileName::DeleteDirectory(m_folder);
    }
    return result;
}

// Compressing takes longer than making them, so several are at it.
HRESULT CPngListExporter::WritePictures(const CString& title) {
    std::deque<std::future<bool>> written;
    const auto finish = [&](std::size_t most) {
        while (written.size() > most) {
            const bool isThere = written.front().get(); // which can be asked once
            written.pop_front();
            if (!isThere) {
                return Fail(
                    ExportResult_Aborted,
                    FormatTranslated(
                        u"The pictures could not be written to \"%s\". The disk may be full, or does not answer.",
                        m_folder));
            }
        }
        return S_OK;
    };
    constexpr DWORD checkFilesEvery = 1'000; // milliseconds
    HRESULT result = S_OK;
    DWORD checked = GetTickCount();
    for (int number = 1; SUCCEEDED(result) && !IsAborted();) {
        CContextPtr<CMediaFrame> frame;
        const bool isTaken = TakePicture(frame, checkFilesEvery), isEnd = isTaken && !frame;
        if (isEnd || GetTickCount() - checked >= checkFilesEvery) {
            result = CheckNeededFiles();
            checked = GetTickCount();
        }
        if (isEnd || FAILED(result)) {
            break;
        }
        if (!isTaken) {
            continue;
        }
        CString name;
        name.Format(u"%s %05d.png", title, number++);
        written.push_back(std::async(std::launch::async, [frame, path = OCFileName::Join(m_folder, name)] {
            const CBitmap& bitmap = *dynamic_cast<const CVideoFrame&>(*frame.Get()).GetBitmap();
            return OrvanGDI::FilterManager::GetInstance()->Save(bitmap, path);
        }));
        result = finish(static_cast<std::size_t>(GetProcessorCount()));
    }
    const HRESULT last = finish(0);
    return FAILED(result) ? result : last;
}

bool CPngListExporter::TakePicture(CContextPtr<CMediaFrame>& frame, DWORD ms) {
    const HANDLE events[] = {GetExitEvent(), m_videoSource->GetFrameEvent()};
    CTRange range;
    if (WaitForMultipleObjects(2, events, ms) != WAIT_OBJECT_0 + 1 || !m_videoSource->TakeFrame(frame, &range)) {
        return false;
    }
    m_videoSource->ReturnFrame(frame);
    if (frame) {
        ReportStreamPosition(VideoStream, range.GetLeft());
    }
    if (m_previewWarehouse) {
        frame ? m_previewWarehouse->TryStoreFrame(frame, range) : m_previewWarehouse->PutEndMarker(0);
    }
    return true;
}

} // namespace OrvanAV
