#pragma once

// The places of property dialogs. Each kind of dialog has its own.
enum PropertyPage : int {
    Page_None = -1,

    // The tabs of the selection
    Page_Format,
    Page_Properties,
    Page_Animation,
    Page_Effects,

    Page_Key, // below them: of the selected key or node

    // In the frame that floats beside the pane
    Page_PlugIn,
    Page_Crop,

    PageCount
};
