/** Identifies a user of a tenant, so that the app notices when somebody else signs in. */
export function makeLoginHash(domain: string, user: string): string {
  const bytes = new TextEncoder().encode(`${domain}${user}`);
  return btoa(String.fromCharCode(...bytes));
}

export function setLoginHash(hash: string): void {
  localStorage.setItem('loginHash', hash);
}

export const getLoginHash = (): string | null => localStorage.getItem('loginHash');
