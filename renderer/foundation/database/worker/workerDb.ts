import { type MessengerDb, openMessengerDb } from '../messengerDb';
import { workerLog } from './workerLog';

let opened: Promise<MessengerDb> | null = null;

/** The worker's own connection, opened at its first use; one that failed or was taken away is opened again at the next. */
export function workerDb(): Promise<MessengerDb> {
  const openAnew = () => {
    opened = null;
  };
  opened ??= openMessengerDb(
    () => workerLog.error('[iDBConnection]', 'upgrade blocked by an older open connection'),
    openAnew,
  ).catch((failure) => {
    openAnew();
    throw failure;
  });
  return opened;
}
