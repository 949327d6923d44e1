#include "engine/parameters/ParamsEnvelope.h"

namespace OrvanAV {

template class CParamsEnvelope<CParams, CParamsTarget>;

namespace {

const Persist::Class<CParamsEnvelope<CParams, CParamsTarget>> enteredParamsEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CParams,class OrvanAV::CParamsTarget>"};

} // namespace

} // namespace OrvanAV
