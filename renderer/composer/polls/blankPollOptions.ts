import { POLL_MIN_OPTIONS } from '../composerSlice';

/** Returns the empty options of a new poll. */
export const blankPollOptions = (): string[] => Array.from({ length: POLL_MIN_OPTIONS }, () => '');
