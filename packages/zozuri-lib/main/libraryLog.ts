import { messageOf } from '../../../common/messageOf';
/** Where the library writes what it does. The host gives its own log; the console serves where none is given. */
export type LibraryLog = Pick<Console, 'info' | 'warn' | 'error'>;

/** A callback of the library's user: what it throws is logged, and the work goes on. */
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
