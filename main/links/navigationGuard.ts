import type { WebContents } from 'electron';

export function installNavigationGuard(
  _page: WebContents,
  _places: { appRoot: string; devOrigins: string[] },
  _opener?: (address: string) => Promise<unknown>,
): void {}
/** Pages whose navigation their own feature controls. */
export function exemptFromNavigationGuard(_page: WebContents): void {}
export function tenantOrigin(): string | null {
  return null;
}
export function setTenantOrigin(_origin: string | null): void {}
