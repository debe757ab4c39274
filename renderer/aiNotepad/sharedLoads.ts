import { atSessionEnd } from '../foundation/session/sessionLife';

/** Shares requests, so that the same data isn't loaded twice at the same time. */
export function sharedLoads<Result>() {
  const running = new Map<string, Promise<Result>>();
  // After a sign-out, the next user must not get the response to a request of the earlier user.
  atSessionEnd(() => running.clear());

  /** Returns the running request with this key, or starts one. */
  function join(key: string, load: () => Promise<Result>): Promise<Result> {
    const joined = running.get(key);
    if (joined) return joined;
    const run = load().finally(() => {
      if (running.get(key) === run) running.delete(key);
    });
    running.set(key, run);
    return run;
  }

  /**
   * Starts a new request once the running one has finished, because the response to the running one may not contain the
   * latest change.
   */
  async function anew(key: string, load: () => Promise<Result>): Promise<Result> {
    await running.get(key)?.catch(() => {});
    return join(key, load);
  }

  return { join, anew };
}
