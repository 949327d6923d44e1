#pragma once

// The tools behind the preview's arrow button. A press selects what is seen under it: a text of a title, or else a
// clip. Which of them is at work follows from what is selected; see app/properties/PictureParts.h.

#include "ui/canvas/MotionTool.h"

namespace Timeline {
class CDrawObject;
class CDrawSource;
class CVideoSource;
} // namespace Timeline

// While nothing is selected that is in the picture.
class CSelectDrawObjectTool : public Tool {
public:
    CSelectDrawObjectTool() = default;

    int GetButtonImage() const override { return 4; }
    UINT GetTooltipId() const override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    bool ForwardsDown() const override { return true; }

protected:
    explicit CSelectDrawObjectTool(const Timeline::CDrawSource& title) : m_title(&title) {}

private:
    const Timeline::CDrawSource* const m_title = nullptr;
};

// While a title is selected.
class CDrawSourceTool : public CSelectDrawObjectTool {
public:
    explicit CDrawSourceTool(const Timeline::CDrawSource& title) : CSelectDrawObjectTool(title) {}
};

// While one object is selected, which has the handles. A press beside it selects another one; a click on it the next
// one below.
class CObjectTool : public CMotionTool {
public:
    using CMotionTool::CMotionTool;

    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void CancelDrag() override;
    bool ForwardsDown() const override { return true; }
    bool AcceptsForwardedDown() const override { return true; }

protected:
    virtual void SelectAt(CPoint point) = 0;
    virtual bool IsCoveredAt(CPoint) const { return false; } // by something that the press is rather meant for
    virtual bool OnClickInPlace(UINT /*flags*/, CPoint) { return false; } // true: the click has been used

private:
    // A press comes twice, the second time forwarded; only once when it has just selected the object.
    int m_presses = 0;
};

class CDrawObjectTool : public CObjectTool {
public:
    CDrawObjectTool(CMotionToolClient& client, Timeline::CDrawObject& object) : CObjectTool(client), m_object(object) {}

protected:
    Timeline::CDrawObject& GetDrawObject() const { return m_object; }
    void SelectAt(CPoint point) override; // where there is no text: the title

private:
    Timeline::CDrawObject& m_object;
};

class CClipTool : public CObjectTool {
public:
    CClipTool(CMotionToolClient& client, Timeline::CVideoSource& clip) : CObjectTool(client), m_clip(clip) {}

protected:
    void SelectAt(CPoint point) override;
    bool IsCoveredAt(CPoint point) const override;

private:
    Timeline::CVideoSource& m_clip;
};
