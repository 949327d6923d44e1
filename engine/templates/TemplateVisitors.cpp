#include "engine/templates/TemplateVisitors.h"

#include <algorithm>
#include <map>
#include <typeindex>

namespace OrvanAV {

using Lister = CMediaTemplateVisitorTemplateByCategory;

// --- Questions -------------------------------------------------------------------------------------------------------
bool CMediaTemplateVisitorTemplateByCategory::CategoryMatch(const CString& wanted, const CString& categories) {
    bool matches = wanted.IsEmpty();
    for (int at = 0; at >= 0 && !matches;) {
        matches = categories.Tokenize(u";", at).CompareNoCase(wanted) == 0;
    }
    return matches;
}

Visit_Result CMediaTemplateVisitorTemplateByCategory::VisitMediaTemplate(const CMediaTemplate* visited) {
    return CategoryMatch(m_category, visited->GetCategory()) ? Visit_Continue : Visit_SkipChildren;
}

std::vector<const CMediaTemplate*> CMediaTemplateVisitorTemplateByCategory::List(const CMediaTemplates* set,
                                                                                 int depth) const {
    struct Collector : CMediaTemplateVisitorTemplateByCategory {
        using CMediaTemplateVisitorTemplateByCategory::CMediaTemplateVisitorTemplateByCategory;
        Visit_Result VisitMediaTemplate(const CMediaTemplate* visited) override {
            if (CMediaTemplateVisitorTemplateByCategory::VisitMediaTemplate(visited) == Visit_Continue) {
                found.push_back(visited);
            }
            return Visit_SkipChildren;
        }
        std::vector<const CMediaTemplate*> found;
    } collector(m_category);
    if (set) {
        collector.Traverse(set, depth);
    }
    return collector.found;
}

std::vector<CString> CMediaTemplateVisitorTemplateNames::GetTemplateList(const CMediaTemplates* set,
                                                                         const CString& category) {
    std::vector<CString> names;
    for (const CMediaTemplate* const found : Lister(category).List(set, 1)) {
        names.push_back(found->GetName());
    }
    return names;
}

int CMediaTemplateVisitorGetTemplateCount::StaticGetCount(const CMediaTemplates* set, const CString& category) {
    return static_cast<int>(Lister(category).List(set).size());
}

const CMediaTemplate* CMediaTemplateVisitorGetTemplateFromIndex::StaticGetTemplate(const CMediaTemplates* set,
                                                                                   int index, const CString& category) {
    const std::vector<const CMediaTemplate*> all = Lister(category).List(set);
    return index >= 0 && index < std::ssize(all) ? all[static_cast<std::size_t>(index)] : nullptr;
}

CMediaTemplate* CMediaTemplateVisitorGetTemplateFromIndex::StaticGetTemplate(CMediaTemplates* set, int index,
                                                                             const CString& category) {
    return const_cast<CMediaTemplate*>(StaticGetTemplate(static_cast<const CMediaTemplates*>(set), index, category));
}

const CMediaTemplate* CMediaTemplateVisitorGetTemplateFromName::StaticGetTemplate(const CMediaTemplates* set,
                                                                                  const CString& name,
                                                                                  const CString& category) {
    const std::vector<const CMediaTemplate*> all = Lister(category).List(set);
    const auto found = std::ranges::find_if(all, [&](const CMediaTemplate* other) { return other->IsNamed(name); });
    return found == all.end() ? nullptr : *found;
}

CMediaTemplate* CMediaTemplateVisitorGetTemplateFromName::StaticGetTemplate(CMediaTemplates* set, const CString& name,
                                                                            const CString& category) {
    return const_cast<CMediaTemplate*>(StaticGetTemplate(static_cast<const CMediaTemplates*>(set), name, category));
}

int CMediaTemplateVisitorGetIndexFromTemplate::StaticGetTemplate(const CMediaTemplates* set,
                                                                 const CMediaTemplate* wanted,
                                                                 const CString& category) {
    const std::vector<const CMediaTemplate*> all = Lister(category).List(set);
    const auto found = std::ranges::find(all, wanted);
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

// --- Read-only flags -------------------------------------------------------------------------------------------------
Visit_Result CClearMediaTemplateReadOnlyFlags::VisitMediaTemplateAttribute(CMediaTemplateAttribute* attribute) {
    attribute->SetReadOnly(false);
    return Visit_Continue;
}

namespace {

// First notes the flags of a constant tree, then gives them to a tree of the same shape.
class FlagCopier : public CMediaTemplateVisitor {
    Visit_Result VisitMediaTemplateAttribute(const CMediaTemplateAttribute* node) override { return Note(*node); }
    Visit_Result VisitMediaTemplateEmbeddedXml(const CMediaTemplateEmbeddedXml* node) override { return Note(*node); }
    Visit_Result VisitMediaTemplateAttribute(CMediaTemplateAttribute* node) override { return Give(*node); }
    Visit_Result VisitMediaTemplateEmbeddedXml(CMediaTemplateEmbeddedXml* node) override { return Give(*node); }

    // Each kind of node has one place in a template.
    using Path = std::pair<std::type_index, CString>;
    static Path PathOf(const CMediaTemplateSetting& setting) {
        return {typeid(*setting.GetParent()), setting.GetName()};
    }

    Visit_Result Note(const CMediaTemplateSetting& setting) {
        m_flags.emplace(PathOf(setting), setting.IsReadOnly());
        return Visit_Continue;
    }
    Visit_Result Give(CMediaTemplateSetting& setting) {
        if (const auto found = m_flags.find(PathOf(setting)); found != m_flags.end()) {
            setting.SetReadOnly(found->second);
        }
        return Visit_Continue;
    }

    std::map<Path, bool> m_flags;
};

} // namespace

void CCopyMediaTemplateReadOnlyFlags::StaticCopy(const CMediaTemplate& source, CMediaTemplate& target) {
    FlagCopier copier;
    copier.Traverse(&source);
    copier.Traverse(&target);
}

} // namespace OrvanAV
