#pragma once

#include <initializer_list>

class CArchive;

// How everything here is stored, without a version: films and the hashes of rendered pictures keep these bytes.
void SerializeDoubles(CArchive& archive, std::initializer_list<double*> values);
