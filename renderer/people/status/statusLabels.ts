/*
 * Turns status, pause and mute data into display text. Where there is an end time, it is formatted
 * relative to `now` and put into a template; without one, the wording has no time. An end that has
 * already passed is still shown, so callers have to drop ended entries first.
 */
import { formatUntilTime, MUTE_FOREVER_THRESHOLD_MS } from '../../foundation/dates/whenLabels';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { PersonStatus } from '../../server/chatAdapters/records';
import type { ClearAfter } from './statusChoices';

type Status = Partial<Pick<PersonStatus, 'emoji' | 'text' | 'expiresAt'>> | null | undefined;

export function statusLineText(status: Status, now = Date.now()): string {
  // Drops a missing part before joining, so an emoji without text leaves no stray space.
  const shown = [status?.emoji, status?.text].filter(Boolean).join(' ');
  if (!shown || !status?.expiresAt) return shown;
  return `${shown} · ${fillTemplate('chat_status_until', { time: formatUntilTime(status.expiresAt, now) })}`;
}

export const pausedLabel = (end: number | null | undefined, now = Date.now()): string =>
  end
    ? fillTemplate('chat_notifications_paused_until', { time: formatUntilTime(end, now) })
    : translator.__('chat_notifications_paused');

export function statusAriaLabel(status: Status): string {
  // The text wins, and the emoji only stands in when there is no text.
  const words = status?.text || status?.emoji;
  return words ? fillTemplate('chat_status_aria', { status: words }) : '';
}

export function mutedLabel(end: number | string | null | undefined, now = Date.now()): string {
  // A date string that can't be parsed becomes NaN, which is falsy, so the label has no time. The
  // same happens if the end is further away than the threshold.
  const time = typeof end === 'string' ? Date.parse(end) : end;
  const hasEnd = Boolean(time) && (time as number) - now <= MUTE_FOREVER_THRESHOLD_MS;
  return hasEnd
    ? fillTemplate('chat_muted_until', { time: formatUntilTime(time as number, now) })
    : translator.__('chat_muted');
}

/**
 * Returns the end time that the status dialog preselects: "never" if the current status has no end, otherwise "today".
 */
export const defaultClearAfter = (own: Status): ClearAfter =>
  (own?.emoji || own?.text) && !own.expiresAt ? 'never' : 'today';
