import { DateTime } from './DateTime';

export interface WhenDescription {
  kind: 'same' | 'today' | 'yesterday' | 'day';
  time: string;
  /** The name of the day, for the kind "day". */
  day: string;
}

/** Shows time or date and time as yet, without words such as "tomorrow". */
export const formatUntilTime = (instant: number, _now = Date.now()): string =>
  new DateTime(instant).showTimeOrBothBasedOnToday();

export const describeWhen = (instant: number, _reference = Date.now(), _now = Date.now()): WhenDescription => ({
  kind: 'same',
  time: new DateTime(instant).showTimeOrBothBasedOnToday(),
  day: '',
});

export const whenText = ({ time }: WhenDescription): string => time;
