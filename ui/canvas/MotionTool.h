#pragma once

// Moves, sizes and turns an object on the picture by the handles of its outline. During the drag only the outline
// follows; the object changes once, when the button is let go.

#include "platform/uikit/TransformQuad.h"
#include "ui/canvas/Tool.h"

// Who made the tool: knows the object, gives the tool its outline, and makes edits of its drags.
class CMotionToolClient {
public:
    // In project coordinates.
    virtual void ApplyCanvasTransform(const O2DLtPlanar& change, const O2DDblPoint& centre) = 0;
    virtual void UpdateTool() = 0; // the object has changed without a hint

protected:
    ~CMotionToolClient() = default;
};

class CMotionTool : public Tool {
public:
    explicit CMotionTool(CMotionToolClient& client);

    void SetQuad(const O2DDblQuad& outline, const O2DDblPoint& centre);
    void ClearQuad(); // the object is not in the picture now

    int GetButtonImage() const override { return 2; }
    UINT GetTooltipId() const override;

    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override { OnLButtonDown(flags, point); }
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnKeyDown(UINT, UINT, UINT) override { OnKeyChange(); }
    void OnKeyUp(UINT, UINT, UINT) override { OnKeyChange(); }
    bool OnSetCursor() override;
    bool IsDragging() const override { return m_quad.IsDragging(); }
    void CancelDrag() override;
    void DrawFeedback(CDC* dc) override;

protected:
    CMotionToolClient& GetClient() const { return m_client; }
    const OUITransformQuad& GetQuad() const { return m_quad; }

private:
    O2DLtGeneral ToWindow() const { return m_owner->GetProjectToDevice(true); }
    void OnKeyChange();

    CMotionToolClient& m_client;
    OUITransformQuad m_quad{10};
};
