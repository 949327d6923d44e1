#pragma once

// Inside the layer, with Qt: the menu bar of a top-level window.

class Window;

// Fits the bar to the window's width and answers its height; 0 without one.
int PlaceMenuBar(const Window& window);

// Opens the popup with this underlined letter, or makes the first name of the bar current for 0. False: there is none.
bool OpenMenuByKey(const Window& window, char16_t letter);

void LeaveMenuBar(const Window& window); // the keys go back to who has the focus
