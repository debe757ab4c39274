import { formatMinutes } from '../../../common/formatElapsed';

/** Minutes and seconds; an hour is sixty minutes. */
export const durationLabel = (milliseconds: number): string => formatMinutes(milliseconds / 1000);
