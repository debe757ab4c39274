import type { PlaceholderValues } from '../../../common/fillPlaceholders';
import type { WeekLine } from '../homeSchemas';

/** As people say it: "A, B and C". */
export const formatNameList = (_names: readonly string[]): string => '';

/** The text for one, or the text for any other number. */
export const pluralKey = (_key: string, _count: number, _values: PlaceholderValues = {}): string => '';

/** The sentence of a line; null when it has nothing to say. */
export function weekLineText(_line: WeekLine): string | null {
  return null;
}
