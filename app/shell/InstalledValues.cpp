#include "app/shell/InstalledValues.h"

#include "platform/base/MachineSettings.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"

#include <cstdlib>
#include <string_view>

namespace {

constexpr char16_t VideoTypes[] = u"mp4|m4v|mov|mkv|webm|avi|mpg|mpeg|m2v|vob|ts|m2ts|mts|wmv|asf|dv|mxf|m2t|mod|tod|"
                                  u"3gp|3g2|ogv|flv|f4v|divx|dat|stv|m1v|m2p|mpe|qt|3gpp";

constexpr struct {
    const char16_t* section;
    const char16_t* name;
    const char16_t* value;
} Texts[] = {
    {u"Attributes", u"VideoTypes", VideoTypes},
    {u"Attributes", u"AudioTypes",
     u"wav|mp3|m4a|aac|flac|ogg|opus|ac3|mp2|aif|aiff|wma|mka|m4b|oga|amr|dts|wv|tta|spx|au|snd|aifc|caf"},
    {u"Attributes", u"ImageTypes", u"jpg|jpeg|jfif|heic|heif|avif|png|webp|tif|tiff|bmp|gif|tga|psd"},
};

constexpr struct {
    const char16_t* section;
    const char16_t* name;
    int value;
} Numbers[] = {
    {u"Install", u"Resources", 1}, // discs can be written
    {u"Misc", u"Decode MP3", 1},
    {u"Misc", u"MP3 encoding enabled", 1},
    {u"Misc", u"Disc safety margin", 5},
};

// Where television had 30 frames a second, new projects begin with them.
const char16_t* LocalVideoFormat() {
    const char* language = std::getenv("LC_ALL");
    language = language && *language ? language : std::getenv("LANG");
    const std::string_view locale = language ? language : "";
    for (const std::string_view country : {"_US", "_CA", "_MX", "_JP", "_KR", "_TW", "_PH", "_CL", "_CO", "_PE"}) {
        if (locale.find(country) != locale.npos) {
            return u"NTSC";
        }
    }
    return u"PAL";
}

// The user has a list of these, too, to add and to remove some. It gets what a new version brings.
void OfferVideoTypes() {
    const OCRegistry& user = *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    CString own, offered;
    user.Get(u"Attributes", u"VideoTypes", own);
    user.Get(u"Attributes", u"Offered VideoTypes", offered);
    const CString all = VideoTypes, known = u"|" + own + u"|" + offered + u"|";
    int start = 0;
    for (CString type = all.Tokenize(u"|", start); start >= 0; type = all.Tokenize(u"|", start)) {
        if (known.Find(u"|" + type + u"|") < 0) {
            own += (own.IsEmpty() ? u"" : u"|") + type;
        }
    }
    user.Set(u"Attributes", u"VideoTypes", own.IsEmpty() ? all : own); // without any, the program would be of no use
    user.Set(u"Attributes", u"Offered VideoTypes", all);
}

} // namespace

void EnterInstalledValues() {
    const OCRegistry& machine = *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine);
    for (const auto& text : Texts) {
        machine.Set(text.section, text.name, CString(text.value));
    }
    for (const auto& number : Numbers) {
        machine.Set(number.section, number.name, number.value);
    }
    machine.Set(u"Install", u"Target", GetProgramFolder() + u"/");
    const CString pages = GetProgramFolder() + u"/howto/";
    machine.Set(u"Misc", u"HowToDir", pages);
    machine.Set(u"Misc", u"HelpPath", pages + u"help.htm");
    machine.Set(u"Misc", u"TutorialsPath", pages + u"first-film.htm");
    const CString samples = GetProgramFolder() + u"/pictures/app/panes/samples";
    machine.Set(u"Samples", u"Program Media", samples);
    for (const char16_t* name : {u"EffectsMedia", u"EnvelopesMedia", u"TransAMedia"}) {
        machine.Set(u"Misc", name, samples + u"/Lake.png");
    }
    machine.Set(u"Misc", u"EffectsMask", GetProgramFolder() + u"/pictures/app/panes/effects-mask.png");
    machine.Set(u"Misc", u"KeyMedia", GetProgramFolder() + u"/pictures/app/panes/presenter.png");
    machine.Set(u"Misc", u"TransBMedia", samples + u"/Dunes.png");
    machine.Set(u"Attributes", u"Default Video Format", CString(LocalVideoFormat()));

    LoadMachineSettings();
    OfferVideoTypes();
}
