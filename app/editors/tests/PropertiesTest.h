#pragma once

// The running program, used through its Properties pane and its choosers.

#include "app/editors/PropertiesPane.h"
#include "app/editors/tests/DialogUser.h"
#include "app/panes/Chooser.h"
#include "app/panes/PresetCells.h"
#include "app/program/MainWindow.h"
#include "app/shell/tests/OpenFilm.h"
#include "ui/controls/RulerUnit.h"
#include "ui/program/Ids.h"

class PropertiesTest : public OpenFilm {
protected:
    static OrvanAV::CTPos At(double seconds) { return OrvanAV::CTPos(OrvanAV::Seconds(seconds)); }
    static std::string Time(double seconds) { return FormatTime(At(seconds)).ToUtf8(); }
    static int UndoSteps() { return Document().GetCmdStack().UndoSize(); }

    static PropDlg* FindPage(PropertyPage page) {
        PropertiesPane& pane = *GetPropertiesPane();
        return (page == Page_Key ? pane.GetSubTabs() : pane.GetMainTabs()).GetPage(page);
    }
    static DialogUser Page(PropertyPage page) {
        if (!FindPage(page)) {
            throw std::runtime_error("there is no such page");
        }
        return DialogUser(*FindPage(page));
    }

    // The clip that a command of the Insert menu makes at this time.
    static Timeline::CSource& Insert(UINT command, double seconds) {
        Select<TrackSelection>(dynamic_cast<Timeline::CTrack&>(VideoTrack()));
        Document().Seek(At(seconds));
        Press(command);
        return dynamic_cast<Timeline::CSource&>(*VideoTrack().GetChild());
    }

    static GalleryWnd& GetGallery(CDialog& chooser) {
        return dynamic_cast<GalleryWnd&>(*chooser.GetDlgItem(100)->GetDlgItem(100));
    }
    // Runs the action, which opens a chooser, and takes the preset of this name from its first gallery.
    static void Choose(const std::string& preset, const std::function<void()>& action) {
        InDialog(action, [&](CDialog& dialog) {
            GalleryWnd& gallery = GetGallery(dialog);
            for (OrvanUiGdi::TreeList::Cell* cell : gallery.GetRootFolder().GetAllCells()) {
                if (cell->GetText(0).ToUtf8() == preset) {
                    gallery.SetSelection({cell});
                    return dialog.OnOK();
                }
            }
            ADD_FAILURE() << "the chooser has no " << preset;
            dialog.OnCancel();
        });
    }
};
