#include "engine/exporting/PngListExporter.h"

#include "engine/templates/OptionIds.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"
#include "platform/common/DriveThread.h"
#include "platform/common/FileName.h"

#include <deque>
#include <future>

namespace OrvanAV {

// Until all pictures are there, the folder's name says so: the program may be killed.
HRESULT CPngListExporter::Export() {
    const CString path = GetOption(GUID_OptionFileName, CString());
    const CString wanted = OCFileName::Join(OCFileName::GetPath(path), OCFileName::GetTitle(path));
    struct Folders {
        OCFileName unfinished, complete;
        bool isDone = false;
    };
    const auto folders =
        std::make_shared<Folders>(OCFileName(FormatTranslated(u"%s (unfinished)", wanted)), OCFileName(wanted));
    const auto make = [folders] {
        folders->unfinished.MakeUnique();
        folders->isDone = OCFileName::CreateFolder(folders->unfinished);
    };
    if (!DoForDrive(make, GetPatience()) || !folders->isDone) {
        return Fail(ExportResult_NotStarted, FormatTranslated(u"The folder \"%s\" could not be made.", wanted));
    }
    m_folder = folders->unfinished;
    BeginPass();
    const HRESULT result = WritePictures(OCFileName::GetFile(wanted));
    const bool isComplete = SUCCEEDED(result) && !IsAborted();
    const auto end = [folders, isComplete] {
        folders->complete.MakeUnique();
        if (isComplete && !MoveFileW(folders->unfinished, folders->complete)) {
            folders->complete = folders->unfinished; // on a share somebody may look into it: the pictures are there
        }
        folders->isDone = isComplete && OCFileName::ExistsAsDir(folders->complete);
        if (folders->isDone) {
            KeepName(folders->complete); // who hears of it may unplug the drive
        }
        // Pictures that a silent drive has held up may still arrive when it is back.
        for (int trials = 50; !folders->isDone && trials > 0 && !OCFileName::DeleteDirectory(folders->unfinished);
             --trials) {
            Sleep(100);
        }
    };
    try {
        if (DoForDrive(end, GetPatience()) && folders->isDone) { // a silent drive may still do it later
            m_folder = folders->complete;
        } else if (isComplete) {
            return FailToWrite();
        }
    } catch (CFileException* const thrown) {
        const std::unique_ptr<CFileException> error(thrown);
        CString reason;
        error->GetErrorMessage(reason);
        return Fail(ExportResult_Aborted, reason);
    }
    return isComplete || FAILED(result) ? result : ExportResult_Aborted;
}

// Compressing takes longer than making them, so several are at it.
HRESULT CPngListExporter::WritePictures(const CString& title) {
    std::deque<std::future<bool>> written;
    const auto finish = [&](std::size_t most) {
        while (written.size() > most) {
            const bool isThere = written.front().get(); // which can be asked once
            written.pop_front();
            if (!isThere) {
                return FailToWrite();
            }
        }
        return S_OK;
    };
    constexpr DWORD CheckFilesEvery = 1'000; // milliseconds
    HRESULT result = S_OK;
    DWORD checked = GetTickCount();
    for (int number = 1; SUCCEEDED(result) && !IsAborted();) {
        CContextPtr<CMediaFrame> frame;
        const bool isTaken = TakePicture(frame, CheckFilesEvery), isEnd = isTaken && !frame;
        if (isEnd || GetTickCount() - checked >= CheckFilesEvery) {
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
        written.push_back(
            std::async(std::launch::async, [frame, path = OCFileName::Join(m_folder, name), patience = GetPatience()] {
                const CBitmap& bitmap = *dynamic_cast<const CVideoFrame&>(*frame.Get()).GetBitmap();
                return OrvanGDI::FilterManager::GetInstance()->Save(bitmap, path, -1, patience);
            }));
        result = finish(static_cast<std::size_t>(GetProcessorCount()));
    }
    const HRESULT last = finish(0);
    return FAILED(result) ? result : last;
}

HRESULT CPngListExporter::FailToWrite() {
    return Fail(
        ExportResult_Aborted,
        FormatTranslated(u"The pictures could not be written to \"%s\". The disk may be full, or does not answer.",
                         OCFileName::GetPath(m_folder)));
}

OrvanGDI::FilterManager::Patience CPngListExporter::GetPatience() const {
    constexpr int AMoment = 700, AMinute = 60'000;
    return [this](int milliseconds) { return milliseconds < (IsAborted() ? AMoment : AMinute); };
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
        if (frame) {
            m_previewWarehouse->TryStoreFrame(frame, range);
        } else {
            m_previewWarehouse->PutEndMarker(0);
        }
    }
    return true;
}

} // namespace OrvanAV
