/** Minutes and seconds; an hour is sixty minutes. */
export function durationLabel(milliseconds: number): string {
  const seconds = Math.max(Math.floor(milliseconds / 1000), 0) || 0;
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
