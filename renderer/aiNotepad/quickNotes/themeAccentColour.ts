/** The company's colour, for the quick-note window, which sends no requests to the server. */
export function themeAccentColour(): string {
  try {
    return getComputedStyle(document.documentElement).getPropertyValue('--theme-color').trim();
  } catch {
    return '';
  }
}
