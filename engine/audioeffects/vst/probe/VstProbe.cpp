// vst-probe PLUG-IN ANSWER: opens a plug-in and writes what it is into the file ANSWER (VstFacts.h).

#include "engine/audioeffects/vst/VstFacts.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"

#include <unistd.h>

int main(int count, char** arguments) {
    if (count != 3) {
        return 2;
    }
    try {
        OrvanAV::VstFacts facts = OrvanAV::VstFacts::FindOut(FromNative(arguments[1]));
        CFile file(FromNative(arguments[2]), CFile::modeCreate | CFile::modeWrite);
        CArchive archive(&file, CArchive::store);
        facts.Serialize(archive);
        archive.Close();
        file.Close();
    } catch (CException* exception) {
        exception->Delete();
        return 2;
    }
    _exit(0); // the plug-in's threads may still run
}
