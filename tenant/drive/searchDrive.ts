/*
 * Finds the drive items that match every word of a query, by name or by content, and returns those
 * the user has access to, sorted by name.
 */
import { setImmediate as giveWay } from 'node:timers/promises';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';
import { isTrashed, roleOn } from './driveAccess';
import { textOf } from './driveBytes';
import { byName } from './driveItems';
import { driveOf } from './driveOf';
import type { DriveItem } from './driveRecords';

const AT_ONCE = 400;

export async function searchDrive(
  company: Company,
  me: Person,
  query: string,
  mode: 'names' | 'contents',
): Promise<DriveItem[]> {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  // Without this, a blank query would match everything, because `every` is true for an empty list.
  if (!words.length) return [];
  const has = (text: string) => words.every((word) => text.includes(word));
  const found: DriveItem[] = [];
  let read = 0;
  for (const item of driveOf(company).items.values()) {
    const [version] = item.versions;
    let fits = mode === 'names' && has(item.name.toLowerCase());
    // Access is checked before the text is read, so no time is spent on files that can't be in the
    // result.
    if (mode === 'contents' && version && roleOn(item, me)) {
      fits = has((await textOf(version, item.name)).toLowerCase());
      read += 1;
      if (read % AT_ONCE === 0) await giveWay();
    }
    if (fits && roleOn(item, me) && !isTrashed(item)) found.push(item);
  }
  return found.sort(byName);
}
