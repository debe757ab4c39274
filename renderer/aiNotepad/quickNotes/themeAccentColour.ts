/** Returns the company's accent colour for the quick-note window, which can't load it from the server. */
export function themeAccentColour(): string {
  try {
    return getComputedStyle(document.documentElement).getPropertyValue('--theme-color').trim();
  } catch {
    return '';
  }
}
