/*
 * Turns a resolved time and its message into a proposed calendar event. The detected text serves
 * as the title when the message yields no first line.
 */
import { cutText } from '../../../../common/cutText';
import { HOUR_MS } from '../../../../common/durations';
import type { ProposedEvent } from '../../../calendar/event/eventDraft';
import { zonedClock } from '../../../foundation/dates/zonedClock';
import type { ResolvedTime } from './detectedTimeFor';
import { firstLineSummary } from './firstLineSummary';

const MOST_CHARS = 2000;

export function eventOfTime(time: ResolvedTime, detectedText: string, messageText: string): ProposedEvent {
  const { start, end, allDay, zone, date } = time;
  // Local time in `zone` without an offset, for example 2026-12-25T15:00, so it is correct only
  // together with `timeZone`.
  const localTime = (instant: number) => new Date(zonedClock(instant, zone)).toISOString().slice(0, 16);
  // A whole day has the same date as start and end. A time without an end gets one hour.
  return {
    title: firstLineSummary(messageText) || detectedText,
    description: cutText(messageText.trim(), MOST_CHARS),
    start: date ?? localTime(start),
    end: date ?? localTime(end ?? start + HOUR_MS),
    allDay,
    timeZone: zone,
  };
}
