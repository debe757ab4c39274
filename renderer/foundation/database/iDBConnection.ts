import { log } from '../log/log';
import { openMessengerDb } from './messengerDb';

/** The page's own connection, opened once and never closed. */
export const iDBConnection = openMessengerDb(() =>
  log.error('[iDBConnection]', 'upgrade blocked by an older open connection'),
);

// Each user handles its own failure; without one the page only lacks its cache.
iDBConnection.catch((error) => log.error('[iDBConnection]', (error as Error)?.message));
