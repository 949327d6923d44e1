#include "app/preview/SourcePoster.h"

#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "ui/canvas/Tool.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Mutes what is given to it, for as long as it lives.
class Muting {
public:
    ~Muting() {
        for (CMutable* const object : m_muted) {
            object->SetMuted(false);
        }
    }
    void Add(CMutable* object) {
        if (object && !object->IsMuted()) {
            object->SetMuted(true);
            m_muted.push_back(object);
        }
    }
    void AddAnimations(CDrawSource& title) {
        for (CTreeIterator_Children<CDrawObject, CTimeObject> i(title); CDrawObject* const object = i.Get(); i.Next()) {
            Add(object->GetAnimation(false));
            Add(object->GetAnimation(true));
        }
    }

private:
    std::vector<CMutable*> m_muted;
};

} // namespace

void SourcePoster::SetSource(CDrawSource& title, CDrawObject* leftOut) {

    if (m_title != &title || (leftOut && leftOut != m_leftOut)) { // the old picture would show what must not be seen
        m_image.Release();
    }
    m_title = &title;
    m_leftOut = leftOut;
}

void SourcePoster::Refresh() {
    Muting muting;
    muting.Add(m_leftOut);
    if (!IsAnimationPageShown()) {
        muting.AddAnimations(*m_title);
    }
    const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(*m_title);
    const O2DLtPlanar transform = geometry.GetTransform() + m_window.GetScrollTranslation();
    m_target = m_window.GetProjectToDevice(false).ApplyTo(geometry.GetFrameRect()).Round();
    m_image.Request(geometry.IsShown() ? m_title : nullptr, geometry.GetPosition(), true, true, false, &transform);
}

void SourcePoster::Draw(CDC& dc) {
    CRect client;
    m_window.GetWnd()->GetClientRect(&client);
    m_image.Draw(dc, m_target, *m_window.GetWnd(), true, &client);
}
