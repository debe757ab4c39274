import { primaryHostSwitch } from '../foundation/identity/tenantHosts';
import { log } from '../foundation/log/log';
import type { LoginConfigPayload } from '../server/apiSchemas/signIn';
import { discoveryService } from './discoveryService';

interface Address {
  host: string;
  loginConfig: LoginConfigPayload;
}

/**
 * Returns the company's main address, if the server at that address confirms that it belongs to the same company.
 * Otherwise, returns the given address.
 */
export async function primaryAddress(host: string, loginConfig: LoginConfigPayload): Promise<Address> {
  const primary = primaryHostSwitch(host, loginConfig.business);
  if (!primary) return { host, loginConfig };
  const result = await discoveryService.loginConfig(primary);
  if (result.ok && String(result.data.business?.id) === String(loginConfig.business?.id)) {
    return { host: primary, loginConfig: result.data };
  }
  log.debug('[discovery/primaryAddress]', `stayed on ${host}: ${primary} is not the same company`);
  return { host, loginConfig };
}
