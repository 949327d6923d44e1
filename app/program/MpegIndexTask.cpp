#include "app/program/MpegIndexTask.h"

#include "app/program/BackgroundTasks.h"
#include "platform/base/Resources.h"
#include "platform/windows/MessageBox.h"

using namespace OrvanAV;

namespace {

constexpr UINT CannotIndex = 85;
constexpr UINT CannotCancel = 86;
constexpr UINT Indexing = 714;
constexpr Resources::Text Texts[] = {
    {CannotIndex, u"Failed to index %s"}, {CannotCancel, u"Indexing cannot be cancelled"}, {Indexing, u"Indexing %s"}};
const Resources::Add addTexts(Texts);

} // namespace

bool CMpegIndexTask::Start() {
    SetStarted();
    int missing = 0;
    for (const MpegIndexFlags kind : {MpegIndex_Video, MpegIndex_Audio, MpegIndex_Stream}) {
        if (CString index; (m_kinds & kind) && !CMpegCache::Instance().GetIndex(m_path, kind, index)) {
            missing |= kind;
        }
    }
    if (missing) {
        CMpegCache::Instance().IndexFile(m_path, missing, *this);
    } else {
        m_atEnd(m_path, true);
    }
    return missing != 0;
}

void CMpegIndexTask::GetProgress(CString& text, int& percent) const {
    text = FormatTaskText(Indexing, m_path);
    percent = m_percent;
}

void CMpegIndexTask::Cancel(bool ask) {
    if (ask) {
        AfxMessageBox(CannotCancel, MB_ICONWARNING);
    } else {
        m_isCancelled = true;
        CMpegCache::Instance().Done();
    }
}

void CMpegIndexTask::OnNotify(WPARAM task, LPARAM progress) {
    if (task != GetId()) {
        return;
    }
    if (progress >= 0) {
        m_percent = static_cast<int>(progress);
        return;
    }
    const bool success = progress == Succeeded;
    CMpegCache::Instance().Done();
    if (!success && !m_isCancelled) {
        AfxMessageBox(FormatTaskText(CannotIndex, m_path), MB_ICONWARNING);
    }
    m_atEnd(m_path, success || m_isCancelled);
    Done();
}

bool CMpegIndexTask::IsEqual(const CTask& other) const {
    const auto* const index = dynamic_cast<const CMpegIndexTask*>(&other);
    return index && index->m_path == m_path && index->m_kinds == m_kinds;
}
