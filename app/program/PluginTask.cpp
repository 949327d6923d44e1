#include "app/program/PluginTask.h"

#include "engine/audioeffects/vst/VstCatalogue.h"
#include "platform/base/Resources.h"
#include "platform/common/VersionString.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

using OrvanAV::CVstCatalogue;

namespace {

constexpr UINT Disabled = 7041, Looking = 41'601;
constexpr Resources::Text Texts[] = {{Disabled, u"The following VST audio effects cannot be used with %s"},
                                     {Looking, u"Looking at new VST plug-ins"}};
const Resources::Add addTexts(Texts);

} // namespace

bool CPluginTask::Start() {
    m_count = CVstCatalogue::Instance().GetNewCount();
    if (m_count == 0) {
        return false;
    }
    SetStarted();
    m_thread = std::thread([this] {
        CVstCatalogue::Instance().TryNew(m_isCancelled);
        m_manager->Notify(GetId(), 0);
    });
    return true;
}

void CPluginTask::GetProgress(CString& text, int& percent) const {
    text = LoadResourceString(Looking);
    percent = static_cast<int>(100 * (m_count - CVstCatalogue::Instance().GetNewCount()) / m_count);
}

void CPluginTask::Stop() {
    if (m_thread.joinable()) {
        m_isCancelled = true;
        m_thread.join();
    }
}

void CPluginTask::OnNotify(WPARAM task, LPARAM) {
    if (task != GetId() || !m_thread.joinable()) {
        return;
    }
    m_thread.join();
    const bool isWhole = !m_isCancelled;
    const std::function<void()> tell = m_atEnd;
    Done(); // deletes it
    if (isWhole) {
        tell();
        TellOfBadPlugins();
    }
}

void TellOfBadPlugins() {
    CString names;
    for (const CString& name : CVstCatalogue::Instance().TakeNewlyBad()) {
        names += name + u"\n";
    }
    if (!names.IsEmpty()) {
        const CString product = OCVersionString::Expand(u"%=ProductName%");
        AfxMessageBox(LoadAndFormat(Disabled, product) + u"\n\n" + names, MB_ICONEXCLAMATION);
    }
}
