import { editions } from '../../../../common/editions';
import { applyBranding, type Branding } from '../../../../common/zozuri/branding';

/** Returns the company's colour and the name of this app for the host's windows. */
export function buildZozuriBranding(): Branding {
  const edition = editions.vuzirodez;
  const tenantColour = getComputedStyle(document.documentElement).getPropertyValue('--theme-color').trim();
  const primary = tenantColour || edition?.color;
  return applyBranding({
    ...(edition?.name && { productName: edition.name }),
    ...(primary && { colors: { primary } }),
  });
}
