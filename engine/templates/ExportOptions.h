#pragma once

// The options of each type of exported file, with the values that make sense for it.

#include "engine/templates/GraphOptions.h"

namespace OrvanAV {

class CExportOptions : public CGraphOptions {
public:
    enum FileType : std::int32_t { Avi, Mpeg, Wav, WindowsMediaVideo, WindowsMediaAudio, QuickTime, Mp4, ImageList };

    // Null for a type without options: sound of Windows Media is exported as its video, without pictures.
    static Kernel::CPtr<CExportOptions> Create(FileType type);

    FileType GetFileType() const { return m_fileType; }
    CString GetFileExtension() const; // without a dot; empty when only a template says it

protected:
    explicit CExportOptions(FileType type);
    void RegisterCaptureOptions(std::initializer_list<GUID> deviceNames);

private:
    const FileType m_fileType;
};

class CAviExportOptions : public CExportOptions {
public:
    CAviExportOptions();
};

class CMpgExportOptions : public CExportOptions {
public:
    CMpgExportOptions();
};

class CWavExportOptions : public CExportOptions {
public:
    CWavExportOptions();
};

class CWmvExportOptions : public CExportOptions {
public:
    CWmvExportOptions();
};

class CQuickTimeExportOptions : public CExportOptions {
public:
    CQuickTimeExportOptions();
};

class CMp4ExportOptions : public CExportOptions {
public:
    CMp4ExportOptions();
};

class CStvExportOptions : public CExportOptions { // pictures, each in a file of its own
public:
    CStvExportOptions();
};

// --- Of recordings. What a device can be told is added while it is open ---
class CAviCaptureOptions : public CAviExportOptions {
public:
    CAviCaptureOptions();
};

class CDvCaptureOptions : public CExportOptions { // into AVI files
public:
    CDvCaptureOptions();
};

class CWavCaptureOptions : public CWavExportOptions {
public:
    CWavCaptureOptions();
};

} // namespace OrvanAV
