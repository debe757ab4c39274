import { log } from '../log/log';
import { openMessengerDb } from './messengerDb';
import { reopening } from './reopening';

/** The page's own connection. Each user handles its own failure; without one the page only lacks its cache. */
export const iDBConnection = reopening((terminated) =>
  openMessengerDb(() => log.error('[iDBConnection]', 'upgrade blocked by an older open connection'), terminated),
);
