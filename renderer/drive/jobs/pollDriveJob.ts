import { atSessionEnd } from '../../foundation/session/sessionLife';
import { sleep } from '../../foundation/utils/timing';
import { DriveApiError, toDriveApiError } from '../service/driveRequest';
import { driveBackoffMs, driveJobWorkingStatus } from './receiptRules';

/** Work that takes the server a while, such as moving many files. The page polls its status. */
interface DriveJob<Result extends { status: string }, Working> {
  /** Identifies the job. Two polls with the same key never run at the same time. */
  key: string;
  /** The polling ends when this function returns a falsy value, for example because the user has closed the tool. */
  working: () => Working | null | undefined | false;
  read: () => Promise<Result>;
  /** True when a job with this status is still running. Default: `driveJobWorkingStatus`. */
  isWorking?: (status: string) => unknown;
  onProgress: (response: Result) => void;
  /**
   * Called when the job has ended. The second argument is the value that `working` returned before the last request.
   */
  onEnd: (response: Result, working: Working) => Promise<void> | void;
  /** Called when a request for the job's status has failed. The polling continues. */
  onRetry: (error: DriveApiError) => void;
  /** Called when the job no longer exists or the user has no access to it. */
  onLost: (error: DriveApiError) => void;
}

/** The running polls, keyed by job. Cleared at sign-out, so that the next session can poll the same job. */
const running = new Map<string, symbol>();
atSessionEnd(() => running.clear());

export async function pollDriveJob<Result extends { status: string }, Working>(
  job: DriveJob<Result, Working>,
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
      const response = await job.read().catch(toDriveApiError);
      if (!working()) return;
      if (response instanceof DriveApiError) {
        if (response.isGone) return job.onLost(response);
        job.onRetry(response);
      } else if (isWorking(response.status)) {
        job.onProgress(response);
      } else {
        // `onEnd` can start to poll the same job again, but only after this poll has released the job's key.
        release();
        return await job.onEnd(response, wanted);
      }
    }
  } finally {
    release();
  }
}
