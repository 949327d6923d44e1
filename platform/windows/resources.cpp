#include "platform/base/Resources.h"
#include "platform/windows/Texts.h"

namespace {

constexpr Resources::Text TextTable[] = {
    {Texts::openTitle, u"Open"},
    {Texts::saveTitle, u"Save As"},
    {Texts::replaceFile, u"%1 already exists.\nDo you want to replace it?"},
    {Texts::folderHasGone, u"The folder of \"%1\" is not there any more.\nPlease choose another place to save it."},
    {Texts::driveIsSilent, u"The drive with \"%1\" does not answer.\nPlease choose another place to save it."},
    {Texts::mayNotBeChanged, u"You may not change \"%1\" where it is.\nPlease save it under another name or in another "
                             u"place."},
    {Texts::cannotOpenFromDrive, u"The drive with \"%1\" does not answer.\nPlease try again later, or choose from "
                                 u"another place."},
    {Texts::enterInteger, u"Please enter a whole number."},
    {Texts::enterNumber, u"Please enter a number."},
    {Texts::enterIntegerBetween, u"Please enter a whole number between %d and %d."},
};
const Resources::Add addTexts(TextTable);

} // namespace
