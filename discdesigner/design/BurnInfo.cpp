#include "discdesigner/design/BurnInfo.h"

#include "discdesigner/templates/XmlCollections.h"
#include "discdesigner/templates/XmlFiles.h"
#include "discdesigner/templates/XmlValues.h"

namespace {

constexpr char16_t Label[] = u"Label", ShowsChapters[] = u"ShowChapters", StartsWithIntro[] = u"IntroChapter",
                   IsChosen[] = u"DocSizeChosen";

template<class T, class Value>
void Add(XmlObjectCollection& settings, void (T::*set)(Value), const auto& value, const CString& name = {}) {
    const Kernel::CPtr<T> object(new T);
    if (!name.IsEmpty()) {
        object->SetName(name);
    }
    (object.Get()->*set)(value);
    settings.AddObject(object.Get());
}

} // namespace

BurnInfoStreamInfo::BurnInfoStreamInfo(const CString& xml) {
    XmlObjectLoader loader;
    const auto* const settings = loader.LoadText(xml) ? loader.GetObject<XmlObjectCollection>() : nullptr;
    for (int i = 0; settings && i < settings->GetNumObjects(); ++i) {
        const XmlObject* const object = settings->GetObjectFromIndex(i);
        if (const auto* const flag = dynamic_cast<const XmlNamedBool*>(object)) {
            if (flag->GetName() == ShowsChapters) {
                showChapters = flag->GetBool();
            } else if (flag->GetName() == StartsWithIntro) {
                introChapter = flag->GetBool();
            } else if (flag->GetName() == IsChosen) {
                docSizeIsChosen = flag->GetBool();
            }
        } else if (const auto* const format = dynamic_cast<const XmlDocSizeType*>(object)) {
            docSize = DocSize(format->GetType());
        } else if (const auto* const text = dynamic_cast<const XmlLabelName*>(object)) {
            label = text->GetText();
        }
    }
}

void BurnInfo::StreamXml(const BurnInfoStreamInfo& settings) {
    showChapters = settings.showChapters.value_or(showChapters);
    introChapter = settings.introChapter.value_or(introChapter);
    burnDocSize = settings.docSize.value_or(burnDocSize);
    if (settings.docSizeIsChosen.value_or(false)) {
        chosenDocSize = settings.docSize;
    }
    if (settings.label && !settings.label->IsEmpty()) { // a film that had no name yet has left an empty one
        prefs.SetBurnLabel(*settings.label);
    }
}

void BurnInfo::SaveXmlStream() {
    const Kernel::CPtr<XmlObjectCollection> settings(new XmlObjectCollection);
    Add(*settings, &XmlDocSizeType::SetType, chosenDocSize.value_or(burnDocSize).GetType());
    if (!prefs.burnLabel.IsEmpty() && prefs.burnLabel != proposedLabel) {
        Add(*settings, &XmlLabelName::SetText, prefs.burnLabel, Label);
    }
    Add(*settings, &XmlNamedBool::SetBool, showChapters, ShowsChapters);
    Add(*settings, &XmlNamedBool::SetBool, introChapter, StartsWithIntro);
    if (chosenDocSize) {
        Add(*settings, &XmlNamedBool::SetBool, true, IsChosen);
    }
    xmlBurnInfoStream = XmlObjectSaver::SaveText(*settings);
}
