#include "app/shell/ForegroundTaskDlg.h"
#include "platform/common/FileName.h"
#include "platform/media/Remux.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <thread>

// Conversions between the two kinds of MPEG files: that of cameras and broadcasts, and that of discs.

namespace {

enum TextId : UINT {
    Text_ChooseSource = 41380,
    Text_ChooseTarget,
    Text_Streams,
    Text_Programs,
    Text_Converting,
    Text_Converted
};
constexpr Resources::Text Texts[] = {
    {Text_ChooseSource, u"File to Convert"},
    {Text_ChooseTarget, u"Save Converted File As"},
    {Text_Streams, u"Transport Streams (*.m2t;*.ts;*.m2ts;*.mts)|*.m2t;*.ts;*.m2ts;*.mts||"},
    {Text_Programs, u"Program Streams (*.mpg;*.mpeg;*.vob)|*.mpg;*.mpeg;*.vob||"},
    {Text_Converting, u"Converting %s"},
    {Text_Converted, u"The converted film is in %s"},
};
const Resources::Add addTexts(Texts);

struct Conversion {
    UINT from, to;             // kinds of files
    const char16_t* extension; // of the new one
    const char* container;
};
constexpr Conversion ToProgram{Text_Streams, Text_Programs, u"mpg", "vob"};
constexpr Conversion ToTransport{Text_Programs, Text_Streams, u"m2t", "mpegts"};

class ConversionTask : public OrvanAV::CTaskManager::CTask {
public:
    ConversionTask(OrvanAV::CTaskManager* manager, const CString& from, const CString& to, const char* container,
                   CString& failure)
        : CTask(manager), m_from(from), m_to(to), m_container(container), m_failure(failure) {}

    void GetProgress(CString& text, int& percent) const override {
        text = LoadAndFormat(Text_Converting, OCFileName::GetFile(m_from));
        percent = m_percent;
    }
    bool Start() override {
        SetStarted();
        m_thread = std::thread([this] {
            m_failure = Remux(m_from, m_to, m_container, m_isCancelled,
                              [this](double part) { m_percent = static_cast<int>(100 * part); });
            m_manager->Notify(0, 0);
        });
        return true;
    }
    void Suspend() override {}
    void Resume() override {}
    void Cancel(bool) override { m_isCancelled = true; }
    void OnNotify(WPARAM, LPARAM) override {
        m_thread.join();
        if (!m_isCancelled && m_failure.IsEmpty()) { // most take so short that nothing else is seen
            ShowStatusMessage(LoadAndFormat(Text_Converted, m_to), 15'000);
        }
        Done();
    }
    bool IsEqual(const CTask&) const override { return false; }

private:
    const CString m_from, m_to;
    const char* const m_container;
    CString& m_failure;
    std::thread m_thread;
    std::atomic<bool> m_isCancelled = false;
    std::atomic<int> m_percent = 0;
};

void Convert(const Conversion& kind) {
    CFileDialog source(true, {}, {}, OFN_FILEMUSTEXIST, LoadResourceString(kind.from), AfxGetMainWnd());
    source.title = LoadResourceString(Text_ChooseSource);
    if (source.DoModal() != IDOK) {
        return;
    }
    const CString name = source.GetFileTitle() + u"." + kind.extension;
    CFileDialog target(false, kind.extension, name, OFN_OVERWRITEPROMPT, LoadResourceString(kind.to), AfxGetMainWnd());
    target.title = LoadResourceString(Text_ChooseTarget);
    if (target.DoModal() != IDOK) {
        return;
    }
    CString failure;
    CForegroundTaskDlg dialog;
    dialog.Run(
        std::make_unique<ConversionTask>(&dialog, source.GetPathName(), target.GetPathName(), kind.container, failure));
    if (!failure.IsEmpty()) {
        AfxMessageBox(failure, MB_ICONERROR);
    }
}

class ConvertCmdTarget : public BaseCmdTarget {
    void OnToProgramStream() { Convert(ToProgram); }
    void OnToTransportStream() { Convert(ToTransport); }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ConvertCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_MPEG_TO_PROGRAM_STREAM, OnToProgramStream)
ON_COMMAND(ID_MPEG_TO_TRANSPORT_STREAM, OnToTransportStream)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<ConvertCmdTarget> add(BaseCmdTarget::File);

} // namespace
