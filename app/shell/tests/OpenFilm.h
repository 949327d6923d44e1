#pragma once

// The running program with a new film for each test.

#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/Selected.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/RunningProgram.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

class OpenFilm : public RunningProgram {
protected:
    OpenFilm() {
        GetAppAttributesMgr().Set(u"Storyboard Mode", false); // new films would open on the storyboard
        NewFilm();
    }
    ~OpenFilm() override { NewFilm(); }

    static CKestravaDoc& Document() { return *GetOpenDocument(); }
    static Timeline::CTimeObject& VideoTrack() { return *Document().GetTimeline()->GetVideoMaster()->GetChild(); }
    static void Press(UINT command) { SendCommand(command); }

    static bool IsEnabled(UINT command) {
        struct : CCmdUI {
            void Enable(bool on) override { enabled = on; }
            bool enabled = true;
        } item;
        item.m_nID = command;
        item.DoUpdate(GetMainFrame(), true);
        return item.enabled;
    }
    template<class Kind, class Object>
    static void Select(Object& object) {
        SelectAndNotify(std::make_unique<Kind>(object));
    }

    static void NewFilm() {
        Document().SetModifiedFlag(false);
        app->NewProject(false);
    }

    static Timeline::CVideoFileSource& AddClip(const CString& path) {
        auto* const clip = new Timeline::CVideoFileSource;
        VideoTrack().AddChild(clip);
        clip->SetFileName(path);
        clip->RefreshFromFile(Document().GetRenderEngine());
        clip->SetMediaRange({OrvanAV::CTPos(0), OrvanAV::CTPos(clip->GetMediaDuration())}, true);
        clip->SetRange(clip->GetMediaRange(false));
        return *clip;
    }
};
