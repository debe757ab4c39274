import { type HomePart, initialHomeState } from '../homeSlice';

/** The parts of the Today panel, in the order in which they are loaded. */
export const HOME_PARTS = Object.keys(initialHomeState()).filter((key) => key !== 'account') as HomePart[];

const MAX_AGE_MS = 60_000;
/** Milliseconds after which connected calendars, which respond slowly, are loaded again. */
const CONNECTED_MAX_AGE_MS = 120_000;

/** Milliseconds after which a visible part of the Today panel is loaded again. */
export const homePartMaxAge = (part: HomePart): number => (part === 'connected' ? CONNECTED_MAX_AGE_MS : MAX_AGE_MS);
