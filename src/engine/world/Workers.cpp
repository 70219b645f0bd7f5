#include "engine/world/Workers.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/base/Post.h"
#include "engine/storage/Files.h"
#include "engine/world/App.h"
#include "engine/world/Frame.h"
#include "engine/world/Random.h"
#include "engine/world/WorldSettings.h"

namespace engine {

struct WorkerJob {
  std::function<void(const std::stop_token&)> work;  // ends on its own thread
  std::function<void()> answer;                      // ends on the main thread
  std::optional<Ref<Tracked>> owner;
  bool isBlocking = false;
  bool isDone = false;
  bool isFinished = false;  // the work; guarded by the pool
  std::stop_source stop;
  // What it posts stays in order with its answer, and with that of other jobs.
  std::shared_ptr<Mailbox> mailbox = std::make_shared<Mailbox>();
  std::shared_ptr<Files::Root> files = Files::CurrentRoot();
  uint64_t seed = Random::Stream().Next();

  bool IsWanted() const { return !owner || *owner; }
};

namespace {

using JobPointer = std::shared_ptr<WorkerJob>;

// The threads of all worlds.
class Pool {
 public:
  void Add(const JobPointer& job) {
    if (job->isBlocking) {
      std::thread([this, job] { Run(*job); }).detach();
      return;
    }
    std::lock_guard lock(m_Mutex);
    for (; m_Threads < kThreads; ++m_Threads) std::thread([this] { RunWaiting(); }).detach();
    m_Waiting.push_back(job);
    m_Changed.notify_all();
  }
  bool IsFinished(const WorkerJob& job) {
    std::lock_guard lock(m_Mutex);
    return job.isFinished;
  }
  void WaitFor(const WorkerJob& job) {
    std::unique_lock lock(m_Mutex);
    m_Changed.wait(lock, [&] { return job.isFinished; });
  }

 private:
  static constexpr int kThreads = 4;

  void RunWaiting() {
    for (;;) {
      std::unique_lock lock(m_Mutex);
      m_Changed.wait(lock, [&] { return !m_Waiting.empty(); });
      JobPointer job = std::move(m_Waiting.front());
      m_Waiting.pop_front();
      lock.unlock();
      Run(*job);
    }
  }
  void Run(WorkerJob& job) {
    Mailbox::Serve serve(job.mailbox);
    Files::UseRoot(std::move(job.files));
    Random::Restart(job.seed);
    Guard("a worker job", [&] { job.work(job.stop.get_token()); });
    job.work = nullptr;
    Files::UseRoot(nullptr);
    std::lock_guard lock(m_Mutex);
    job.isFinished = true;
    m_Changed.notify_all();
  }

  std::mutex m_Mutex;
  std::condition_variable m_Changed;
  std::deque<JobPointer> m_Waiting;
  int m_Threads = 0;
};

Pool& ThePool() {
  static Pool* pool = new Pool;  // its threads run until the program is gone
  return *pool;
}

void GiveAnswers();

// The current world's jobs without answer, in order of start.
struct WorldJobs {
  WorldJobs() {
    Frame::OnBegin->Add(&GiveAnswers);
    App::OnClosed->Add(&Workers::Finish);
  }
  std::vector<JobPointer> jobs;
};
PerWorld<WorldJobs> s_World;

void GiveAnswers() {
  std::vector<JobPointer>& jobs = s_World->jobs;
  for (const JobPointer& job : jobs)
    if (!job->IsWanted()) job->stop.request_stop();
  if (WorldSettings::Current->driven) Workers::WaitForShortJobs();
  for (const JobPointer& job : std::vector(jobs)) {  // an answer may start new ones
    bool isFinished = ThePool().IsFinished(*job);
    job->mailbox->RunAll();
    if (!isFinished) continue;
    std::erase(jobs, job);
    job->isDone = true;
    if (job->IsWanted()) Guard("a worker job's answer", job->answer);
    job->answer = nullptr;
  }
}

}  // namespace

bool Workers::Job::IsDone() const { return !m_Job || m_Job->isDone; }

void Workers::WaitForShortJobs() {
  for (const JobPointer& job : s_World->jobs)
    if (!job->isBlocking) ThePool().WaitFor(*job);
}

void Workers::Finish() {
  for (const JobPointer& job : s_World->jobs) job->stop.request_stop();
  WaitForShortJobs();
  for (const JobPointer& job : std::exchange(s_World->jobs, {})) {
    job->mailbox->RunAll();  // a last fault reaches the log's listeners
    job->answer = nullptr;
  }
}

Workers::Job Workers::StartJob(bool blocking, Tracked* owner, std::function<void(const std::stop_token&)> work,
                               std::function<void()> answer) {
  Job job;
  job.m_Job = std::make_shared<WorkerJob>();
  job.m_Job->work = std::move(work);
  job.m_Job->answer = std::move(answer);
  if (owner) job.m_Job->owner = owner;
  job.m_Job->isBlocking = blocking;
  ThePool().Add(job.m_Job);
  s_World->jobs.push_back(job.m_Job);
  return job;
}

}  // namespace engine
