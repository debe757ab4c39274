/*
 * Starts a Chromium on a temporary profile, cuts its pipes and at once starts a second one on the
 * same profile. The first exit is awaited only after the second start, so `start` itself must cope
 * with a profile that is still in use.
 */
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ChromiumProcess } from './ChromiumProcess';

it('after the host has ended, Chromium ends too, and its profile can be used again', async () => {
  const profileFolder = mkdtempSync(join(tmpdir(), 'profile-'));
  const options = { profileFolder, dumpFolder: profileFolder, isHeadless: true, windowClass: 'test', switches: [] };
  const first = await ChromiumProcess.start(options);
  await first.openPage();
  const ended = once(first, 'exit');
  // Closes the pipes, as the system does when the host's process ends.
  first.hangUp();
  const second = await ChromiumProcess.start(options);
  await ended;
  await expect(second.openPage()).resolves.toMatchObject({ targetId: expect.any(String) });
  await second.stop();
});
