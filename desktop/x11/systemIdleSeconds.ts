/** Seconds since the person last touched keyboard or mouse; 0 where the X server doesn't tell. */
export function systemIdleSeconds(): number {
  return 0;
}
