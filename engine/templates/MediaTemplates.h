#pragma once

// Exports under names: a template has the settings of one as texts, in groups. It is stored as XML, in files of
// templates and in the film that was exported with it. ReadTemplate and WriteTemplate go between templates and options.

#include "engine/templates/ExportOptions.h"

#include <array>

namespace OrvanAV {

class CMediaTemplate {
public:
    enum Group : BYTE { General, VideoStream, VideoCompression, AudioStream, AudioCompression, Mux, GroupCount };
    struct Attribute {
        CString name, value;
        bool isReadOnly = false;

        friend bool operator==(const Attribute&, const Attribute&) = default;
    };

    CString name;
    CString type;          // of the file: "MP4"
    CString category;      // one or more, with ";" between: "MPEG2;DVD"
    CString generic;       // the template that it was made from
    CString fileExtension; // empty: the usual one
    bool isCustom = true;  // made by the user
    std::array<std::vector<Attribute>, GroupCount> groups;
    Attribute embeddedXml; // a whole document of another kind, or nothing

    bool HasCategory(const CString& wanted) const;
    CString SaveAsXmlString() const;
    bool LoadFromXmlString(const CString& xml); // false, and nothing changed, when it holds no template

    friend bool operator==(const CMediaTemplate&, const CMediaTemplate&) = default;
};

// What a template says goes into the options; what only one of them has stays as it is.
void ReadTemplate(const CMediaTemplate& from, CExportOptions& options);
// A template with all that the options hold.
CMediaTemplate WriteTemplate(const CString& name, const CString& type, const CExportOptions& options);

} // namespace OrvanAV
