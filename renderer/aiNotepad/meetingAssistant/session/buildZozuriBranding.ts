import { editions } from '../../../../common/editions';
import { applyBranding, type Branding } from '../../../../common/zozuri/branding';

/** The host's windows bear the tenant's colour and this client's name. */
export function buildZozuriBranding(): Branding {
  const edition = editions.vuzirodez;
  const tenantColour = getComputedStyle(document.documentElement).getPropertyValue('--theme-color').trim();
  const primary = tenantColour || edition?.color;
  return applyBranding({
    ...(edition?.name && { productName: edition.name }),
    ...(primary && { colors: { primary } }),
  });
}
