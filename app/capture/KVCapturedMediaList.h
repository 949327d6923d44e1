#pragma once

// Names recordings "Capture001.wav", in the folder that the user has chosen for them.

#include "engine/capture/CapturedMedia.h"

class CWnd;

// Recordings of all kinds are counted together, since lists show their names without the endings. Empty: none is free.
CString MakeRecordingPath(const CString& folder, const CString& prefix, const CString& extension);

class CKVCapturedMediaList : public OrvanAV::CCapturedMediaList {
public:
    explicit CKVCapturedMediaList(const CString& prefix);

    void UpdateFolder();            // to the one of the settings, or another one if that has gone
    void AskForFolder(CWnd& owner); // it is kept for all recordings to come

private:
    CString GetNewPathName(const CString& extension) const override;
};
