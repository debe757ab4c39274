import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { startTenant, type Tenant, type TenantOptions } from '../startTenant';
import { trustTenantCertificate } from './trustTenantCertificate';

/**
 * Starts a mock server for the tests of one file. The returned object is empty until the tests run, so use it only
 * inside tests.
 */
export function tenantForTests(options: Omit<TenantOptions, 'cacheFolder'> = {}): Tenant {
  const tenant = {} as Tenant;
  const cacheFolder = mkdtempSync(join(tmpdir(), 'tenant-'));
  let letGo = () => {};
  beforeAll(async () => {
    Object.assign(tenant, await startTenant({ cacheFolder, ...options }));
    letGo = trustTenantCertificate(tenant);
  });
  afterAll(async () => {
    letGo();
    await tenant.stop();
  });
  return tenant;
}
