import { formatMinutes } from '../../common/formatElapsed';

/** Minutes and seconds. */
export const formatPlaybackTime: (seconds: number) => string = formatMinutes;
