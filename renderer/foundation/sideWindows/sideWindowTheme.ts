const STORED = 'sideWindows.theme';

/** Stores the tenant's colours for side windows, because they send no requests to the server. */
export function saveSideWindowTheme(): void {
  try {
    localStorage.setItem(STORED, document.documentElement.style.cssText);
  } catch {
    // If the colours can't be stored, side windows have the app's own colours.
  }
}

export function applySavedTheme(): void {
  try {
    document.documentElement.style.cssText = localStorage.getItem(STORED) ?? '';
  } catch {
    // If the stored colours can't be read, the side window has the app's own colours.
  }
}
