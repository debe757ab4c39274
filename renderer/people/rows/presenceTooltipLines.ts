/*
 * Turns a person's presence data into the short texts of a tooltip. The custom status, its expiry
 * and the last activity are prepared first, and a table keyed by presence label then picks which
 * of them become lines. A label without an entry in the table gives an empty list, and empty texts
 * are dropped at the end.
 */
import { DateTime } from '../../foundation/dates/DateTime';
import { presenceLabel } from '../../foundation/presence';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Person } from '../../server/chatAdapters/records';
import { millisOrNull } from '../../server/chatAdapters/valueRules';

function momentOf(stamp: string | number | null | undefined): DateTime | null {
  const time = millisOrNull(stamp);
  // A time of 0 counts as missing, just like null.
  return time ? new DateTime(time) : null;
}

/** Returns the lines of the tooltip with details about a person's presence, for example when they were last active. */
export function presenceTooltipLines({
  onlineState,
  customStatusData,
  lastActiveAt,
}: Pick<Person, 'onlineState' | 'customStatusData' | 'lastActiveAt'>): string[] {
  const { emoji, statusMessage, statusExpireTime, statusSetTime } = customStatusData ?? {};
  const end = momentOf(statusExpireTime)?.showTime();
  const setOn = [translator.__('status_set_on'), momentOf(statusSetTime)?.showDateAndTime() ?? ''];
  const until = end ? [fillTemplate('presence_until', { time: end })] : setOn;
  // Times alone produce nothing here, an emoji or a message is needed. With an expiry the result
  // is one line, otherwise a label followed by the date it was set.
  const status = emoji || statusMessage ? until : [];
  const active = momentOf(lastActiveAt);

  const lines: Record<string, () => string[]> = {
    'Do Not Disturb': () =>
      end ? [fillTemplate('presence_dnd_until', { time: end })] : [translator.__('do_not_disturb'), ...setOn],
    Idle: () => [...status, fillTemplate('presence_active_ago', { when: active?.getAgo() ?? '' })],
    Online: () => status,
    Offline: () =>
      status.length > 0 || active
        ? [...status, fillTemplate('presence_offline_for', { duration: active?.getAgo(true) ?? '' })]
        : [],
  };
  lines['Online on Mobile'] = lines.Idle as () => string[];
  return (lines[presenceLabel(onlineState)]?.() ?? []).filter(Boolean);
}
