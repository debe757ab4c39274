import { messageOf } from '../../../common/messageOf';
/** The log of the meeting assistant. The host can pass its own. Otherwise, the console is used. */
export type LibraryLog = Pick<Console, 'info' | 'warn' | 'error'>;

/** Wraps a callback of the host. If the callback throws an error, the error is logged and the caller continues. */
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
