import { formatMinutes } from '../../../common/formatElapsed';

/** Hours are shown as minutes: an hour and a quarter is 75:00. */
export const durationLabel = (milliseconds: number): string => formatMinutes(milliseconds / 1000);
