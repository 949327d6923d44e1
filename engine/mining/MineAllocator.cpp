#include "engine/mining/MineAllocator.h"

#include "engine/foundation/MemBlock.h"
#include "platform/kernel/RefCount.h"

namespace OrvanAV {

static std::shared_ptr<std::byte> Allocate(std::size_t bytes, bool zero) {
    const Kernel::CPtr<CMemBlock> block = GetMemAllocator()->Allocate(bytes, zero);
    if (!block) {
        return nullptr;
    }
    return {block->GetData(), [block](std::byte*) {}}; // holding the block is all there is to do
}

std::shared_ptr<std::byte> CMineAllocator::GetBuffer(std::size_t bytes) {
    return Allocate(bytes, false);
}
std::shared_ptr<std::byte> CMineAllocator::GetClearBuffer(std::size_t bytes) {
    return Allocate(bytes, true);
}

} // namespace OrvanAV
