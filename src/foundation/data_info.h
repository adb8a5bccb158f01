// What the app keeps of the player's data: caches that are filled as answers of the backend arrive, and cleared
// together.
#pragma once
#include "foundation/singleton.h"
#include <map>

namespace foundation {

class iDataInfoInterface : public std::enable_shared_from_this<iDataInfoInterface> {
public:
    virtual ~iDataInfoInterface() = default;
    virtual void ClearData() = 0;
};

class DataInfoMgr : public Singleton<DataInfoMgr> {
public:
    void Register(const std::shared_ptr<iDataInfoInterface>& cache) { m_Data.push_back(cache); }
    // In the order of registration. An error ends the round.
    void ClearData();

protected:
    void OnFinalize() override { ClearData(); }

private:
    std::vector<std::weak_ptr<iDataInfoInterface>> m_Data;
};

enum class ECurrencyType { None, Glod };

class CurrencyDataInfo : public Singleton<CurrencyDataInfo>, public iDataInfoInterface {
public:
    struct CurrencyData {
        ECurrencyType Type;
        std::int32_t Count;
    };

    // False, with a count of 999999999 to show meanwhile, as long as the balance has not arrived.
    bool TryGetCurrencyData(ECurrencyType type, CurrencyData& data);
    // Tells the listeners of `kCurrencyChange`, also when the count is the same.
    void RefreshCurrencyData(ECurrencyType type, std::int32_t count);
    void ClearData() override;

    // Whether somebody asked for a balance that had not arrived.
    bool IsRequestData() const { return m_IsRequestData; }

protected:
    void OnInitialize() override { DataInfoMgr::Instance().Register(shared_from_this()); }

private:
    std::map<ECurrencyType, CurrencyData> m_Data;
    bool m_IsRequestData = false;
};

} // namespace foundation
