const STORED = 'sideWindows.theme';

/** Stores the tenant's colours for side windows, because they send no requests to the server. */
export function keepThemeForSideWindows(): void {
  try {
    localStorage.setItem(STORED, document.documentElement.style.cssText);
  } catch {
    // Side windows then have the app's own colours.
  }
}

export function applyKeptTheme(): void {
  try {
    document.documentElement.style.cssText = localStorage.getItem(STORED) ?? '';
  } catch {
    // The window then has the app's own colours.
  }
}
