/*
 * Times the record channel without any boards: 500 requests of 100 records each go out for one
 * path, and a registered callback counts what arrives. Either the receiver is there before the
 * records are sent, or it registers when they are already waiting and only their delivery to it is
 * timed.
 */
#include "ZELServerProxy/molefootpathrequest.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZELServerProxy/zelserverproxy.h"

#include <benchmark/benchmark.h>

#include <atomic>

static const int recordCount = 50000;
static const int recordsPerRequest = 100;

static void sendRecords()
{
    IRequest::Footpath_s footpath;
    footpath.path = "bb";
    footpath.count = recordsPerRequest;
    footpath.items.resize(recordsPerRequest, {FootpathBoardRecord, 0, FootpathBytes(QByteArray(100, 'x'))});
    for (int i = 0; i < recordCount / recordsPerRequest; ++i)
        MoleFootpathRequest::Send(1, {footpath}, true, 0, 0, 0);
}

// Atomic, so that the callback may count on another thread than the one that compares.
static std::atomic_int received;
static void registerReceiver()
{
    // Set back before registering, as waiting records may be counted from that moment on.
    received = 0;
    ZELServerProxy::RegCmdCB_Footpath(
        [](MessageProcessor::FootpathUnit_s *unit) { received += int(unit->footpath.items.size()); }, "bb");
}

/** Promised: 50000 records in under 0.5 s. */
static void channelToRegisteredReceiver(benchmark::State &state)
{
    ZelLoopback::reset(); // boards of other benchmarks have left their records
    for (auto _ : state) {
        registerReceiver();
        sendRecords();
        ZelLoopback::drain(60000);
        state.PauseTiming();
        if (received != recordCount)
            state.SkipWithError("records are missing");
        ZELServerProxy::UnRegCmdCB_Mole("bb");
        // Without this the next receiver would also get the records of this pass. The late
        // receiver below needs them kept, so there the reset follows the loop.
        ZelLoopback::reset();
        state.ResumeTiming();
    }
}
BENCHMARK(channelToRegisteredReceiver)->Unit(benchmark::kMillisecond)->UseRealTime();

/** Promised: as quick as for a receiver that was there from the start. */
static void channelToLateReceiver(benchmark::State &state)
{
    ZelLoopback::reset();
    sendRecords();
    ZelLoopback::drain(60000);
    for (auto _ : state) {
        registerReceiver();
        ZelLoopback::drain(60000);
        if (received != recordCount)
            state.SkipWithError("records are missing");
        ZELServerProxy::UnRegCmdCB_Mole("bb");
    }
    ZelLoopback::reset();
}
BENCHMARK(channelToLateReceiver)->Unit(benchmark::kMillisecond)->UseRealTime();
