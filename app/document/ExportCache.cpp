#include "app/document/ExportCache.h"

ExportCache& ExportCache::Instance() {
    static ExportCache cache;
    return cache;
}

bool ExportCache::Find(const Timeline::CTimeline&, const OrvanAV::CExportTemplate&, const OrvanAV::CTRange&, int,
                       CString&, double*) const {
    return false;
}
bool ExportCache::Add(const CString&, const Timeline::CTimeline&, const OrvanAV::CExportTemplate&,
                      const OrvanAV::CTRange&, int) {
    return false;
}
