#pragma once

// Modal dialogs in which one preset of a gallery is chosen. They keep a copy of it for as long as they live:
//
//   if (CTransitionChooserDlg dialog; dialog.DoModal() == IDOK) { ... dialog.GetTransition() ... }

#include "platform/windows/Dialog.h"

#include <functional>

class CChooser;
class CParamsCell;
class Selection;
namespace Timeline {
class CAnimation;
class CEnvelope;
class CTransition;
} // namespace Timeline

class CChooserDlg : public CDialog {
public:
    ~CChooserDlg() override;
    const Selection& GetChosen() const; // after IDOK: holds the one object of the preset

protected:
    CChooserDlg(std::unique_ptr<CChooser> chooser, UINT titleId, int helpTopic);
    CChooser& GetChooser() const { return *m_chooser; }
    const CParamsCell& GetChosenCell() const { return *m_chosen; }

    bool OnInitDialog() override;
    void OnOK() override;

private:
    void Layout();
    void OnSize(UINT type, int width, int height);
    void OnGetMinMaxInfo(MINMAXINFO* limits);
    void OnDestroy();
    void OnChoiceChanged();
    void OnHelpButton();
    DECLARE_MESSAGE_MAP()

    const std::unique_ptr<CChooser> m_chooser;
    const UINT m_titleId;
    const int m_helpTopic;
    std::unique_ptr<CParamsCell> m_chosen;
};

class CTransitionChooserDlg : public CChooserDlg {
public:
    CTransitionChooserDlg();
    const Timeline::CTransition& GetTransition() const;
};

class CAnimationChooserDlg : public CChooserDlg {
public:
    CAnimationChooserDlg();
    const Timeline::CAnimation& GetAnimation() const;
};

class CEffectChooserDlg : public CChooserDlg {
public:
    static bool HasEffects(bool audio); // without any, it must not be made
    explicit CEffectChooserDlg(bool audio);
};

class CEnvelopeChooserDlg : public CChooserDlg {
public:
    using Filter = std::function<bool(const Timeline::CEnvelope&)>; // whether a category of such envelopes is offered
    static bool HasCategory(const CString& identifier);
    explicit CEnvelopeChooserDlg(Filter filter);
    explicit CEnvelopeChooserDlg(const CString& identifier); // of the one category
    const Timeline::CEnvelope& GetEnvelope() const;

private:
    bool OnInitDialog() override;

    const Filter m_filter;
};
