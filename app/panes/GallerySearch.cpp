#include "app/panes/GallerySearch.h"

#include "app/panes/GalleryWnd.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/EditCue.h"
#include "platform/windows/Input.h"
#include "ui/controls/UiHelpers.h"

namespace {

constexpr UINT SearchCue = 41'602;
constexpr Resources::Text Texts[] = {{SearchCue, u"Search"}};
const Resources::Add addTexts(Texts);

} // namespace

bool GallerySearch::Create(CWnd* parent, UINT id) {
    if (!CEdit::Create(WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_BORDER, CRect(), parent, id)) {
        return false;
    }
    SetFont(&OCGuiFont::Instance());
    SetEditCue(*this, LoadResourceString(SearchCue));
    return true;
}

int GallerySearch::GetHeight() {
    return OCGuiFont::Instance().GetFontHeight() + 8;
}

void GallerySearch::ApplyTo(GalleryWnd& gallery) const {
    const CString text = OrvanUiGdi::TreeList::ForSearch(GetWindowText());
    std::vector<CString> words;
    for (int start = 0; start >= 0;) {
        if (const CString word = text.Tokenize(u" ", start); !word.IsEmpty()) {
            words.push_back(word);
        }
    }
    gallery.SetSelection({}); // or Delete would take what cannot be seen
    gallery.GetRootFolder().Filter(words);
    gallery.UpdateLayout();
}

// What is typed is no command, such as the space that plays the film.
bool GallerySearch::TranslateKey(MSG* message, GalleryWnd& gallery) {
    if (message->message != WM_KEYDOWN) {
        return false;
    }
    const auto key = static_cast<UINT>(message->wParam);
    if (key == VK_TAB && GetKeyState(VK_CONTROL) >= 0) { // from one to the other
        if (GetFocus() == this) {
            gallery.SetFocus();
        } else {
            SetFocus();
        }
        return true;
    }
    if (GetFocus() != this) {
        return false;
    }
    if (key == VK_ESCAPE && !GetWindowText().IsEmpty()) {
        SetWindowText({});
        return true;
    }
    if (key == VK_DOWN) {
        gallery.SetFocus();
        return true;
    }
    const bool isEdit = key == 'A' || key == 'C' || key == 'V' || key == 'X' || key == 'Z';
    if (IsKeyDown(VK_CONTROL) ? isEdit : key < VK_F1 && key != VK_ESCAPE && key != VK_TAB) {
        TranslateMessage(message);
        DispatchMessage(message);
        return true;
    }
    return false;
}
