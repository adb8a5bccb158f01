/*
 * Holds balances by currency until they are cleared, and clears all registered caches in one go.
 */
#include "foundation/data_info.h"
#include "foundation/event_bus.h"

namespace foundation {

void DataInfoMgr::ClearData() {
    // The manager holds its caches weakly, so one that has gone is skipped.
    for (const auto& cache : m_Data)
        if (const auto present = cache.lock()) present->ClearData();
}

bool CurrencyDataInfo::TryGetCurrencyData(ECurrencyType type, CurrencyData& data) {
    if (const auto known = m_Data.find(type); known != m_Data.end()) {
        data = known->second;
        return true;
    }
    // The placeholder goes only to the caller. It is not stored, so later calls still return false
    // until a refresh.
    data = {type, 999999999};
    m_IsRequestData = true;
    return false;
}

void CurrencyDataInfo::RefreshCurrencyData(ECurrencyType type, std::int32_t count) {
    m_Data.insert_or_assign(type, CurrencyData{type, count});
    EventUtil::Broadcast(EventUtil::EventType::kCurrencyChange, {std::int32_t(type), count});
}

void CurrencyDataInfo::ClearData() {
    m_Data.clear();
    m_IsRequestData = false;
}

} // namespace foundation
