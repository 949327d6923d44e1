#pragma once

// The text of a title. A column is either sharable, and then nobody changes it and any thread may draw it, or writable:
// one parameter set holds it, and the user-interface thread edits its story.

#include "platform/kernel/Persist.h"
#include "platform/story/Story.h"

namespace OrvanAV {

// What the titles of a film share. Its root's router tells when the user has changed one of them.
class CTextManager : public CPersist, public Kernel::CRefCount {
public:
    static constexpr int DefaultDpi = 72000; // a story unit is a thousandth of a point

    explicit CTextManager(int dpi = DefaultDpi);

    // The one of the open film, in which new columns are made. While there is none, the process has one of its own.
    static void SetMainManager(CTextManager* manager);
    static Kernel::CPtr<CTextManager> GetMainManager();

    int GetDpi() const { return RoundToInt(m_root.GetUnit().GetUnitsPerInch()); }
    Story::CRoot& GetStoryRoot() { return m_root; }

    void Serialize(CArchive& archive) override;

private:
    Story::CRoot m_root;
};

class CTextColumn : public CPersist, public Kernel::CRefCount {
public:
    CTextColumn(); // empty and sharable
    CTextColumn(const CTextColumn&) = delete;
    CTextColumn& operator=(const CTextColumn&) = delete;
    static Kernel::CPtr<CTextColumn> NewWritable(CTextManager* manager);

    bool IsSharable() const { return m_sharable; }
    bool IsWritable() const { return !m_sharable; }
    // Itself, or else a clone: the same one again until the text changes.
    Kernel::CPtr<CTextColumn> GetSharable();
    // Itself when the caller is the only one to hold it and it belongs to the open film, or else a clone.
    Kernel::CPtr<CTextColumn> GetWritable();

    int GetDpi() const { return m_manager->GetDpi(); }
    Story::CStory* GetStory() const { return m_story; }
    Story::CLayout* GetLayout() const { return m_story->GetFirstLayout(); }
    Story::CColumn* GetColumn() const { return GetLayout()->GetColumn(); }
    void Compose() const { GetColumn()->Compose(); }
    // Around the letters as they are drawn, with their lines but without effects; in story units. Measured once for
    // each state of the text.
    CRect GetTextBox() const;

    // Equal texts have equal records.
    void Serialize(CArchive& archive) override;

private:
    CTextColumn(CTextManager* manager, bool sharable);
    Kernel::CPtr<CTextColumn> Clone(bool sharable) const;

    Kernel::CPtr<CTextManager> m_manager;
    Kernel::CPtr<Story::CStory> m_story;

    // Guarded by g_csStory.
    bool m_sharable;
    Kernel::CPtr<CTextColumn> m_lastClone; // of a writable one
    mutable CRect m_textBox;
    mutable std::uint64_t m_measuredRevision = 0;
};

} // namespace OrvanAV
