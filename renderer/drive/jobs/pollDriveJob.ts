import { atSessionEnd } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { driveBackoffMs, driveJobWorkingStatus } from './receiptRules';

/** Work that the server does for a while, and that the page follows. */
interface DriveJob<Answer extends { status: string }, Working> {
  /** At most one loop runs for a key. */
  key: string;
  /** Something true while the job is still wanted, and runs as far as the page knows. */
  working: () => Working | null | undefined | false;
  read: () => Promise<Answer>;
  /** Whether it goes on with that status; as a receipt says it, unless told otherwise. */
  isWorking?: (status: string) => unknown;
  onProgress: (answer: Answer) => void;
  /** Is given what `working` last told. */
  onEnd: (answer: Answer, working: Working) => Promise<void> | void;
  /** A reading failed; the loop goes on. */
  onRetry: (error: DriveApiError) => void;
  /** The server has the job no more. */
  onLost: (error: DriveApiError) => void;
}

/** The loop that runs for each key. A session's end ends all loops: the next may follow the same job anew. */
const running = new Map<string, symbol>();
atSessionEnd(() => running.clear());

/** Asks for a job's state until it has ended. */
export async function pollDriveJob<Answer extends { status: string }, Working>(
  job: DriveJob<Answer, Working>,
): Promise<void> {
  const { key, isWorking = driveJobWorkingStatus } = job;
  if (running.has(key)) return;
  const loop = Symbol(key);
  running.set(key, loop);
  const working = () => (running.get(key) === loop ? job.working() : null);
  const release = () => {
    if (running.get(key) === loop) running.delete(key);
  };
  try {
    for (let attempt = 0; working(); attempt += 1) {
      await sleep(driveBackoffMs(attempt));
      const wanted = working();
      if (!wanted) return;
      const answer = await job.read().catch(toDriveApiError);
      if (!working()) return;
      if (answer instanceof DriveApiError) {
        if (answer.isGone) return job.onLost(answer);
        job.onRetry(answer);
      } else if (isWorking(answer.status)) {
        job.onProgress(answer);
      } else {
        // `onEnd` may begin another loop for the same key.
        release();
        return await job.onEnd(answer, wanted);
      }
    }
  } finally {
    release();
  }
}
