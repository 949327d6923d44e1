#include "engine/description/ConstEnvelope.h"

namespace OrvanAV {

template class CConstEnvelope<double>;

static const Persist::Class<CConstEnvelope<double>> enteredConstEnvelope{"class OrvanAV::CConstEnvelope<double>"};

} // namespace OrvanAV
