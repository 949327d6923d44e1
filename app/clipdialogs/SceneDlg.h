#pragma once

// Cuts a film into scenes, where its shots change and where the user wants, and hands over those that are selected.

#include "app/clipdialogs/SceneList.h"
#include "app/clipdialogs/SourceTimelineDlg.h"
#include "engine/servers/ShotDetector.h"
#include "platform/windows/KeepAwake.h"
#include "ui/controls/ControlAnchorList.h"

#include <functional>

class CSceneDlg : public CSourceTimelineDlg, private OrvanAV::CShotDetectorObserver {
public:
    // Gets the times of scenes in the file, as often as the user wants.
    using Taker = std::function<void(const std::vector<OrvanAV::CTRange>&)>;

    CSceneDlg(const CString& path, Taker taker, CWnd* parent = nullptr);
    ~CSceneDlg() override;

private:
    class SceneStrip;

    std::unique_ptr<CSourceTimelineControl> CreateTimelineControl() override;
    void PopulateButtonBar(OUIHotButtonBar& bar) override;
    void AddOwnButtons(OUIHotButtonBar& bar) override;
    void LayoutSourceControls(CRect& free) override;
    void MoveCaret(OrvanAV::CTPos position) override;
    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override; // adds the selected scenes, and stays

    // --- The film's frames, and its times in the file ---
    OrvanAV::CTDur GetStart() const; // of the film in the file
    std::int64_t ToFrame(OrvanAV::CTPos time) const;
    OrvanAV::CTPos ToTime(std::int64_t frame) const;
    OrvanAV::CTRange GetTimes(const SceneList::Scene& scene) const { return {ToTime(scene.begin), ToTime(scene.end)}; }

    // --- Looking for changes of the shot ---
    void OnShotsReady(const CString& path, int stream, HRESULT result) override;
    void OnShotProgress(const CString& path, int stream, int percent) override;
    void LookForShots(bool detect);
    LRESULT OnProgress(WPARAM percent, LPARAM);
    LRESULT OnReady(WPARAM, LPARAM result);
    void OnCancelSearch();
    void ShowSearch(HRESULT result); // E_PENDING: it goes on

    void Update(); // of what the scenes have become
    void OnSelectAll(UINT command);
    void OnMoreOrFewer(UINT command);
    void OnThreshold(UINT code, UINT position, CScrollBar* slider);
    void OnSetPoint(UINT command);
    void OnSplit();
    void OnDeleteSplit();
    void OnPlayScene();

    const CString m_path;
    const Taker m_taker;
    int m_stream = 0;
    SceneList m_scenes;
    CSliderCtrl m_threshold;
    CProgressCtrl m_progress;
    KeepAwake m_keepAwake;              // while it searches
    ControlAnchorList m_anchors{*this}; // what is done with the scenes, to the left of the picture

    DECLARE_MESSAGE_MAP()
};
