import { formatMinutes } from '../../../common/formatElapsed';

/** For example 75:04, because hours are shown as minutes. */
export const durationLabel = (milliseconds: number): string => formatMinutes(milliseconds / 1000);
