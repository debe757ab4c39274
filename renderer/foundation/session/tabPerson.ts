const STORED = 'tabPerson';

let person: string | null = null;

/**
 * For whom the company's site has opened this browser tab; null on the desktop. A browser's tabs share the local storage, and
 * so do people who use that browser one after the other: what lies there may be somebody else's by now.
 */
export const tabPerson = (): string | null => person;

export function claimTab(userId: string): void {
  person = userId;
  sessionStorage.setItem(STORED, userId);
}

/** So that no reload and no step back goes on in it. What this page still writes is its person's to the end. */
export function releaseTab(): void {
  sessionStorage.setItem(STORED, '');
}

/** Whose tab it was before it was loaded anew; empty for nobody's, null for a new one. */
export const lastTabPerson = (): string | null => sessionStorage.getItem(STORED);

let renewsOwn: string | null = null;

/** The server has given this tab's person a new session for it. */
export function claimRefreshToken(token: string): void {
  renewsOwn = token;
}

/** In a browser tab it is the site's, which may have laid somebody else's there since, unless the tab has got it itself. */
export const isOwnRefreshToken = (token: string | null): boolean => person === null || token === renewsOwn;

/** Somebody else, or nobody, uses the browser by now. */
export const isTabOutdated = (): boolean => person !== null && localStorage.getItem('UserID') !== person;
