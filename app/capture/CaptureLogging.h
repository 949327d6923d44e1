#pragma once

#include "engine/capture/CaptureLog.h"
#include "ui/program/AppAttributesMgr.h"

// As long as this lives, what happens is written into the log beside the recordings.
class CaptureLogging {
public:
    CaptureLogging() {
        m_log.Initialise(GetFolderSetting(u"Capture Path"), u"Capture");
        m_log.StartLogging();
    }
    ~CaptureLogging() {
        m_log.StopLogging();
        m_log.Close();
    }
    CaptureLogging(const CaptureLogging&) = delete;

private:
    OrvanAV::CCaptureLog& m_log = OrvanAV::CCaptureLog::Instance();
};
