#include "discdesigner/design/BurnPrefs.h"

#include "discdesigner/design/Texts.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "ui/controls/UiHelpers.h"

namespace {

constexpr char16_t Section[] = u"OrvanBurnUI";

} // namespace

template<class Self, class Visitor>
void BurnPrefs::VisitKept(Self& self, Visitor visit) {
    visit(u"GlobalXmlPageApply", self.globalXmlPageApply);
    visit(u"GlobalAnimMusicApply", self.globalAnimMusicPageApply);
    visit(u"Invalid Burn Settings Warning", self.invalidBurnDocSizeWarning);
    visit(u"Invalid Chapters Warning", self.invalidChapterLengthWarning);
    visit(u"Burn Device", self.burnDevice);
    visit(u"Burn Speed", self.burnSpeed);
    visit(u"Min Burn Border Dim", self.minBurnBorderDim);
    visit(u"User Resource Import Path", self.userImportPath);
    visit(u"User Music Import Path", self.userMusicPath);
    visit(u"Burn Logging", self.logging);
    visit(u"Burn Folder", self.qdiBurnFolder);
    visit(u"ISO Burn Path", self.isoBurnPath);
    visit(u"Transcode Quality", self.transcodeQuality);
    visit(u"Page Cell Width", self.cellWidths.pages);
    visit(u"Text Cell Width", self.cellWidths.texts);
    visit(u"Picture Cell Width", self.cellWidths.pictures);
    visit(u"Button Cell Width", self.cellWidths.buttons);
    visit(u"Colour Cell Width", self.cellWidths.colours);
}

BurnPrefs::BurnPrefs() : qdiBurnFolder(GetSpecialFolder(CSIDL_PERSONAL)) {
    if (!qdiBurnFolder.IsEmpty()) {
        isoBurnPath = OCFileName::Join(qdiBurnFolder, LoadResourceString(Text_DiscImageName));
    }
    SetBurnLabel(LoadResourceString(Text_MyMovie));
    for (const auto area : {OCAppRegistry::Machine, OCAppRegistry::User}) {
        if (const OCRegistry* const registry = OCAppRegistry::Instance().GetRegistry(area)) {
            VisitKept(*this, [registry]<class T>(const char16_t* name, T& value) {
                if constexpr (std::is_enum_v<T>) {
                    auto number = static_cast<std::int32_t>(value);
                    registry->Get(Section, name, number);
                    value = static_cast<T>(number);
                } else {
                    registry->Get(Section, name, value);
                }
            });
        }
    }
    if (transcodeQuality < Fast || transcodeQuality > Best) {
        transcodeQuality = Good;
    }
}

void BurnPrefs::WriteCU() const {
    if (OCRegistry* const registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        VisitKept(*this, [registry](const char16_t* name, const auto& value) { registry->Set(Section, name, value); });
    }
}

void BurnPrefs::SetExportWorkspaceFolder(const CString& folder) {
    if (KnownFiles::Ask(folder).IsFolder()) {
        exportWorkspaceFolder = OCFileName::RemoveBackslash(folder);
    }
}

void BurnPrefs::SetTempExportWorkspaceFolder(const CString& folder) {
    if (KnownFiles::Ask(folder).IsFolder()) {
        tempExportWorkspaceFolder = OCFileName::RemoveBackslash(folder);
    }
}
