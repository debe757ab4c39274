import { hostLog } from './hostLog';

export function stackOf(error: unknown): string {
  return error instanceof Error ? (error.stack ?? error.message) : String(error);
}

/** Wraps a handler. Its errors are logged with the tag instead of being thrown, so that the host keeps running. */
export function guarded<Arguments extends unknown[]>(
  tag: string,
  handler: (...values: Arguments) => unknown,
): (...values: Arguments) => void {
  const report = (error: unknown) => hostLog.error(`${tag} : ${stackOf(error)}`);
  return (...values) => {
    try {
      const done = handler(...values);
      if (done instanceof Promise) done.catch(report);
    } catch (error) {
      report(error);
    }
  };
}
