#pragma once

// For those who develop menus that move: plays one in the preview, until the film is changed.
void PlayMenuAnimation();
