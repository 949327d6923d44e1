#include "platform/windows/QtTexts.h"

#include "platform/base/Path.h"
#include "platform/windows/ControlsQt.h"

#include <QCoreApplication>
#include <QDir>
#include <QGuiApplication>
#include <QLibraryInfo>
#include <QLocale>
#include <QTranslator>

namespace {

// Qt writes "color", the rest of the program "colour".
class Spelling : public QTranslator {
public:
    using QTranslator::QTranslator;
    bool isEmpty() const override { return false; }
    QString translate(const char* context, const char* text, const char*, int) const override {
        return qstrcmp(context, "QColorDialog") == 0
                   ? QString(text).replace("Color", "Colour").replace("color", "colour")
                   : QString();
    }
};

} // namespace

void TranslateQt() {
    // Windows place what is in them from left to right, also where a language is written from the right.
    QGuiApplication::setLayoutDirection(Qt::LeftToRight);
    if (QLocale().language() == QLocale::C) { // without a language, lists of files don't know numbers: 1, 10, 2
        QLocale::setDefault(QLocale::English);
    }
    QCoreApplication::installTranslator(new Spelling(qApp)); // the next one is asked first
    const QDir own(ToQt(GetProgramFolder()) + "/translations");
    for (QString language : QLocale::system().uiLanguages()) {
        auto* const words = new QTranslator(qApp);
        if (own.exists(language.replace('-', '_')) &&
            words->load("qtbase_" + language, QLibraryInfo::path(QLibraryInfo::TranslationsPath))) {
            QCoreApplication::installTranslator(words);
            return;
        }
        delete words;
    }
}
