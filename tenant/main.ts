import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { livedInCompanies } from './livedIn/livedInCompanies';
import { startTenant, type Tenant } from './startTenant';

const { values: options } = parseArgs({
  options: {
    port: { type: 'string' },
    cache: { type: 'string' },
    quiet: { type: 'boolean' },
    rooms: { type: 'string' },
    people: { type: 'string' },
    notes: { type: 'string' },
    events: { type: 'string' },
  },
});

const cacheFolder = options.cache ?? join(tmpdir(), 'stand-in-tenant');
const portFile = join(cacheFolder, 'port');
/** Whoever tries the client goes by this machine's clock. */
const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
const seed = livedInCompanies({
  rooms: Number(options.rooms ?? 0),
  people: Number(options.people ?? 0),
  notes: options.notes ? Number(options.notes) : undefined,
  events: Number(options.events ?? 0),
}).map((company) => ({ ...company, timeZone }));
const start = (port: number) => startTenant({ port, cacheFolder, seed, lively: !options.quiet });

/** The client's settings outlive a checkout: one that is made anew finds the company at the address they know. */
const USUAL_PORT = 28_443;

/** The same address as last time, so that a client which is signed in stays so. */
async function startWhereItWas(): Promise<Tenant> {
  const lastPort = existsSync(portFile) ? Number(readFileSync(portFile, 'utf8')) : USUAL_PORT;
  const tenant = await start(lastPort).catch(() => start(0));
  writeFileSync(portFile, String(tenant.port));
  return tenant;
}

const tenant = options.port ? await start(Number(options.port)) : await startWhereItWas();

const [account] = tenant.accounts;
console.log(`tenant: ${tenant.address}`);
console.log(`email: ${account?.email}`);
console.log(`password: ${account?.password}`);
console.log(`control-key: ${tenant.controlKey}`);
console.log('The company begins anew at each start: what was written to it before is gone.');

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
