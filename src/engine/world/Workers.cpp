/*
 * Runs work on threads that all worlds share and hands the answers back on the main thread. A job
 * goes to the pool and into its world's list; a thread runs it and marks it finished, and the
 * world's next frame begins by running its posts and then its answer. The pool's mutex guards the
 * queues and the flags that both sides read, while the list, isDone and the owner belong to the
 * main thread. Closing the world stops its jobs and drops their answers.
 */
#include "engine/world/Workers.h"

#include <sys/resource.h>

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
  // Empty means that no owner was given; a Ref that has lost its object means that nobody wants
  // the answer.
  std::optional<Ref<Tracked>> owner;
  std::optional<Workers::Ahead> ahead;  // until somebody waits for it; guarded by the pool
  bool isBlocking = false;
  bool isDone = false;
  bool isFinished = false;  // the work; guarded by the pool
  std::stop_source stop;
  // What it posts stays in order with its answer, and with that of other jobs.
  std::shared_ptr<Mailbox> mailbox = std::make_shared<Mailbox>();
  std::shared_ptr<Files::Root> files = Files::CurrentRoot();
  // Drawn where the job is started, so its random numbers don't depend on which thread takes it or
  // when.
  uint64_t seed = Random::Stream().Next();

  bool IsWanted() const { return !owner || *owner; }
};

namespace {

using JobPointer = std::shared_ptr<WorkerJob>;

void SetName(const char* name) { pthread_setname_np(pthread_self(), name); }  // for debuggers; 15 letters at most

// The threads of all worlds.
class Pool {
 public:
  void Add(const JobPointer& job) {
    if (job->isBlocking) {
      std::thread([this, job] {
        SetName("blocking job");
        Run(*job);
      }).detach();
      return;
    }
    std::lock_guard lock(m_Mutex);
    Enter(job);
  }
  // Only a job that still waits changes queues; one that has begun isn't entered twice. Clearing
  // `ahead` matters for that one too: from now on WaitForShortJobs waits for it.
  void Hurry(const JobPointer& job) {
    std::lock_guard lock(m_Mutex);
    if (std::exchange(job->ahead, {}) && std::erase(m_Later.waiting, job)) Enter(job);
  }
  bool IsForLater(const WorkerJob& job) {
    std::lock_guard lock(m_Mutex);
    return job.ahead.has_value();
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
  struct Crew {
    int most;
    int niceness;
    int threads = 0;
    std::deque<JobPointer> waiting;
  };

  // Call it with m_Mutex held. The crew's threads are all started with its first job.
  void Enter(const JobPointer& job) {
    Crew& crew = job->ahead ? m_Later : m_Now;
    for (; crew.threads < crew.most; ++crew.threads) std::thread([this, &crew] { Serve(crew); }).detach();
    // Keeps the queue sorted by kind and, within a kind, by arrival: a picture that joins
    // [picture, sound] lands between them. Jobs without `ahead` are equal, so they simply line up.
    auto place = std::ranges::upper_bound(crew.waiting, job->ahead, {}, &WorkerJob::ahead);
    crew.waiting.insert(place, job);
    // Both crews and those who wait for a job share this condition, so waking a single thread
    // could wake the wrong one.
    m_Changed.notify_all();
  }
  void Serve(Crew& crew) {
    SetName(&crew == &m_Now ? "worker" : "later worker");
    if (crew.niceness) setpriority(PRIO_PROCESS, 0, crew.niceness);  // of this thread
    for (;;) {
      std::unique_lock lock(m_Mutex);
      m_Changed.wait(lock, [&] { return !crew.waiting.empty(); });
      JobPointer job = std::move(crew.waiting.front());
      crew.waiting.pop_front();
      lock.unlock();
      Run(*job);
    }
  }
  void Run(WorkerJob& job) {
    Mailbox::Serve serve(job.mailbox);
    Files::UseRoot(std::move(job.files));
    Random::Restart(job.seed);
    Guard("a worker job", [&] { job.work(job.stop.get_token()); });
    // Frees what the work has captured here, before the main thread may see the job as finished.
    job.work = nullptr;
    Files::UseRoot(nullptr);
    std::lock_guard lock(m_Mutex);
    // Comes last and under the lock: whoever reads it as true also sees the result that the work
    // has stored.
    job.isFinished = true;
    m_Changed.notify_all();
  }

  std::mutex m_Mutex;
  std::condition_variable m_Changed;
  Crew m_Now{4, 0}, m_Later{3, 5};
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
    // Asked before the mailbox is emptied. If the job finished only in between, its last posts
    // might miss this round and yet be followed by the answer.
    bool isFinished = ThePool().IsFinished(*job);
    job->mailbox->RunAll();
    if (!isFinished) continue;
    std::erase(jobs, job);
    // Set before the answer runs, so the answer already finds its job done.
    job->isDone = true;
    // Asked again, because a post or an earlier answer may have destroyed the owner.
    if (job->IsWanted()) Guard("a worker job's answer", job->answer);
    job->answer = nullptr;
  }
}

}  // namespace

bool Workers::Job::IsDone() const { return !m_Job || m_Job->isDone; }

void Workers::WaitForShortJobs() {
  for (const JobPointer& job : s_World->jobs)
    if (!job->isBlocking && !ThePool().IsForLater(*job)) ThePool().WaitFor(*job);
}

void Workers::Finish() {
  // All are told to stop before the first wait, so they wind down side by side.
  for (const JobPointer& job : s_World->jobs) job->stop.request_stop();
  for (const JobPointer& job : s_World->jobs)
    if (!job->isBlocking) ThePool().WaitFor(*job);
  for (const JobPointer& job : std::exchange(s_World->jobs, {})) {
    job->mailbox->RunAll();  // a last fault reaches the log's listeners
    job->answer = nullptr;
  }
}

Workers::Job Workers::StartJob(bool blocking, Tracked* owner, std::function<void(const std::stop_token&)> work,
                               std::function<void()> answer) {
  auto job = std::make_shared<WorkerJob>();
  job->work = std::move(work);
  job->answer = std::move(answer);
  if (owner) job->owner = owner;
  job->isBlocking = blocking;
  return Add(std::move(job));
}

Workers::Job Workers::StartAhead(Ahead kind, std::function<void(const std::stop_token&)> work) {
  auto job = std::make_shared<WorkerJob>();
  job->work = [work = std::move(work)](const std::stop_token& stop) {
    if (!stop.stop_requested()) work(stop);
  };
  // Does nothing but must be there: GiveAnswers calls it, and an empty function would throw.
  job->answer = [] {};
  // In a driven world it is an ordinary job, which each frame waits for.
  if (!WorldSettings::Current->driven) job->ahead = kind;
  return Add(std::move(job));
}

Workers::Job Workers::Add(std::shared_ptr<WorkerJob> job) {
  ThePool().Add(job);
  s_World->jobs.push_back(job);
  Job handle;
  handle.m_Job = std::move(job);
  return handle;
}

void Workers::Hurry(const Job& job) {
  if (job.m_Job) ThePool().Hurry(job.m_Job);
}

}  // namespace engine
