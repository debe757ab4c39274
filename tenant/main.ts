import { randomInt } from 'node:crypto';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { demoCompanies } from './demoData/demoCompanies';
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
const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
const seed = demoCompanies({
  rooms: Number(options.rooms ?? 0),
  people: Number(options.people ?? 0),
  notes: options.notes ? Number(options.notes) : undefined,
  events: Number(options.events ?? 0),
}).map((company) => ({ ...company, timeZone }));
const start = (port: number) => startTenant({ port, cacheFolder, seed, lively: !options.quiet });

/**
 * Returns a port that is probably still free when the mock server restarts, because the system doesn't assign ports in
 * this range to other programs.
 */
const somePort = () => 20_000 + randomInt(10_000);

/** Starts the mock server on its previous port if possible, because signed-in clients still connect to that port. */
async function startWhereItWas(): Promise<Tenant> {
  for (const port of [Number(options.port ?? somePort()), somePort(), somePort()]) {
    const tenant = await start(port).catch(() => null);
    if (tenant) return tenant;
  }
  return start(0);
}

const tenant = await startWhereItWas();

const [account] = tenant.accounts;
console.log(`mock server: ${tenant.address}`);
console.log(`email: ${account?.email}`);
console.log(`password: ${account?.password}`);
console.log(`control-key: ${tenant.controlKey}`);
console.log(`in a browser: sign in at ${tenant.address} and open the chat there`);
console.log(`to sign in with a second step, once the client knows the company: npm start -- '${tenant.signInLink}'`);
console.log('The mock server resets at each start: all earlier changes are gone.');

// Sends the address, the accounts and other details to the program that has started this server, for example `npm
// start`.
const { control, stop, ...details } = tenant;
process.send?.(details);

async function end(): Promise<void> {
  await stop();
  process.exit(0);
}
process.once('SIGTERM', end);
process.once('SIGINT', end);
process.once('disconnect', end);
