/** The company's colour, for a page that asks no server. */
export function themeAccentColour(): string {
  try {
    return getComputedStyle(document.documentElement).getPropertyValue('--theme-color').trim();
  } catch {
    return '';
  }
}
