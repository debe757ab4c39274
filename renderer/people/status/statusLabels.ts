import { formatUntilTime, MUTE_FOREVER_THRESHOLD_MS } from '../../foundation/dates/whenLabels';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

export function mutedLabel(end: number | string | null | undefined, now = Date.now()): string {
  const time = typeof end === 'string' ? Date.parse(end) : end;
  const hasEnd = Boolean(time) && (time as number) - now <= MUTE_FOREVER_THRESHOLD_MS;
  return hasEnd
    ? fillTemplate('chat_muted_until', { time: formatUntilTime(time as number, now) })
    : translator.__('chat_muted');
}
