import { log } from '../log/log';
import { type MessengerDb, openMessengerDb } from './messengerDb';

function connect(): Promise<MessengerDb> {
  const opening = openMessengerDb(
    () => log.error('[iDBConnection]', 'upgrade blocked by an older open connection'),
    () => {
      iDBConnection = connect();
    },
  );
  // Each user handles its own failure; without one the page only lacks its cache.
  opening.catch((error) => log.error('[iDBConnection]', (error as Error)?.message));
  return opening;
}

/** The page's own connection. A sign-out takes the database away: a new one then stands here. */
export let iDBConnection = connect();
