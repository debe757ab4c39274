import { storage } from '../../foundation/session/storage';

/** Another tenant must not show itself in the last one's colours. */
export function clearBrandingOnDomainChange(domain: string): void {
  if (domain !== storage.Get('domain')) storage.Del('brandingData');
}
