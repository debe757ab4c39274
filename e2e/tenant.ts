/*
 * Gives a test its own mock server with a new cache folder, and stops it when the test ends. It
 * must be called from a running test, because the cleanup is registered there.
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { CompanySeed } from '../tenant/CompanySeed';
import { startTenant, type Tenant } from '../tenant/startTenant';

/** Starts a mock server for one test. */
export async function newTenant(seed?: CompanySeed[]): Promise<Tenant> {
  const tenant = await startTenant({ cacheFolder: mkdtempSync(join(tmpdir(), 'tenant-')), seed });
  onTestFinished(() => tenant.stop());
  return tenant;
}
