import { currentEditionKey } from '../../common/editions';
import { getAppVersion, getEditionField, isDesktopBuild } from '../foundation/identity/appIdentity';

/** What the application calls itself: a company's own name for it wins in the usual edition. */
export function preferenceTitle(brandingNetworkName?: string | null): string {
  const isUsualEdition = !isDesktopBuild || getEditionField('key') === currentEditionKey;
  const name = (isUsualEdition && brandingNetworkName) || getEditionField('onlyName');
  return `${name} ${isDesktopBuild ? 'Desktop' : 'WebChat'} v${getAppVersion()}`;
}
