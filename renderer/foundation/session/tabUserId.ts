const STORED = 'tabPerson';

let person: string | null = null;

/**
 * The user for whom the company's website has opened this browser tab. Null on the desktop. Don't use the user ID in
 * localStorage instead: all tabs share it, and another user may have signed in since.
 */
export const tabUserId = (): string | null => person;

export function claimTab(userId: string): void {
  person = userId;
  sessionStorage.setItem(STORED, userId);
}

/**
 * Called before this tab leaves the app for the company's website. After that, only the website can start a session in
 * this tab, not a reload or the back button.
 */
export function releaseTab(): void {
  sessionStorage.setItem(STORED, '');
}

/** Returns the tab's user from before a reload. Empty after `releaseTab`, null for a new tab. */
export const lastTabUserId = (): string | null => sessionStorage.getItem(STORED);

let renewsOwn: string | null = null;

/** Call this with the new token when this tab has renewed its user's session. `isOwnRefreshToken` then accepts it. */
export function claimRefreshToken(token: string): void {
  renewsOwn = token;
}

/**
 * Always true on the desktop. In a browser tab, true only for a token that this tab has received itself, because a
 * stored token may belong to another user.
 */
export const isOwnRefreshToken = (token: string | null): boolean => person === null || token === renewsOwn;

/** True when the tab's user is no longer signed in to this browser: somebody else is, or nobody. */
export const isTabOutdated = (): boolean => person !== null && localStorage.getItem('UserID') !== person;
