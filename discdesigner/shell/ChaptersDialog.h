#pragma once

#include "discdesigner/design/BurnDoc.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Dialog.h"

// "Chapters": those that the disc can have, with the picture of each. They can be added, changed and deleted.
class ChaptersDialog : public CDialog {
public:
    ChaptersDialog(BurnDoc& document, CWnd* parent);

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    bool PreTranslateMessage(MSG* message) override;

    void OnSelect();
    void OnAdd();
    void OnDelete();
    void OnEdit();
    void OnTimer(UINT_PTR) { m_picture.Invalidate(false); } // it may have arrived
    DECLARE_MESSAGE_MAP()

private:
    class Picture : public CStatic {
    public:
        Picture(PosterFrames* posters, bool isWide) : m_posters(posters), m_isWide(isWide) {}
        void Show(OrvanAV::CTPos time);

    private:
        void OnPaint();
        DECLARE_MESSAGE_MAP()

        PosterFrames* const m_posters; // may be null
        const bool m_isWide;
        OrvanAV::CTPos m_time;
    };

    void FillList(OrvanAV::CTPos chosen);
    ChapterPoint* GetChosen();
    OrvanAV::CTRange GetChosenRange() const;                                // to the next one in the list
    std::vector<ChapterPoint> GetOthers(const ChapterPoint& chapter) const; // what is left without it

    BurnDoc& m_document;
    std::vector<ChapterPoint> m_chapters; // by their time
    std::vector<std::size_t> m_listed;    // those in the list
    CListBox m_list;
    Picture m_picture;
};
