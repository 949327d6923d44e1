#pragma once

// Walks over trees of templates, and the questions that dialogs ask of them. An empty category means all; a set may be
// null. Folders come before what is in them.

#include "engine/templates/MediaTemplates.h"

#include <utility>
#include <vector>

namespace OrvanAV {

class CMediaTemplateVisitor {
public:
    static constexpr int AnyDepth = -1;

    virtual ~CMediaTemplateVisitor() = default;

    // The node, and so many levels below it. A visit may take away the node that it is given.
    template<class Node>
    Visit_Result Traverse(Node* node, int depth = AnyDepth) {
        const Visit_Result result = node->Accept(*this);
        if (result != Visit_Continue || depth == 0) {
            return result == Visit_Stop ? Visit_Stop : Visit_Continue;
        }
        for (auto* child = node->GetChild(); child;) {
            if (Traverse(std::exchange(child, child->GetRightSibling()), depth - 1) == Visit_Stop) {
                return Visit_Stop;
            }
        }
        return Visit_Continue;
    }
    // Its children alone.
    template<class Node>
    Visit_Result VisitChildren(Node* node) {
        for (auto* child = node->GetChild(); child && child->Accept(*this) != Visit_Stop;) {
            child = child->GetRightSibling();
        }
        return Visit_Continue;
    }

    // A visitor that changes nothing needs only the first of each pair.
#define VISIT(Name, Node)                                                                                              \
    virtual Visit_Result Name(const Node*) {                                                                           \
        return Visit_Continue;                                                                                         \
    }                                                                                                                  \
    virtual Visit_Result Name(Node* node) {                                                                            \
        return Name(&std::as_const(*node));                                                                            \
    }
    VISIT(VisitMediaTemplates, CMediaTemplates)
    VISIT(VisitMediaTemplateFolder, CMediaTemplateFolder)
    VISIT(VisitMediaTemplate, CMediaTemplate)
    VISIT(VisitMediaTemplateVideoStream, CMediaTemplateVideoStream)
    VISIT(VisitMediaTemplateVideoCompression, CMediaTemplateVideoCompression)
    VISIT(VisitMediaTemplateAudioStream, CMediaTemplateAudioStream)
    VISIT(VisitMediaTemplateAudioCompression, CMediaTemplateAudioCompression)
    VISIT(VisitMediaTemplateMux, CMediaTemplateMux)
    VISIT(VisitMediaTemplateAttribute, CMediaTemplateAttribute)
    VISIT(VisitMediaTemplateEmbeddedXml, CMediaTemplateEmbeddedXml)
#undef VISIT
};

// --- Questions -------------------------------------------------------------------------------------------------------
class CMediaTemplateVisitorTemplateByCategory : public CMediaTemplateVisitor {
public:
    explicit CMediaTemplateVisitorTemplateByCategory(const CString& category = {}) : m_category(category) {}

    void SetCategory(const CString& category) { m_category = category; }
    static bool CategoryMatch(const CString& wanted, const CString& categories);
    // Visit_Continue for one of the category.
    Visit_Result VisitMediaTemplate(const CMediaTemplate* visited) override;
    std::vector<const CMediaTemplate*> List(const CMediaTemplates* set, int depth = AnyDepth) const; // those that match

private:
    CString m_category;
};

// The names of templates that lie in the set itself, not in its folders.
struct CMediaTemplateVisitorTemplateNames {
    static std::vector<CString> GetTemplateList(const CMediaTemplates* set, const CString& category = {});
};

struct CMediaTemplateVisitorGetTemplateCount {
    static int StaticGetCount(const CMediaTemplates* set, const CString& category = {});
};

// Null when there is none.
struct CMediaTemplateVisitorGetTemplateFromIndex {
    static const CMediaTemplate* StaticGetTemplate(const CMediaTemplates* set, int index, const CString& category = {});
    static CMediaTemplate* StaticGetTemplate(CMediaTemplates* set, int index, const CString& category = {});
};
struct CMediaTemplateVisitorGetTemplateFromName {
    static const CMediaTemplate* StaticGetTemplate(const CMediaTemplates* set, const CString& name,
                                                   const CString& category = {});
    static CMediaTemplate* StaticGetTemplate(CMediaTemplates* set, const CString& name, const CString& category = {});
};

// Of that very object; -1 when it is not among them.
struct CMediaTemplateVisitorGetIndexFromTemplate {
    static int StaticGetTemplate(const CMediaTemplates* set, const CMediaTemplate* wanted,
                                 const CString& category = {});
};

// --- Read-only flags -------------------------------------------------------------------------------------------------
class CClearMediaTemplateReadOnlyFlags : public CMediaTemplateVisitor { // of attributes; embedded XML keeps its own
public:
    Visit_Result VisitMediaTemplateAttribute(CMediaTemplateAttribute* attribute) override;
};

// To the settings of the same name in the same kind of node.
struct CCopyMediaTemplateReadOnlyFlags {
    static void StaticCopy(const CMediaTemplate& source, CMediaTemplate& target);
};

} // namespace OrvanAV
