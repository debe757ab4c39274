import { DateTime } from '../../foundation/dates/DateTime';
import { getUserTimeZone, isSameTimeZone, resolveTimeZone } from '../../foundation/dates/timeZones';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import type { OnShiftPerson } from '../../server/chatAdapters/records';

/** Returns the hours in the shift's time zone. The zone is named if it differs from the user's. */
function hoursOf({ role, shiftStartsAt, shiftEndsAt, shiftTimeZone }: OnShiftPerson): string | null {
  if (shiftStartsAt === null) return null;
  const zone = resolveTimeZone(shiftTimeZone) ?? getUserTimeZone();
  const from = new DateTime(shiftStartsAt, zone);
  const zoneLabel = isSameTimeZone(zone, getUserTimeZone()) ? '' : ` ${from.getZonedDate().offsetName('short') ?? ''}`;
  const start = from.showTime();
  if (shiftEndsAt !== null) {
    const end = new DateTime(shiftEndsAt, zone).showTime();
    return fillTemplate('chat_on_shift_hours', { start, end: end + zoneLabel });
  }
  return fillTemplate(role ? 'chat_on_shift_since_after_role' : 'chat_on_shift_since', { start: start + zoneLabel });
}

/** Returns the line below a person's name, for example "Nurse · 8:00 AM – 4:00 PM · Ward 3". */
export function onShiftHoursLabel(person: OnShiftPerson): string {
  const location = person.location?.name.trim();
  const hours = hoursOf(person);
  if (!person.role && !hours) return location ? fillTemplate('chat_on_shift_at', { location }) : '';
  return [person.role, hours, location].filter(Boolean).join(' · ');
}
