// The engine's traffic: how fast it is, and what it is made of.
#pragma once
#include "engine_api/records/profiling.h"
#include "stage/core/describe.h"
#include "stage/scene/script.h"
#include "stage/ui/image.h"
#include "stage/ui/text.h"
#include "stage/ui/toggle.h"
#include <span>

namespace diagnostics {

using NetworkStatCounter = kestrevan::sandbox::binding::NetworkStatCounter;

class NetworkView : public stage::Script {
public:
    stage::Ref<stage::Text> UploadSpeed, DownloadSpeed, HttpuploadSpeed, HttpdownloadSpeed;
    stage::Ref<stage::Toggle> ToggleNetworkDetail;
    stage::Ref<stage::SceneObject> DetailPanel;

    void onWake() override;
    void onUpdate() override;

private:
    DESCRIBE(NetworkView, UploadSpeed, DownloadSpeed, HttpuploadSpeed, HttpdownloadSpeed, ToggleNetworkDetail,
             DetailPanel)
};

// Messages by type, and remote calls below theirs: all so far, and those of the last ten seconds. Below this object lie
// the sections "totalSend", "totalRev", "tenSecSend" and "tenSecRev", one under the other.
class NetworkDetailView : public stage::Script {
public:
    static constexpr float ITEM_HEIGHT = 65;

    stage::Ref<stage::SceneObject> PoolRoot;    // holds spare rows, hidden
    stage::Ref<stage::SceneObject> NetworkItem; // the rows are copies of it
    stage::Ref<stage::Image> Bg;                // as high as all of it

    void onUpdate() override;
    void updateDetailNetworkStat();

    static std::string getMessageName(int type);
    static std::string formatNetworkSize(int size); // "1M440K864"

private:
    using Object = stage::Ref<stage::SceneObject>;
    enum class PerSecond { hidden, shown };

    Object RentFromPool();
    void BackToPool(const Object& row);
    void resetDetailContent(const Object& parent);
    static void fillNetworkStat(const NetworkStatCounter& record, const Object& row, PerSecond perSecond);
    // Answers where the next section begins, counted from this one.
    float updateOneDetailNetworkStat(std::span<const NetworkStatCounter> records, const Object& section,
                                     PerSecond perSecond);

    double m_lastTime = 0;

    DESCRIBE(NetworkDetailView, PoolRoot, NetworkItem, Bg)
};

} // namespace diagnostics
