import { APP_VERSION } from '../../../common/appVersion';
import { currentEditionKey, type Edition, editions } from '../../../common/editions';
import { isDesktopBuild } from './buildKind';

export { isDesktopBuild };

export const isLocalhost: boolean = ['localhost', '127.0.0.1'].includes(globalThis.location?.hostname);

/**
 * True when the app shows its own sign-in page. Users of the browser build sign in on their company's site instead,
 * except on localhost.
 */
export const hasOwnSignIn: boolean = isDesktopBuild || isLocalhost;

/** The scheme is read only once, so that all requests of the page use the same one. */
export const urlScheme: 'http' | 'https' = isPlainHttpAllowed() ? 'http' : 'https';

export function isPlainHttpAllowed(): boolean {
  try {
    return localStorage.getItem('isHttp') === 'true';
  } catch {
    return false;
  }
}

export const HELP_SITE: string = import.meta.env.VITE_HELP_SITE || 'https://help.product.example';

const currentEdition = (): Edition | undefined => editions[currentEditionKey];

export const getAppVersion = (): string => APP_VERSION;
export const getEditionKey = (): string => currentEdition()?.key || 'vuzirodez';
export const getAppName = (): string => (isDesktopBuild ? currentEdition()?.name || 'Dadizi Desktop' : 'WebChat');

export function getEditionField<Field extends keyof Edition>(name: Field): Edition[Field] | '' {
  return currentEdition()?.[name] || '';
}

export const getApiKey = (): string => getEditionField('apiKey');

/** Always true, because every server that this version supports has all features. */
export const isFeatureSupported = (_feature: string, _serverVersion: string | null): boolean => true;
export const isConfFeatureSupported = (_configuration: unknown): boolean => true;

/** Returns the host and port of a web address. Other texts are returned unchanged. */
export function urlHostPart(address: string): string {
  return /^https?:\/\/([^/?#]+)/.exec(address ?? '')?.[1] ?? address;
}
