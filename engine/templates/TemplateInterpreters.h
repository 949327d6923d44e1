#pragma once

// From templates to options and back, with a visitor for each type of file:
//
//   CMediaTemplateVisitorMpg(options).Read(mediaTemplate);    what both have goes into the options
//   CMediaTemplateVisitorMpg(options).Write(mediaTemplate);   what the template has already gets the options' values
//
// Nothing fails: names that mean nothing, and options that the set lacks, are passed over.

#include "engine/templates/CodecTables.h"
#include "engine/templates/ExportOptions.h"
#include "engine/templates/TemplateVisitors.h"

namespace OrvanAV {

// Knows which option each setting of one kind of node is.
class CMediaTemplateInterpreter {
public:
    struct Row {
        const char16_t* name;
        GUID option;
        const ValueNames* names = nullptr; // without: the value is written as it is
        std::int32_t otherwise = 0;        // for a name that nobody knows
    };

    CMediaTemplateInterpreter(std::vector<Row> attributes = {}, std::vector<Row> embedded = {})
        : m_attributes(std::move(attributes)), m_embedded(std::move(embedded)) {}
    CMediaTemplateInterpreter(const CMediaTemplateInterpreter& base, const std::vector<Row>& more);

    bool IsEmpty() const { return m_attributes.empty(); }
    void SetOption(const CMediaTemplateSetting& from, CGraphOptions& options) const;
    void GetOption(const CGraphOptions& options, CMediaTemplateSetting& into) const;
    void AddSettings(CMediaTemplateObject& node) const; // all that it knows, without values

private:
    const Row* Find(const CMediaTemplateSetting& setting) const;

    std::vector<Row> m_attributes;
    std::vector<Row> m_embedded;
};

extern const CMediaTemplateInterpreter CMTInterpreterVideoStream, CMTInterpreterVideoStreamMpg,
    CMTInterpreterAudioStream;

// Reads the trees that it cannot change, and writes into the others.
class CMediaTemplateVisitorInterpreter : public CMediaTemplateVisitor {
public:
    struct Interpreters { // an empty one: the settings of that node are passed over
        CMediaTemplateInterpreter general = {};
        CMediaTemplateInterpreter videoStream = {}, videoCompression = {};
        CMediaTemplateInterpreter audioStream = {}, audioCompression = {};
        CMediaTemplateInterpreter mux = {};
    };

    CMediaTemplateVisitorInterpreter(Interpreters interpreters, CGraphOptions& options)
        : m_interpreters(std::move(interpreters)), m_target(&options), m_source(options) {}
    CMediaTemplateVisitorInterpreter(Interpreters interpreters, const CGraphOptions& options) // it can only write
        : m_interpreters(std::move(interpreters)), m_source(options) {}

    void Read(const CMediaTemplate& from) { Traverse(&from); }
    void Write(CMediaTemplate& into) { Traverse(&into); }
    std::unique_ptr<CMediaTemplate> Create(const CString& name); // a template with all that the visitor knows

    Visit_Result VisitMediaTemplateAttribute(const CMediaTemplateAttribute* node) override { return Take(*node); }
    Visit_Result VisitMediaTemplateEmbeddedXml(const CMediaTemplateEmbeddedXml* node) override { return Take(*node); }
    Visit_Result VisitMediaTemplateAttribute(CMediaTemplateAttribute* node) override { return Give(*node); }
    Visit_Result VisitMediaTemplateEmbeddedXml(CMediaTemplateEmbeddedXml* node) override { return Give(*node); }

protected:
    const CGraphOptions& GetSource() const { return m_source; }

private:
    const CMediaTemplateInterpreter& InterpreterOf(const CMediaTemplateSetting& setting) const;
    Visit_Result Take(const CMediaTemplateSetting& setting);
    Visit_Result Give(CMediaTemplateSetting& setting);

    const Interpreters m_interpreters;
    CGraphOptions* const m_target = nullptr;
    const CGraphOptions& m_source;
};

// For a type of file. Written MPEG and MP4 templates also get the category that their settings make them.
class CMediaTemplateVisitorFile : public CMediaTemplateVisitorInterpreter {
public:
    template<class Options>
    CMediaTemplateVisitorFile(CExportOptions::FileType type, Options& options)
        : CMediaTemplateVisitorInterpreter(GetInterpreters(type), options), m_type(type) {}

    Visit_Result VisitMediaTemplate(CMediaTemplate* written) override;

private:
    static Interpreters GetInterpreters(CExportOptions::FileType type);

    const CExportOptions::FileType m_type;
};

template<CExportOptions::FileType type>
struct CMediaTemplateVisitorOf : CMediaTemplateVisitorFile {
    template<class Options>
    explicit CMediaTemplateVisitorOf(Options& options) : CMediaTemplateVisitorFile(type, options) {}
};
using CMediaTemplateVisitorMpg = CMediaTemplateVisitorOf<CExportOptions::Mpeg>;
using CMediaTemplateVisitorMp4 = CMediaTemplateVisitorOf<CExportOptions::Mp4>;
using CMediaTemplateVisitorWmv = CMediaTemplateVisitorOf<CExportOptions::WindowsMediaVideo>;

// New options of the type, with what the template says.
Kernel::CPtr<CExportOptions> ReadTemplate(const CMediaTemplate& from, CExportOptions::FileType type);

} // namespace OrvanAV
