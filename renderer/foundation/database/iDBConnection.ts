import { log } from '../log/log';
import { openMessengerDb } from './messengerDb';
import { reopening } from './reopening';

/**
 * The page's connection to the database. Callers must catch errors and continue, because the page works without its
 * cache.
 */
export const iDBConnection = reopening((terminated) =>
  openMessengerDb(() => log.error('[iDBConnection]', 'upgrade blocked by an older open connection'), terminated),
);
