#pragma once

// A film with a clip of one second, and a person who exports it. For one source file of a test program.

#include "app/document/FileSource.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/shell/tests/RunningProgram.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/FileName.h"
#include "platform/media/tests/TestMedia.h"
#include "ui/program/AppAttributesMgr.h"

#include <deque>
#include <functional>

// Does one step after the other while dialogs run their loops, each as soon as it can be done.
class Person : public CWnd {
public:
    Person() {
        CreateEx(0, nullptr, u"", WS_POPUP, {}, nullptr, 0);
        SetTimer(1, 10);
    }
    ~Person() override { EXPECT_TRUE(m_steps.empty()) << m_steps.size() << " steps were not done"; }

    void Then(std::function<bool()> step) { m_steps.push_back(std::move(step)); }
    // With the control that is shown in the window in front.
    void Use(int id, std::function<void(CWnd&)> use, const CString& text = {}) {
        Then([=] {
            const CWnd* const front = GetActiveWindow();
            CWnd* const control = front && front->IsWindowEnabled() ? front->GetDescendantWindow(id) : nullptr;
            const bool isThere = control && control->IsWindowVisible() && control->IsWindowEnabled() &&
                                 (text.IsEmpty() || control->GetWindowText() == text);
            return isThere && (use(*control), true);
        });
    }
    void Press(int id, const CString& text = {}) {
        Use(
            id, [=](CWnd& button) { button.GetParent()->PostMessage(WM_COMMAND, static_cast<WPARAM>(id)); }, text);
    }
    void Enter(int id, const CString& text) {
        Use(id, [=](CWnd& control) { control.SetWindowText(text); });
    }
    // In a message box or a file dialog, which keeps its owner disabled.
    void Answer(const CWnd& owner, const char* text) {
        Then([=, &owner] {
            if (owner.IsWindowEnabled()) {
                return false;
            }
            TestInput::HandleMessages(20); // it gets the keyboard
            TestInput::Type(text);
            TestInput::Key(VK_RETURN);
            return true;
        });
    }

private:
    void OnTimer(UINT_PTR) {
        if (!m_steps.empty() && !std::exchange(m_isBusy, true)) {
            if (m_steps.front()()) {
                m_steps.pop_front();
                m_lastStep = GetTickCount();
            } else if (GetTickCount() - m_lastStep > 60'000) { // a dialog would wait for ever
                ADD_FAILURE() << "stuck " << m_steps.size() << " steps before the end";
                std::abort();
            }
            m_isBusy = false;
        }
    }
    DECLARE_MESSAGE_MAP()

    std::deque<std::function<bool()>> m_steps;
    DWORD m_lastStep = GetTickCount();
    bool m_isBusy = false;
};

BEGIN_MESSAGE_MAP(Person, CWnd)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

class Exports : public RunningProgram {
protected:
    Exports() {
        OCFileName::DeleteDirectory(OCAppUserFile::Instance().GetUserRegFolder(u"Export Plugins"));
        OCFileName::DeleteDirectory(m_folder);
        GetAppAttributesMgr().Set(u"Export Path", m_folder);
        app->NewProject(false);
        CKestravaDoc& film = *GetOpenDocument();
        auto* const clip = new Timeline::CVideoFileSource;
        film.GetTimeline()->GetVideoMaster()->GetChild()->AddChild(clip);
        clip->SetFileName(m_clipPath);
        clip->RefreshFromFile(film.GetRenderEngine());
        clip->SetMediaRange({OrvanAV::CTPos(0), OrvanAV::CTPos(clip->GetMediaDuration())}, true);
        clip->SetRange(clip->GetMediaRange(false));
    }
    ~Exports() override { GetOpenDocument()->SetModifiedFlag(false); }

    const CString m_folder = CString::FromUtf8((std::filesystem::current_path() / "exported").string());
    const CString m_clipPath = MakeMedia("second.mp4", "-f lavfi -i testsrc2=s=320x180:r=25:d=1 -pix_fmt yuv420p");
};
