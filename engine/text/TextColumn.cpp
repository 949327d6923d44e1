#include "engine/text/TextColumn.h"

#include "engine/foundation/EngineModule.h"
#include "engine/text/ByValue.h"
#include "engine/text/TextRenderer.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

using Story::GlyphAtt;
using Story::GlyphInt;

namespace {

const Persist::Class<CTextManager> enteredManager{"class OrvanAV::CTextManager", "CTextManager"};
const Persist::Class<CTextColumn> enteredColumn{"class OrvanAV::CTextColumn", "CTextColumn"};

Kernel::CPtr<CTextManager>& TheMainManager() { // guarded by g_csStory; columns may end after main()
    static auto& manager = *new Kernel::CPtr<CTextManager>;
    return manager;
}

// Lines and gradients are measured in story units: a text stays among those of its own.
Kernel::CPtr<CTextManager> GetManagerFor(int dpi) {
    const Kernel::CPtr<CTextManager> main = CTextManager::GetMainManager();
    return main->GetDpi() == dpi ? main : Kernel::CPtr(new CTextManager(dpi));
}

// --- The record of a text ------------------------------------------------------------------------------------------
constexpr GlyphAtt StoredAtts[] = {GlyphAtt::Fill, GlyphAtt::Transparency, GlyphAtt::Pen, GlyphAtt::Effects};

std::int32_t ReadWithin(CArchive& archive, std::int32_t least, std::int32_t most) {
    std::int32_t value = 0;
    archive >> value;
    if (value < least || value > most) {
        archive.Fail(CArchiveException::badIndex);
    }
    return value;
}

// The text without its last mark; the number of paragraphs and the alignment of each; the number of runs and for each
// its length, size, weight, underline, italic, face and four attributes. The runs cover the last mark too.
void Write(CArchive& archive, const Story::CStory& story) {
    const Story::Fragment& content = story.GetContent();
    archive << story.GetText() << static_cast<std::int32_t>(content.alignments.size());
    for (const std::int32_t alignment : content.alignments) {
        archive << alignment;
    }
    archive << static_cast<std::int32_t>(content.runs.size());
    for (const auto& [length, atts] : content.runs) {
        archive << length << atts.Get(GlyphInt::Size) << atts.Get(GlyphInt::Weight) << atts.Get(GlyphInt::Underline)
                << atts.Get(Story::GlyphBool::Italic) << atts.Get(Story::GlyphString::Face);
        for (const GlyphAtt kind : StoredAtts) {
            WriteByValue(archive, atts.Get(kind));
        }
    }
}

Story::CGlyphAtts ReadAtts(CArchive& archive) {
    Story::CGlyphAtts atts;
    atts.Set(GlyphInt::Size, ReadWithin(archive, 1, Story::CGlyphAtts::LargestSize));
    atts.Set(GlyphInt::Weight, ReadWithin(archive, 0, 1000));
    atts.Set(GlyphInt::Underline, ReadWithin(archive, 0, 1));
    bool italic = false;
    CString face;
    archive >> italic >> face;
    atts.Set(Story::GlyphBool::Italic, italic);
    atts.Set(Story::GlyphString::Face, face);
    for (const GlyphAtt kind : StoredAtts) {
        atts.Set(kind, ReadByValue<Story::CAtt>(archive).release());
    }
    return atts;
}

Story::Fragment Read(CArchive& archive) {
    CString text;
    archive >> text;
    Story::Fragment content{std::u16string(text.View()) + u'\n', {}, {}};
    const int paragraphs = content.GetParagraph(content.GetLength());
    for (int left = ReadWithin(archive, paragraphs, paragraphs); left > 0; --left) {
        content.alignments.push_back(ReadWithin(archive, Story::Left, Story::Right));
    }
    int uncovered = content.GetLength();
    for (int left = ReadWithin(archive, 1, uncovered); left > 0; --left) {
        const int length = ReadWithin(archive, left == 1 ? uncovered : 1, uncovered - left + 1);
        content.runs.push_back({length, ReadAtts(archive)});
        uncovered -= length;
    }
    return content;
}

} // namespace

// --- CTextManager --------------------------------------------------------------------------------------------------
CTextManager::CTextManager(int dpi) : m_root(Story::CUnit(dpi)) {
    Story::CGlyphAtts style = m_root.GetStyleSheet();
    style.Set(GlyphAtt::Fill, new Story::CColorRGBAtt(RGB(255, 255, 255))); // an empty film is black
    m_root.SetStyleSheet(style);
}

void CTextManager::SetMainManager(CTextManager* manager) {
    const CSingleLock lock(&g_csStory, true);
    TheMainManager() = manager;
}

Kernel::CPtr<CTextManager> CTextManager::GetMainManager() {
    static const auto& ofProcess = *new Kernel::CPtr(new CTextManager);
    const CSingleLock lock(&g_csStory, true);
    return TheMainManager() ? TheMainManager() : ofProcess;
}

void CTextManager::Serialize(CArchive& archive) { // the first films held one; its texts are with their titles
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
}

// --- CTextColumn ---------------------------------------------------------------------------------------------------
CTextColumn::CTextColumn() : CTextColumn(CTextManager::GetMainManager(), true) {}

CTextColumn::CTextColumn(CTextManager* manager, bool sharable)
    : m_manager(manager), m_story(new Story::CStory(manager->GetStoryRoot())), m_sharable(sharable) {}

Kernel::CPtr<CTextColumn> CTextColumn::NewWritable(CTextManager* manager) {
    return new CTextColumn(manager, false);
}

Kernel::CPtr<CTextColumn> CTextColumn::Clone(bool sharable) const {
    const Kernel::CPtr<CTextColumn> clone = new CTextColumn(GetManagerFor(GetDpi()), sharable);
    clone->m_story->CopyFrom(*m_story);
    clone->m_textBox = m_textBox;
    clone->m_measuredRevision = m_measuredRevision;
    return clone;
}

Kernel::CPtr<CTextColumn> CTextColumn::GetSharable() {
    const CSingleLock lock(&g_csStory, true);
    if (m_sharable) {
        return this;
    }
    if (!m_lastClone || m_lastClone->m_story->GetRevision() != m_story->GetRevision()) {
        m_lastClone = Clone(true);
    }
    return m_lastClone;
}

Kernel::CPtr<CTextColumn> CTextColumn::GetWritable() {
    const CSingleLock lock(&g_csStory, true);
    const bool isAlone = (AddRef(), Release()) == 1;
    // A text that came from another film would not tell this one of its changes.
    if (!isAlone || (m_sharable && m_manager.Get() != CTextManager::GetMainManager().Get())) {
        return Clone(false);
    }
    m_sharable = false;
    return this;
}

CRect CTextColumn::GetTextBox() const {
    const CSingleLock lock(&g_csStory, true);
    if (m_measuredRevision != m_story->GetRevision()) {
        CBBoxContext context(false);
        CTextRenderer(context).RenderColumn(*GetColumn());
        m_textBox = context.GetBBox();
        m_measuredRevision = m_story->GetRevision();
    }
    return m_textBox;
}

void CTextColumn::Serialize(CArchive& archive) {
    std::int32_t schema = 12;
    OCFF::SerializeSchema(archive, schema);
    if (archive.IsStoring()) {
        archive << GetDpi();
        Write(archive, *m_story);
    } else {
        m_manager = GetManagerFor(ReadWithin(archive, 72, CTextManager::DefaultDpi));
        m_story = new Story::CStory(m_manager->GetStoryRoot());
        m_story->SetContent(Read(archive));
    }
}

} // namespace OrvanAV
