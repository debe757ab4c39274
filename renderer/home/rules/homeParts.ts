import { type HomePart, initialHomeState } from '../homeSlice';

/** In the order in which they are read. */
export const HOME_PARTS = Object.keys(initialHomeState()).filter((key) => key !== 'account') as HomePart[];

const MAX_AGE_MS = 60_000;
/** Other calendars are slow to answer, and are asked less often. */
const CONNECTED_MAX_AGE_MS = 120_000;

/** How old a part may get while it is shown. */
export const homePartMaxAge = (part: HomePart): number => (part === 'connected' ? CONNECTED_MAX_AGE_MS : MAX_AGE_MS);
