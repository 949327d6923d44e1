#include "app/edits/Selected.h"
#include "app/shell/PasteInsert.h"
#include "engine/effects/ColourParams.h"
#include "engine/effects/QuickShapeParams.h"
#include "engine/effects/TimeCodeParams.h"
#include "platform/base/Resources.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

// Of the Insert menu: clips whose picture is made, not read from a file.

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum Text : UINT { Text_Background = 222, Text_QuickShape = 532, Text_TimeCode = 29010 };
constexpr Resources::Text Texts[] = {{Text_TimeCode, u"Time Code"}};
const Resources::Add addTexts(Texts);

void InsertProcClip(const CParams& params, const CString& kindName, Text name) {
    CVideoProcSource clip(CKeyframeEnvelope(nullptr, &params, kindName));
    clip.SetRange({CTPos(0), CTPos(GetAppAttributesMgr().GetLongLong(u"Proc Source Duration"))});
    clip.SetName(LoadResourceString(name));
    PasteClip(clip, false);
}

class MadeClipsCmdTarget : public BaseCmdTarget {
    void OnBackground() { InsertProcClip(Sources::CColourParams(), u"ColourSource", Text_Background); }
    void OnQuickShape() { InsertProcClip(Sources::CQuickShapeParams(), u"QuickShapeSource", Text_QuickShape); }
    void OnTimeCode() { InsertProcClip(Sources::CTimeCodeParams(), u"TimeCodeSource", Text_TimeCode); }
    void OnUpdate(CCmdUI* item) {
        item->Enable(RememberTrial(ID_INSERT_BACKGROUND, [] {
            CVideoProcSource any;
            return PasteClip(any, true);
        }));
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(MadeClipsCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_INSERT_BACKGROUND, OnBackground)
ON_COMMAND(ID_INSERT_QUICK_SHAPE, OnQuickShape)
ON_COMMAND(ID_INSERT_TIME_CODE, OnTimeCode)
ON_UPDATE_COMMAND_UI_RANGE(ID_INSERT_BACKGROUND, ID_INSERT_TIME_CODE, OnUpdate)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<MadeClipsCmdTarget> add(BaseCmdTarget::Insert);

} // namespace
