#include "online/ping/PingBase.h"

#include "engine/base/Json.h"
#include "engine/world/Random.h"
#include "foundation/time/Time.h"
#include "online/ping/PingMethods.h"
#include "online/ping/PingRegionManager.h"

namespace game {
namespace {

Shared<PingBase> MakeFor(PingMethod method) {
  if (method == PingMethod::KADRA) return Shared<PingKadra>::Make();
  if (method == PingMethod::HTTP) return Shared<PingHTTP>::Make();
  return Shared<PingUDP>::Make();
}

}  // namespace

Shared<PingBase> PingBase::For(PingRegionManager* manager, const Shared<PingSetting>& setting) {
  Shared<PingBase> ping = MakeFor(setting->method);
  if (setting->endpoints.IsEmpty()) {
    Log::Error("No Endpoints are defined");
    return nullptr;
  }
  if (setting->method != ping->Method()) {
    Log::Error("Ping Method is not equal to " + EnumText(ping->Method()));
    return nullptr;
  }
  ping->Result = Shared<PingResult>::Make(PingResult{.Region = setting->region});
  ping->Settings = setting;
  ping->SetUp(manager);
  return ping;
}

void PingBase::Start() {
  Result->Reset();
  endpointIndex = Random::Int(0, Settings->endpoints.Count());
  attemptsLeft = std::max(Settings->retries, 0) + int64_t(1);
}

void PingBase::OnPingSucsess(int milliseconds) {
  if (skipSamples > 0)
    --skipSamples;
  else
    Result->Times.Add(milliseconds);
}

void PingBase::OnPingTimeOut() {
  if (Method() != PingMethod::UDP) Log::Error("Ping time out " + Endpoint());
  if (++endpointIndex < Settings->endpoints.Count()) return;
  endpointIndex = 0;
  --attemptsLeft;
}

void PingBase::OnPingCompleted() {
  if (Result->Times.IsEmpty()) {
    Log::Error("Ping sequence failed " + ToJson(*Settings));
    Result->Times.Add(PingResult::kUnreachable);
  }
  Result->Timestamp = Time::UtcNow();
  OnCompleted.RaiseGuarded(Shared(Result));
}

void CoroutinePingBase::Start() {
  PingBase::Start();
  Stop();
  current = m_Manager->Start(Loop());
}

void CoroutinePingBase::Stop() { m_Manager->Stop(current); }

Routine CoroutinePingBase::Loop() {
  while (InLoop() && m_Manager->MayProbe()) co_await Ping();
  OnPingCompleted();
}

}  // namespace game
