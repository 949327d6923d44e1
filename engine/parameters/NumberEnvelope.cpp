#include "engine/parameters/NumberEnvelope.h"

namespace OrvanAV {

template class CNodeEnvelope<double>;
template class CVolumeEnvelope<double>;

namespace {

const Persist::Class<CNodeEnvelope<double>> enteredNumberEnvelope{"class OrvanAV::CNodeEnvelope<double>"};
// Written into hashes only.
const Persist::Name<CVolumeEnvelope<double>> enteredVolume{"class OrvanAV::CVolumeEnvelope<double>"};

} // namespace

} // namespace OrvanAV
