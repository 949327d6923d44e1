// Writes the texts of all tables as templates for translators: texts FOLDER. See translations/collect.

#include "engine/exporting/ShippedTemplates.h"
#include "platform/base/AllResources.h"
#include "platform/base/Translation.h"
#include "platform/windows/DocTemplate.h"
#include "ui/program/Ids.h"

#include <algorithm>
#include <cctype>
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
        if (std::ranges::any_of(text.ToUtf8(), [](unsigned char letter) { return std::isalpha(letter); })) {
            std::set<std::string>& places = m_files[file][text.ToUtf8()];
            if (!place.empty()) {
                places.insert(place);
            }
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

std::vector<CString> Split(const CString& text, char16_t separator) {
    std::vector<CString> parts;
    for (int start = 0, end = 0; end >= 0; start = end + 1) {
        end = text.Find(separator, start);
        parts.push_back(end < 0 ? text.Mid(start) : text.Mid(start, end - start));
    }
    return parts;
}

// What people see of a text: the program itself reads the rest.
std::vector<CString> GetPartsForPeople(const Resources::Text& row) {
    std::vector<CString> parts;
    if (const CString text = row.text; row.id == IDR_MAINFRAME) { // what films are called
        const std::vector<CString> lines = Split(text, u'\n');
        parts = {lines[CDocTemplate::docName], lines[CDocTemplate::filterName], lines[CDocTemplate::regFileTypeName]};
    } else if (text.Right(2) == u"||") { // "Sound (*.wav)|*.wav||"
        const std::vector<CString> pairs = Split(text, u'|');
        for (std::size_t i = 0; i + 1 < pairs.size(); i += 2) {
            parts.push_back(pairs[i]);
        }
    } else {
        return {text};
    }
    for (CString& part : parts) { // the patterns are shown behind them
        part = part.SpanExcluding(u"(").TrimRight();
    }
    return parts;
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
    std::set<UINT> commands;
    for (const auto* menu : Resources::GetAll<Resources::Menu>()) {
        const std::string kind = menu->id == IDR_CONTEXT_MENUS ? "context menu" : "menu";
        std::vector<CString> path; // of popups that lead to the item
        for (const Resources::MenuItem& item : menu->items) {
            path.resize(item.depth);
            const CString text = CString(item.text).SpanExcluding(u"\t"); // what follows is the key
            const bool isRead = path.empty() ? menu->id == IDR_CONTEXT_MENUS : path.front() == u"DEBUG";
            if (!isRead) {
                texts.Add(menu->items.data(), text, path.empty() ? kind : kind + " " + InQuotes(path.back()));
            }
            path.push_back(text);
            commands.insert(item.id);
        }
    }
    for (const auto* row : Resources::GetAll<Resources::Text>()) {
        for (const CString& text : GetPartsForPeople(*row)) {
            const int line = text.Find(u'\n');
            const bool isPrompt = line == 0 || (line > 0 && commands.contains(row->id));
            texts.Add(row, text, isPrompt ? "first line: in the status bar; second line: the tip of a button" : "");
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
