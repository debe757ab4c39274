/*
 * Says until when a mute lasts. An end that is missing, past or beyond the threshold gives the
 * text without a time, as does an unreadable date, since comparisons with NaN are false.
 */
import { formatUntilTime, MUTE_FOREVER_THRESHOLD_MS } from '../../foundation/dates/whenLabels';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

export function mutedUntilLabel(end: number | string | null | undefined, now = Date.now()): string {
  const time = typeof end === 'string' ? Date.parse(end) : Number(end);
  const hasEnd = time > now && time - now <= MUTE_FOREVER_THRESHOLD_MS;
  return hasEnd
    ? fillTemplate('chat_muted_until_click_to_unmute', { when: formatUntilTime(time, now) })
    : translator.__('chat_muted_until_unmuted_click_to_unmute');
}
