// Writes the texts of all tables as templates for translators: texts FOLDER. See translations/collect.

#include "engine/exporting/ShippedTemplates.h"
#include "platform/base/AllResources.h"
#include "platform/base/Translation.h"

#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>

namespace {

// The translations a table belongs to, by the library it lies in.
std::string FileOf(const void* row) {
    Dl_info info;
    const std::string library = dladdr(row, &info) ? info.dli_fname : "";
    return library.find("OrvanBurnUI") != library.npos                                           ? "OrvanBurnUILoc"
           : library.find("OrvanAV") != library.npos || library.find("OrvanACC") != library.npos ? "OrvanAVLoc"
                                                                                                 : "KestravaLoc";
}

std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (const char letter : text) {
        quoted += letter == '\n'   ? "\\n"
                  : letter == '\t' ? "\\t"
                                   : std::string(letter == '"' || letter == '\\', '\\') + letter;
    }
    return quoted + '"';
}

class Texts {
public:
    void Add(const void* row, const CString& text, const std::string& place) { AddTo(FileOf(row), text, place); }
    void AddTo(const std::string& file, const CString& text, const std::string& place) {
        if (!text.IsEmpty()) {
            m_files[file][text.ToUtf8()].insert(place);
        }
    }
    void Write(const std::filesystem::path& folder) const {
        const std::regex byType(R"(%[-+#0-9.$]*(I64|l)*[a-zA-Z])"), byPlace("%[1-9]"); // not "100%"
        for (const auto& [name, texts] : m_files) {
            std::ofstream file(folder / (name + ".pot"));
            file << "msgid \"\"\nmsgstr \"Content-Type: text/plain; charset=UTF-8\\n\"\n";
            for (const auto& [text, places] : texts) {
                file << '\n';
                for (const std::string& place : places) {
                    file << "#. " << place << '\n';
                }
                file << (std::regex_search(text, byType)    ? "#, c-format\n"
                         : std::regex_search(text, byPlace) ? "#, qt-format\n"
                                                            : "");
                file << "msgid " << Quoted(text) << "\nmsgstr \"\"\n";
            }
        }
    }

private:
    std::map<std::string, std::map<std::string, std::set<std::string>>> m_files{
        {"KestravaLoc", {}}, {"OrvanAVLoc", {}}, {"OrvanBurnUILoc", {}}};
};

std::string InQuotes(const CString& name) {
    return '"' + name.ToUtf8() + '"';
}

void AddNames(const OrvanAV::CMediaTemplateObject& templates, Texts& texts) {
    for (const auto* node = templates.GetChild(); node; node = node->GetRightSibling()) {
        texts.AddTo("OrvanAVLoc", NamePattern(node->GetName()).text, "template for exporting");
        if (node->IsFolder()) { // in templates are their settings
            AddNames(*node, texts);
        }
    }
}

} // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        return 2;
    }
    Texts texts;
    for (const auto* row : Resources::GetAll<Resources::Text>()) {
        texts.Add(row, row->text, "text " + std::to_string(row->id));
    }
    for (const auto* menu : Resources::GetAll<Resources::Menu>()) {
        CString popup;
        for (const Resources::MenuItem& item : menu->items) {
            const CString text = item.text;
            const int tab = text.Find(u'\t'); // what follows is the key
            texts.Add(menu->items.data(), tab < 0 ? text : text.Left(tab), "menu " + InQuotes(popup));
            popup = item.kind == Resources::MenuItem::Popup ? text : popup;
        }
    }
    for (const auto* dialog : Resources::GetAll<Resources::Dialog>()) {
        const std::string place = "dialog " + InQuotes(dialog->caption);
        texts.Add(dialog, dialog->caption, place);
        for (const Resources::DialogControl& control : dialog->controls) {
            texts.Add(dialog, control.text, place);
        }
    }
    for (const char16_t* name : GetEnteredListTexts()) {
        texts.Add(name, name, "name in a list");
    }
    for (const char16_t* type : {u"AVI", u"MPG", u"WAV", u"WMV", u"WMA", u"MOV", u"PNG", u"MP4"}) {
        AddNames(*OrvanAV::CreateShippedTemplates(*OrvanAV::CExportFileTypeInfo::Find(type)), texts);
    }
    texts.Write(arguments[1]);
}
