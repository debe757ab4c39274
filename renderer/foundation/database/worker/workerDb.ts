/*
 * Passes the `terminated` argument of `reopening` on to `openMessengerDb`, and reports a blocked
 * upgrade.
 */
import { openMessengerDb } from '../messengerDb';
import { reopening } from '../reopening';
import { workerLog } from './workerLog';

export const workerDb = reopening((terminated) =>
  openMessengerDb(() => workerLog.error('[iDBConnection]', 'upgrade blocked by an older open connection'), terminated),
);
