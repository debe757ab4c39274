import { APP_VERSION } from '../../../common/appVersion';
import { currentEditionKey, type Edition, editions } from '../../../common/editions';
import { isDesktopBuild } from './buildKind';

export { isDesktopBuild };

export const isLocalhost: boolean = ['localhost', '127.0.0.1'].includes(globalThis.location?.hostname);

/** People sign in to a browser tab on their company's site, which opens it. */
export const hasOwnSignIn: boolean = isDesktopBuild || isLocalhost;

/** Fixed for the life of the page, so that half of its requests never go another way than the rest. */
export const urlScheme: 'http' | 'https' = isPlainHttpAllowed() ? 'http' : 'https';

export function isPlainHttpAllowed(): boolean {
  try {
    return localStorage.getItem('isHttp') === 'true';
  } catch {
    return false;
  }
}

/** The product's guide for its users. */
export const HELP_SITE: string = import.meta.env.VITE_HELP_SITE || 'https://help.product.example';

const currentEdition = (): Edition | undefined => editions[currentEditionKey];

export const getAppVersion = (): string => APP_VERSION;
export const getEditionKey = (): string => currentEdition()?.key || 'vuzirodez';
export const getAppName = (): string => (isDesktopBuild ? currentEdition()?.name || 'Dadizi Desktop' : 'WebChat');

export function getEditionField<Field extends keyof Edition>(name: Field): Edition[Field] | '' {
  return currentEdition()?.[name] || '';
}

export const getApiKey = (): string => getEditionField('apiKey');

/** Every server that this version is for has all that it asks for. */
export const isFeatureSupported = (_feature: string, _serverVersion: string | null): boolean => true;
export const isConfFeatureSupported = (_configuration: unknown): boolean => true;

/** The host, with its port, of a web address; any other text as it is. */
export function urlHostPart(address: string): string {
  return /^https?:\/\/([^/?#]+)/.exec(address ?? '')?.[1] ?? address;
}
