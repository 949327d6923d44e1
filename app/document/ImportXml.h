#pragma once

// Projects of the first version were XML. Null when the file is none of them, or damaged.

#include "app/document/Film.h"

std::unique_ptr<Film> ImportXmlFilm(const CString& path);
