import { atSessionEnd } from '../foundation/session/sessionLife';

/** Runs one load of a key at a time. */
export function sharedLoads<Result>() {
  const running = new Map<string, Promise<Result>>();
  // Nobody joins a load of an ended session.
  atSessionEnd(() => running.clear());

  /** Who asks while a load runs gets its answer. */
  function join(key: string, load: () => Promise<Result>): Promise<Result> {
    const joined = running.get(key);
    if (joined) return joined;
    const run = load().finally(() => {
      if (running.get(key) === run) running.delete(key);
    });
    running.set(key, run);
    return run;
  }

  /** For who must see what has just changed at the server: a load that runs may have missed it. */
  async function anew(key: string, load: () => Promise<Result>): Promise<Result> {
    await running.get(key)?.catch(() => {});
    return join(key, load);
  }

  return { join, anew };
}
