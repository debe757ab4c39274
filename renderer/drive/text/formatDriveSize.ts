import { translator } from '../../foundation/text/translator';

const UNITS = ['B', 'KB', 'MB', 'GB'];

/**
 * Number formats, keyed by language and number of decimals. They are cached, because creating one is slow and a long
 * list shows thousands of sizes.
 */
const formats = new Map<string, Intl.NumberFormat>();

function formatOf(maximumFractionDigits: number): Intl.NumberFormat {
  const key = `${translator.language} ${maximumFractionDigits}`;
  const format = formats.get(key) ?? new Intl.NumberFormat(translator.language, { maximumFractionDigits });
  formats.set(key, format);
  return format;
}

export function formatDriveSize(bytes: number | null | undefined): string {
  if (bytes === null || bytes === undefined) return '—';
  let amount = bytes;
  let unit = 0;
  while (amount >= 1024 && unit < UNITS.length - 1) {
    amount /= 1024;
    unit += 1;
  }
  return `${formatOf(unit === 0 ? 0 : 1).format(amount)} ${UNITS[unit]}`;
}
