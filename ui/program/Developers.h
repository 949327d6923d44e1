#pragma once

// The setting "Debug Menu", of the user or for everybody: those who develop the program get a menu "DEBUG", and may
// change what is fixed for others.
bool IsForDevelopers();
