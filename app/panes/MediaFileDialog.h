#pragma once

// Asks for media files. The one that is marked plays beside the list, over its length and its formats.

#include "platform/windows/FileDialog.h"

#include <memory>

namespace OrvanAV {
class CAudioStreamInfo;
class CVideoStreamInfo;
} // namespace OrvanAV

class CMediaFileDialog : public CFileDialog {
public:
    // For one file in the place of another; without that, for any number of them.
    explicit CMediaFileDialog(CWnd* parent, const CString& replaced = {});
    CMediaFileDialog(CWnd* parent, bool withImages, bool withAudio); // asks for one film, picture or sound
    ~CMediaFileDialog() override;

private:
    class Player;

    CMediaFileDialog(CWnd* parent, const CString& replaced, DWORD flags, const CString& filter);
    void OnFileNameChange() override;
    void OnPlayOrPause() override;
    void OnPlayPosition(double position) override;

    const std::unique_ptr<Player> m_player;
};

// Each may be null.
CString DescribeStreams(const OrvanAV::CVideoStreamInfo* video, const OrvanAV::CAudioStreamInfo* audio);
