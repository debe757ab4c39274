import { messageOf } from '../../../common/messageOf';
/** The library's log. A host passes its own, and the console is the default. */
export type LibraryLog = Pick<Console, 'info' | 'warn' | 'error'>;

/** Wraps a callback of the host. Its errors are logged, and the library continues. */
export function guardedCallback<Values extends unknown[]>(
  callback: ((...values: Values) => void) | undefined,
  name: string,
  log: LibraryLog,
): (...values: Values) => void {
  return (...values) => {
    try {
      callback?.(...values);
    } catch (error) {
      log.error(`${name} threw: ${messageOf(error)}`);
    }
  };
}
