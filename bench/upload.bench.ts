/*
 * Measures how long the client takes to send a large file to the drive, against curl sending the
 * same bytes to the same mock server. The test signs in, opens the drive, and takes the server's
 * origin, the drive id and the authorization from a request that the client makes there. The
 * client's upload runs through the page's bridge and is followed in the drive snapshots. The curl
 * upload opens a session of its own and deletes it afterwards.
 */
import { execFile } from 'node:child_process';
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Page } from 'playwright-core';
import { it, onTestFinished } from 'vitest';
import type { DriveSnapshot } from '../common/driveHostRecords';
import { type Client, startClient } from '../e2e/client';
import { signIn } from '../e2e/signIn';
import { newTenant } from '../e2e/tenant';
import { companies } from '../tenant/seed';
import { compare } from './compare';

const MEGABYTES = 1024;
/** Runs a program without blocking this process, which also runs the mock server. */
const run = promisify(execFile);

/** Selects the file in a file input, because the host only uploads files that the user has chosen. */
async function chooseFile({ page }: Client, path: string): Promise<void> {
  await page.evaluate(() => {
    const input = Object.assign(document.createElement('input'), { type: 'file', id: 'chosen' });
    document.body.append(input);
  });
  const devTools = await page.context().newCDPSession(page);
  // An element with an id is also a global variable of the page, so the expression `chosen` yields
  // the input. Its `objectId` tells the next command which element gets the file, without a file
  // dialog.
  const { result } = await devTools.send('Runtime.evaluate', { expression: 'chosen' });
  await devTools.send('DOM.setFileInputFiles', { files: [path], objectId: result.objectId });
}

/**
 * Uploads the chosen file. Returns the milliseconds until its last part was sent, without the time that the server then
 * needs.
 */
const upload = (page: Page, driveId: string): Promise<number> =>
  page.evaluate(async (target) => {
    // This function runs in the page and can't see the test's variables, so the drive id comes in
    // as `target`.
    const { ipc, webUtils } = window.KV_API as NonNullable<typeof window.KV_API>;
    const [file] = (document.querySelector('#chosen') as HTMLInputElement).files ?? [];
    const path = webUtils.getPathForFile(file as File);
    const start = performance.now();
    let sent = 0;
    // Listens before the upload is requested, so that no early snapshot is missed.
    const arrived = new Promise<void>((resolve, reject) => {
      const stop = ipc.on('drive:snapshot', (snapshot) => {
        // Looks at the last transfer in the list. If the list is empty, `status` is undefined and
        // the snapshot has no effect.
        const { status, error } = (snapshot as DriveSnapshot).transfers.at(-1) ?? {};
        // `||=` keeps the first time: with `finishing` after 9000 ms and `complete` after 9400 ms,
        // the result is 9000. If no `finishing` was seen, `complete` sets it.
        if (status === 'finishing' || status === 'complete') sent ||= performance.now() - start;
        if (status === 'failed') reject(new Error(error ?? status));
        if (status !== 'complete') return;
        stop();
        resolve();
      });
    });
    await ipc.invoke('drive:drop', { driveId: target, parentId: null, paths: [path] });
    await arrived;
    return sent;
  }, driveId);

it('measures how fast files are uploaded to the drive', { timeout: 300_000 }, async () => {
  const drives = () => [{ name: 'Robin Hale', owner: 'robin', entries: [{ name: 'Plan.txt', text: 'Norway' }] }];
  const tenant = await newTenant(
    companies.map((company) => ({ ...company, apps: { ...company.apps, drive: true }, drives })),
  );
  const client = await startClient(tenant);
  await signIn(client.page, tenant);
  // Starts waiting before the click, because the request could otherwise be over before anyone
  // looks for it.
  const listing = client.page.waitForRequest(/\/drives\/\d+\/items/);
  await client.page.getByTestId('nav-drive').click();
  const request = await listing;
  // The first group takes scheme, host and port, the second the digits after `/drives/`. A path
  // that ends in `/drives/12/items` gives the id "12".
  const [, origin = '', driveId = ''] = /^(https?:\/\/[^/]+).*\/drives\/(\d+)/.exec(request.url()) ?? [];
  const authorization = `Authorization: ${await request.headerValue('authorization')}`;

  const path = join(client.folder, 'film.mov');
  let parts: string[] = [];
  // Reads `parts` only when the test ends, so it also removes files that were split later. `force`
  // ignores those that don't exist.
  onTestFinished(() => {
    for (const name of ['film.mov', ...parts]) rmSync(join(client.folder, name), { force: true });
  });
  // The size, 1024 * 2 ** 20 = 1,073,741,824 bytes, and the path are passed as arguments. The
  // shell therefore doesn't interpret special characters in the path.
  await run('sh', ['-c', 'head -c "$1" /dev/urandom > "$2"', 'sh', String(MEGABYTES * 2 ** 20), path]);
  await chooseFile(client, path);

  const curl = async (...args: string[]) => {
    // `-f` makes curl treat an HTTP error status as a failure, and the certificate file lets it
    // accept the mock server.
    const known = ['-sSf', '--cacert', join(client.folder, 'tenant.pem'), '-H', authorization];
    return (await run('curl', [...known, ...args], { maxBuffer: 2 ** 24 })).stdout;
  };
  const sessions = `${origin}/api/v1/uploads/sessions`;
  const openSession = async () => {
    const context = { drive_id: driveId, via: 'desktop' };
    const file = { filename: 'film.mov', byte_size: MEGABYTES * 2 ** 20, content_type: 'application/octet-stream' };
    const body = { purpose: 'drive', ...file, context };
    const response = await curl('-H', 'Content-Type: application/json', '-d', JSON.stringify(body), sessions);
    return JSON.parse(response).upload_session as { token: string; part_size: number };
  };

  const comparison = {
    name: 'upload of 1 GB, until the last part is sent',
    unit: 'ms',
    floorName: 'curl sending the same parts',
    measure: () => upload(client.page, driveId),
    measureFloor: async () => {
      const { token, part_size } = await openSession();
      // The file is split in the first round only. Later rounds reuse the parts, which relies on
      // the sessions having the same part size.
      if (parts.length === 0) {
        // Four-letter suffixes such as `aaaa` and `aaab` make the order of the names the order of
        // the bytes.
        await run('split', ['-a', '4', '-b', String(part_size), path, join(client.folder, 'part-')]);
        parts = readdirSync(client.folder)
          .filter((name) => name.startsWith('part-'))
          .sort();
      }
      const start = performance.now();
      // One curl process sends all parts. Their numbers start at 1, so `part-aaaa` goes to
      // `parts/1`.
      await curl(
        ...parts.flatMap((name, at) => ['-T', join(client.folder, name), `${sessions}/${token}/parts/${at + 1}`]),
      );
      const taken = performance.now() - start;
      // Removes the unfinished session after the clock has stopped, so that it isn't counted.
      await curl('-X', 'DELETE', `${sessions}/${token}`);
      return taken;
    },
  };
  for (const line of await compare([comparison], 3)) console.log(line);
});
