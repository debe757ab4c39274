const STORED = 'sideWindows.theme';

/** Side windows ask no server: they take the tenant's colours as the main page has written them. */
export function keepThemeForSideWindows(): void {
  try {
    localStorage.setItem(STORED, document.documentElement.style.cssText);
  } catch {
    // Side windows then have the client's own colours.
  }
}

export function applyKeptTheme(): void {
  try {
    document.documentElement.style.cssText = localStorage.getItem(STORED) ?? '';
  } catch {
    // The window then has the client's own colours.
  }
}
