#pragma once

// Questions and notices that the user can turn off. An answer that was given "for always" is kept in the settings and
// given again at once, without a window. User-interface thread only.

#include "platform/base/String.h"

#include <map>
#include <vector>

enum PromptNumber : int {
    Prompt_UnlinkSources = 0,   // 0: continue. The argument lists the clips
    Prompt_CantInsertAll = 1,   // the argument lists the clips
    Prompt_ResetPanAndZoom = 2, // 0: continue
    Prompt_IndexMpegs = 3,      // 0: index
    Prompt_OldQuickTime = 4,
    Prompt_FilmLikeClips = 5, // 0: change the film. The argument has both sizes
    Prompt_DeleteTracks = 7,  // 0: delete. The argument lists the tracks
    Prompt_FilmOfPhotos = 8,  // as Prompt_FilmLikeClips
};

class PromptManager {
public:
    static PromptManager& Instance();

    // The index of the button; -1 when there is no such prompt. The argument takes the place of "%s" in the text.
    int ShowPrompt(int number, const CString& argument = {});
    void ResetAnswers(); // all prompts are shown again

private:
    struct Button {
        UINT textId;
        bool remembered; // "Cancel" for always would switch a command off
    };
    struct Prompt {
        CString name; // in the settings
        CString text;
        UINT icon;
        UINT checkBoxId;
        std::vector<Button> buttons;

        bool CanRemember(int answer) const;
    };

    PromptManager();

    std::map<int, Prompt> m_prompts;
};
