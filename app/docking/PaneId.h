#pragma once

// The numbers of the panes: stored with their arrangement, and the control ids of their windows.
enum PaneId : int {
    Pane_View = -1, // the frame around the timeline
    Pane_Preview = 2,
    Pane_Properties = 5,
    Pane_Media = 10,
    Pane_Galleries = 13,
    Pane_HowTo = 18,

    // Inside Pane_Galleries
    Pane_Transitions = 3,
    Pane_Effects = 4,
    Pane_Envelopes = 9,
    Pane_AudioEffects = 16,
    Pane_Animations = 17,
};
