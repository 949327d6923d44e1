#pragma once

// Inside the layer, with Qt: the numbers of keys.

class QKeyEvent;

int KeyNumber(const QKeyEvent& event); // VK_, 0 for keys without one
int QtKeyOf(int key);                  // the other way, for menus and tests
