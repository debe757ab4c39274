import { formatMinutes } from '../../../common/formatElapsed';

/** Returns minutes and seconds, never hours: an hour and a quarter is 75:00. */
export const durationLabel = (milliseconds: number): string => formatMinutes(milliseconds / 1000);
