#include "engine/templates/PersistentTemplates.h"

#include "engine/templates/TemplateVisitors.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"

namespace OrvanAV {

using ByName = CMediaTemplateVisitorGetTemplateFromName;

bool CPersistentMediaTemplates::LoadTemplates(const CString& path) {
    SetTemplates(CMediaTemplates::Load(path));
    m_isChanged = false;
    return m_master != nullptr;
}

bool CPersistentMediaTemplates::LoadTemplates(const CString& path, std::unique_ptr<CMediaTemplates> shipped) {
    const std::unique_ptr<CMediaTemplates> stored = CMediaTemplates::Load(path);
    m_master = std::move(shipped);
    for (const CMediaTemplate* const own : CMediaTemplateVisitorTemplateByCategory().List(stored.get())) {
        if (own->IsCustomTemplate()) {
            m_master->ReplaceTemplate(own->Clone(), GetMasterFolder(own->GetParent()));
        }
    }
    m_working = m_master->Clone();
    m_isChanged = false;
    if (stored || !OCFileName::Exists(path)) {
        return true;
    }
    OCFileName aside(path + u".damaged");
    aside.MakeUnique();
    MoveFileW(path, aside);
    return false;
}

void CPersistentMediaTemplates::SetTemplates(std::unique_ptr<CMediaTemplates> templates) {
    m_master = std::move(templates);
    m_working = m_master ? m_master->Clone() : nullptr;
    m_isChanged = true;
}

bool CPersistentMediaTemplates::SaveTemplates(const CString& path) {
    if (!m_master || (m_isChanged && !m_master->Save(path))) {
        return false;
    }
    m_isChanged = false;
    return true;
}

bool CPersistentMediaTemplates::CommitChanges(CMediaTemplate* changed) {
    if (!changed || !m_master) {
        return false;
    }
    changed->SetState(CMediaTemplate::Unchanged);
    const bool isNew = !ByName::StaticGetTemplate(m_master.get(), changed->GetName());
    m_master->ReplaceTemplate(changed->Clone(), isNew ? GetMasterFolder(changed->GetParent()) : nullptr);
    m_isChanged = true;
    return true;
}

CMediaTemplateObject* CPersistentMediaTemplates::GetMasterFolder(const CMediaTemplateObject* folder) {
    if (!folder || !folder->GetParent()) {
        return m_master.get();
    }
    return FindOrAddFolder(*GetMasterFolder(folder->GetParent()), folder->GetName());
}

bool CPersistentMediaTemplates::RevertChanges(CMediaTemplate* changed) {
    const CMediaTemplate* const master =
        changed ? ByName::StaticGetTemplate(m_master.get(), changed->GetName()) : nullptr;
    return master && m_working->ReplaceTemplate(master->Clone());
}

bool CPersistentMediaTemplates::DeleteTemplate(CMediaTemplate* deleted) {
    if (!deleted || !m_master) {
        return false;
    }
    m_master->DeleteTemplate(*deleted);
    m_isChanged = true;
    return m_working->DeleteTemplate(*deleted);
}

CMediaTemplateObject* FindOrAddFolder(CMediaTemplateObject& parent, const CString& name) {
    for (CMediaTemplateObject* child = parent.GetChild(); child; child = child->GetRightSibling()) {
        if (child->IsFolder() && child->IsNamed(name)) {
            return child;
        }
    }
    return parent.Add(std::make_unique<CMediaTemplateFolder>(name));
}

} // namespace OrvanAV
