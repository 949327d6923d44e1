#include "platform/base/Resources.h"
#include "platform/windows/Texts.h"

namespace {

constexpr Resources::Text TextTable[] = {
    {StandardTexts::OpenTitle, u"Open"},
    {StandardTexts::SaveTitle, u"Save As"},
    {StandardTexts::ReplaceFile, u"%1 already exists.\nDo you want to replace it?"},
    {StandardTexts::FolderHasGone,
     u"The folder of \"%1\" is not there any more.\nPlease choose another place to save it."},
    {StandardTexts::DriveIsSilent, u"The drive with \"%1\" does not answer.\nPlease choose another place to save it."},
    {StandardTexts::MayNotBeChanged,
     u"You may not change \"%1\" where it is.\nPlease save it under another name or in another "
     u"place."},
    {StandardTexts::CannotOpenFromDrive,
     u"The drive with \"%1\" does not answer.\nPlease try again later, or choose from "
     u"another place."},
    {StandardTexts::EnterInteger, u"Please enter a whole number."},
    {StandardTexts::EnterNumber, u"Please enter a number."},
    {StandardTexts::EnterIntegerBetween, u"Please enter a whole number between %d and %d."},
};
const Resources::Add addTexts(TextTable);

} // namespace
