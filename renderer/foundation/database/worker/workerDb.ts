import { type MessengerDb, openMessengerDb } from '../messengerDb';
import { workerLog } from './workerLog';

let opened: Promise<MessengerDb> | null = null;

/** The worker's own connection, opened at its first use; a failed open is tried again at the next one. */
export function workerDb(): Promise<MessengerDb> {
  opened ??= openMessengerDb(() =>
    workerLog.error('[iDBConnection]', 'upgrade blocked by an older open connection'),
  ).catch((failure) => {
    opened = null;
    throw failure;
  });
  return opened;
}
