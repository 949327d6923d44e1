#pragma once

#include "app/document/Hints.h"
#include "platform/base/String.h"

#include <set>

// Media files were written, have gone, or are there again. A plain Hint_MediaFileChanged may be about any.
class MediaFilesHint : public HintObject {
public:
    explicit MediaFilesHint(const std::set<CString>& paths) : HintObject(Hint_MediaFileChanged), m_paths(paths) {}
    const std::set<CString>& GetPaths() const { return m_paths; }

private:
    const std::set<CString>& m_paths;
};
