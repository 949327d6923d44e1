#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/program/MainWindow.h"
#include "app/shell/OptionsPages.h"
#include "app/timeline/TimelineControl.h"
#include "engine/mining/ProxyManager.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Resources.h"
#include "platform/base/Translation.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

// Tools > Options.

namespace {

constexpr int HelpTopic = 19;

constexpr UINT PluginsLater = 133;
constexpr Resources::Text Texts[] = {
    {PluginsLater,
     u"The VST plug-ins folder has been changed. This will take effect the next time Kestrava is started."}};
const Resources::Add addTexts(Texts);

class COptionsDlg : public CTabSheet {
public:
    COptionsDlg() : CTabSheet(Translated(u"Options"), HelpTopic) {
        for (const auto& page : m_options) {
            AddPage(page.get());
        }
    }
    int DoModal() override {
        const int result = CTabSheet::DoModal();
        if (result == IDOK) {
            for (const auto& page : m_options) {
                page->SaveSettings();
            }
        }
        return result;
    }

private:
    const OptionsPages m_options = CreateOptionsPages();
};

class OptionsCmdTarget : public BaseCmdTarget {
    void OnOptions();
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(OptionsCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_OPTIONS, OnOptions)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<OptionsCmdTarget> add(BaseCmdTarget::View);

// Most settings are read when they are needed. Some are kept as copies, whose owners hear of changes here.
void OptionsCmdTarget::OnOptions() {
    CKestravaDoc& film = *GetOpenDocument();
    film.SendHint(Hint_BeforeSettings);
    const CString plugins = GetAppAttributesMgr().GetString(u"VST Plugins Path");
    if (COptionsDlg().DoModal() == IDOK) {
        film.SetAutoSave(GetAppAttributesMgr().GetBool(u"AutoSave Enabled"),
                         GetAppAttributesMgr().GetInt(u"AutoSave Interval"));
        OrvanAV::CProxyManager::Instance().SetFolder(GetAppAttributesMgr().GetString(u"Proxy Path"));
        film.GetRenderEngine()->GetPreviewFileManager()->SetRootFolders(GetPreviewFolders());
        film.SendHint(Hint_AfterSettings);
        GetTimelineControl()->Invalidate();
        if (GetAppAttributesMgr().GetString(u"VST Plugins Path").CompareNoCase(plugins) != 0) {
            AfxMessageBox(LoadResourceString(PluginsLater), MB_ICONINFORMATION);
        }
    }
}

} // namespace
