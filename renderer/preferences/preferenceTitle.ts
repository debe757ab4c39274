import { currentEditionKey } from '../../common/editions';
import { getAppVersion, getEditionField, isDesktopBuild } from '../foundation/identity/appIdentity';

/**
 * Returns the app's name and version. A company can choose another name, except in builds that have their own brand.
 */
export function preferenceTitle(brandingNetworkName?: string | null): string {
  const isUsualEdition = !isDesktopBuild || getEditionField('key') === currentEditionKey;
  const name = (isUsualEdition && brandingNetworkName) || getEditionField('onlyName');
  return `${name} ${isDesktopBuild ? 'Desktop' : 'WebChat'} v${getAppVersion()}`;
}
