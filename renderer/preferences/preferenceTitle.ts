import { currentEditionKey } from '../../common/editions';
import { getAppVersion, getEditionField, isDesktopBuild } from '../foundation/identity/appIdentity';

/** Returns the app's name and version. In the default edition, a company can use its own name. */
export function preferenceTitle(brandingNetworkName?: string | null): string {
  const isUsualEdition = !isDesktopBuild || getEditionField('key') === currentEditionKey;
  const name = (isUsualEdition && brandingNetworkName) || getEditionField('onlyName');
  return `${name} ${isDesktopBuild ? 'Desktop' : 'WebChat'} v${getAppVersion()}`;
}
