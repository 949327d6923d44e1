#pragma once

// The texts of a page of HTML. Translators get its headings and paragraphs one by one, without what only belongs to the
// layout: "Click a clip, then <b>Trim</b>."

#include "platform/base/String.h"

#include <functional>
#include <string>

// The page, in UTF-8, with the answers in the place of its texts.
std::string ReplacePageTexts(std::string_view page, const std::function<CString(const CString&)>& replace);
