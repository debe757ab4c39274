import { formatMinutes } from '../../common/formatElapsed';

/** For example 2:05. */
export const formatPlaybackTime: (seconds: number) => string = formatMinutes;
