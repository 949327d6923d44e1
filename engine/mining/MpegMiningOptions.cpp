#include "engine/mining/MpegMiningOptions.h"

#include "platform/common/FileName.h"

#include <algorithm>

namespace OrvanAV {
namespace {

bool HasExtension(const CString& path, std::initializer_list<const char16_t*> extensions) {
    const CString extension = OCFileName::GetExt(path);
    return std::ranges::any_of(extensions, [&](const char16_t* known) { return extension.CompareNoCase(known) == 0; });
}

} // namespace

bool MpegMiningOptions::IsMpeg(const CString& path, bool includeAvchd) {
    return HasExtension(path, {u"vob", u"mpeg", u"mpg", u"m1v", u"m2a",  u"m2p", u"m2s", u"m2t", u"m2v", u"mp1",
                               u"mp2", u"mpa",  u"mpe", u"mpv", u"mpv2", u"mod", u"tod", u"tp",  u"ts",  u"vro"}) ||
           (includeAvchd && HasExtension(path, {u"m2ts", u"mts"}));
}
bool MpegMiningOptions::IsMp4(const CString& path) {
    return HasExtension(path, {u"mp4", u"m4a", u"3gp", u"3g2"});
}

} // namespace OrvanAV
