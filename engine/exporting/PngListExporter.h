#pragma once

// Writes each picture of a film to a PNG file of its own. They lie in a new folder with the chosen name: "sea.png"
// becomes "sea/sea 00001.png" and so on. Where the film shows nothing they are transparent.

#include "engine/exporting/Exporter.h"
#include "platform/drawing/FilterManager.h"

namespace OrvanAV {

class CPngListExporter : public CExporter {
public:
    using CExporter::CExporter;
    ~CPngListExporter() override { EndThread(); }

    bool HasAudio() const override { return false; }
    CString GetCodecName(Stream) const override { return u"PNG"; }
    CString GetFolder() const override { return m_folder; }

private:
    HRESULT Export() override;
    HRESULT WritePictures(const CString& title);
    HRESULT FailToWrite();
    OrvanGDI::FilterManager::Patience GetPatience() const;       // with the drive
    bool TakePicture(CContextPtr<CMediaFrame>& frame, DWORD ms); // null: the end. False when there is none yet

    CString m_folder;
};

} // namespace OrvanAV
