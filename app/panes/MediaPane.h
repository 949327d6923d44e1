#pragma once

// The pane with the media of the film and the user's library, which lives as long as its window.

#include "app/docking/Pane.h"

#include <memory>

class CMediaBinGallery;
class CMediaChooser;

class MediaPane : public TopLevelPane {
public:
    explicit MediaPane(CFrameWnd* frame);
    ~MediaPane() override;

    CMediaChooser& GetChooser() const { return *m_chooser; }
    CMediaBinGallery& GetMediaBinGallery() const;
    CMediaBinGallery& GetLibraryGallery() const;
    CMediaBinGallery& GetActiveGallery() const; // of the two
    void ShowMediaBin();
    void ShowLibrary();
    void NotifyIndexed(const CString& path, bool success); // tells both

    int GetIconIndex() const override { return 7; }
    void TakeFocus() override;
    void ShowNextTab(int step) override;
    void OnHint(HintObject& hint) override;

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnDestroy();

    DECLARE_MESSAGE_MAP()

private:
    const std::unique_ptr<CMediaChooser> m_chooser;
};
