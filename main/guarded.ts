import { hostLog } from './hostLog';

export function stackOf(error: unknown): string {
  return error instanceof Error ? (error.stack ?? error.message) : String(error);
}

/** Wraps a handler: a failure in it is logged under its tag, and the host keeps running. */
export function guarded<Arguments extends unknown[]>(
  tag: string,
  handler: (...values: Arguments) => void,
): (...values: Arguments) => void {
  return (...values) => {
    try {
      handler(...values);
    } catch (error) {
      hostLog.error(`${tag} : ${stackOf(error)}`);
    }
  };
}
