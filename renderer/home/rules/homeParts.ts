import { type HomePart, initialHomeState } from '../homeSlice';

/** In the order in which they are loaded. */
export const HOME_PARTS = Object.keys(initialHomeState()).filter((key) => key !== 'account') as HomePart[];

const MAX_AGE_MS = 60_000;
/** Longer than for other parts, because connected calendars respond slowly. */
const CONNECTED_MAX_AGE_MS = 120_000;

/** Milliseconds after which a visible part is loaded again. */
export const homePartMaxAge = (part: HomePart): number => (part === 'connected' ? CONNECTED_MAX_AGE_MS : MAX_AGE_MS);
