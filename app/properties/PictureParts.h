#pragma once

// The parts of the properties of what is seen in the picture: its place, its crop, and the texts of a title. While just
// one object is selected, they also give the preview the tools for it:
//
//   a text of a title    handles; the title can get more texts
//   a title              its texts can be selected; it can get more
//   another video clip   handles, while it is in the picture

#include "app/properties/CanvasTools.h"
#include "app/properties/DialogPart.h"
#include "app/properties/MotionRows.h"
#include "app/properties/crop/CropRows.h"

namespace Timeline {
class CDrawObject;
class CDrawSource;
} // namespace Timeline

// Of a video clip, and the base of those of titles. The rows show the motion at the caret.
class CMotionDialogPart : public TDialogPart<Timeline::CVideoObject> {
protected:
    virtual void CreateTools(Timeline::CVideoObject& object);

    void PlaceControls() override;
    void UpdateControls() override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;

    CanvasTools m_tools;

private:
    void OnUpdate(HintObject& hint) override;
    void OnRetire() override { m_tools.Remove(); }

    MotionRows m_rows;
    const Timeline::CVideoObject* m_withTools = nullptr;
};

// What titles and their texts have in common: which way the title runs through the picture.
class CTitleDialogPart : public CMotionDialogPart {
protected:
    CTitleDialogPart();

    void PlaceControls() override;
    void UpdateControls() override;
    void GetContextCommands(std::vector<UINT>& commands) const override;
    DECLARE_MESSAGE_MAP()

private:
    void OnScrolling();

    TLabelledCtrl<CComboDlgCtrl> m_scrolling;
};

class CDrawSourceDialogPart : public CTitleDialogPart {
    void CreateTools(Timeline::CVideoObject& object) override;
    bool CanAddToLibrary(bool& toMediaPane) const override;
    void AddToLibrary() override;
};

class CDrawObjectDialogPart : public CTitleDialogPart {
public:
    CDrawObjectDialogPart();

protected:
    virtual std::unique_ptr<Tool> CreateCanvasTool(Timeline::CDrawObject& object);

private:
    void CreateTools(Timeline::CVideoObject& object) override;
    void PlaceControls() override;
    void UpdateControls() override;
    void OnMove(UINT id);
    DECLARE_MESSAGE_MAP()

    CHorzContainer m_buttons;
    CImageButtonDlgCtrl m_forward, m_back;
};

class CTextObjectDialogPart : public CDrawObjectDialogPart {
    std::unique_ptr<Tool> CreateCanvasTool(Timeline::CDrawObject& object) override;
    void InitControls() override;
};

// The crop of a clip at the caret.
class CCropDialogPart : public TDialogPart<Timeline::CVideoFileSource> {
    void PlaceControls() override;
    void UpdateControls() override;
    void OnUpdate(HintObject& hint) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;
    std::unique_ptr<PropDlg> CreateTabDialog(PropertyPage page) override;

    CropRows m_rows;
};
