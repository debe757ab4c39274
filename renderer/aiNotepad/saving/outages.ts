import { isWithin } from '../../../common/isWithin';

/**
 * Text from an outage that was shorter than this is merged into the note, as if there had been no outage. Otherwise, a
 * gap of a second could tear a sentence apart: its beginning would become a separate note.
 */
const SHORT_OUTAGE_MS = 15_000;

/** The time at which the device went offline. Null while it is online. */
let offlineSince: number | null = null;
/** When each short outage began. Contains only outages since the start of the app. */
const shortOutages = new Set<number>();

export const currentOutage = (): number | null => offlineSince;

export function followOutages(isOnline: boolean): void {
  if (!isOnline) offlineSince ??= Date.now();
  else if (offlineSince !== null) {
    if (isWithin(SHORT_OUTAGE_MS, offlineSince)) shortOutages.add(offlineSince);
    offlineSince = null;
  }
}

export const isShortOutage = (began: number): boolean => shortOutages.has(began) || isWithin(SHORT_OUTAGE_MS, began);
