#include "engine/exporting/PngListExporter.h"

#include "engine/templates/OptionIds.h"
#include "platform/base/Translation.h"
#include "platform/base/Wait.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/drawing/FilterManager.h"

#include <deque>
#include <future>

namespace OrvanAV {

HRESULT CPngListExporter::Export() {
    const CString path = GetOption(GUID_OptionFileName, CString());
    OCFileName folder(OCFileName::Join(OCFileName::GetPath(path), OCFileName::GetTitle(path)));
    folder.MakeUnique();
    m_folder = folder;
    if (!OCFileName::CreateFolder(m_folder)) {
        return Fail(ExportResult_NotStarted, FormatTranslated(u"The folder \"%s\" could not be made.", m_folder));
    }
    BeginPass();
    const HRESULT result = WritePictures();
    if ((FAILED(result) || IsAborted()) && !KnownFiles::IsSilent(m_folder)) {
        OCFileName::DeleteDirectory(m_folder);
    }
    return result;
}

// Compressing takes longer than making them, so several are at it.
HRESULT CPngListExporter::WritePictures() {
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
    HRESULT result = S_OK;
    for (int number = 1; SUCCEEDED(result) && !IsAborted();) {
        CContextPtr<CMediaFrame> frame;
        if (!TakePicture(frame)) {
            result = CheckNeededFiles();
            continue;
        }
        if (!frame) {
            break;
        }
        CString name;
        name.Format(u"%s %05d.png", OCFileName::GetFile(m_folder), number++);
        written.push_back(std::async(std::launch::async, [frame, path = OCFileName::Join(m_folder, name)] {
            const CBitmap& bitmap = *dynamic_cast<const CVideoFrame&>(*frame.Get()).GetBitmap();
            return OrvanGDI::FilterManager::GetInstance()->Save(bitmap, path);
        }));
        result = finish(static_cast<std::size_t>(GetProcessorCount()));
    }
    const HRESULT last = finish(0);
    return FAILED(result) ? result : last;
}

bool CPngListExporter::TakePicture(CContextPtr<CMediaFrame>& frame) {
    constexpr DWORD checkFilesEvery = 1'000; // milliseconds
    const HANDLE events[] = {GetExitEvent(), m_videoSource->GetFrameEvent()};
    CTRange range;
    if (WaitForMultipleObjects(2, events, checkFilesEvery) != WAIT_OBJECT_0 + 1 ||
        !m_videoSource->TakeFrame(frame, &range)) {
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
