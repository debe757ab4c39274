import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { startTenant } from './startTenant';

const { values: options } = parseArgs({ options: { port: { type: 'string' }, cache: { type: 'string' } } });

const tenant = await startTenant({
  port: Number(options.port ?? 0),
  cacheFolder: options.cache ?? join(tmpdir(), 'stand-in-tenant'),
});

const [account] = tenant.accounts;
console.log(`tenant: ${tenant.address}`);
console.log(`email: ${account?.email}`);
console.log(`password: ${account?.password}`);
console.log(`control-key: ${tenant.controlKey}`);

// A program that started this one with a message channel gets the same, and the certificate, as a record.
const { control, stop, ...details } = tenant;
process.send?.(details);

async function end(): Promise<void> {
  await stop();
  process.exit(0);
}
process.once('SIGTERM', end);
process.once('SIGINT', end);
process.once('disconnect', end);
