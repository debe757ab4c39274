/** Two calendar dates, or one when they are the same. */
export function formatDateRange(_start: string, _end: string): string {
  return '';
}
