/*
 * Tests uploads to the drive end to end, by comparing what the tenant has stored with hashes of
 * the local bytes. The first test interrupts the upload of a folder twice, once by killing the
 * client and once by cutting the connection, and drops the same folder again in between. The
 * second test edits a file through a local working copy while a colleague changes it too, and then
 * resolves the conflict. User actions go through the page, while `tenant.control` holds answers,
 * cuts the connection and reports the stored files.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newInstallation, sidePageOf, startClient } from './client';
import { homePageOf, signIn } from './signIn';
import { newTenant } from './tenant';

const tenantWithDrive = () =>
  newTenant(companies.map((company) => ({ ...company, apps: { ...company.apps, drive: true } })));
const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');

async function openDrive(page: Page): Promise<void> {
  await page.getByTestId('nav-drive').click();
  await page.getByText('Read me.txt').waitFor();
}

/** Simulates dragging a file from the file manager into the page. */
async function drop(page: Page, path: string): Promise<void> {
  // The DevTools protocol takes paths on the disk, so a whole folder can be dropped like one from
  // outside the browser.
  const devTools = await page.context().newCDPSession(page);
  // The row of `Read me.txt` only serves as a place inside the file list, so `openDrive` must have
  // run before.
  const { x, y } = (await page.getByText('Read me.txt').boundingBox()) ?? { x: 0, y: 0 };
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devTools.send('Input.dispatchDragEvent', { type, x, y, data });
  await devTools.detach();
}

async function choose(page: Page, name: string, item: string): Promise<void> {
  await page.getByText(name, { exact: true }).first().click({ button: 'right' });
  await page.getByRole('menuitem', { name: item, exact: true }).click();
}

it('the upload of a folder can be completed after the client was killed or the connection was lost', async () => {
  const tenant = await tenantWithDrive();
  const installation = newInstallation();
  // Must be large enough for at least three parts, because the test holds the answers to parts 3
  // and 2. Random bytes make sure that a missing or swapped part changes the hash.
  const video = randomBytes(20_000_000);
  const folder = join(installation.folder, 'Trip');
  mkdirSync(join(folder, 'Films', 'Raw'), { recursive: true });
  writeFileSync(join(folder, 'Plan.txt'), 'Norway');
  writeFileSync(join(folder, 'Films', 'Raw', 'lake.mov'), video);
  const found = (name: string) => tenant.control.driveFiles({ name });
  /** Holds back the response to one part of the video, so that the test can interrupt the upload. */
  const holdPart = (number: number) => {
    tenant.control.answerNext({ path: `/api/v1/uploads/sessions/*/parts/${number}`, isHeld: true });
    const arrived = () => tenant.control.received().filter(({ path }) => path.endsWith(`/parts/${number}`)).length;
    // Counted when the hold is set up, so that a request for the same part from the killed client
    // doesn't end the wait. If one such request has already arrived, the returned function waits
    // for the second.
    const before = arrived();
    return () => expect.poll(arrived).toBe(before + 1);
  };

  const client = await startClient(tenant, installation);
  const { page, program } = client;
  await signIn(page, tenant);
  await openDrive(page);
  // The hold must be in place before the drop, or the part could be answered before the test can
  // interrupt it.
  const lastPart = holdPart(3);
  await drop(page, folder);
  await expect.poll(() => found('Plan.txt')).toMatchObject([{ path: 'Trip', sha256: sha256(Buffer.from('Norway')) }]);
  await lastPart();
  // SIGTERM lets the client react, and it must ask before it gives up running uploads. The SIGKILL
  // below can't be handled by the process, so it stands for a crash.
  program.kill('SIGTERM');
  const question = await sidePageOf(client, 'text/html;charset=utf-8;base64');
  await question.getByText('Uploads are still running.').waitFor();
  await question.getByRole('button', { name: 'Keep uploading' }).click();
  // Listens before the kill, because an exit that happens earlier would never be reported to a
  // later listener.
  const ended = new Promise((resolve) => program.once('exit', resolve));
  program.kill('SIGKILL');
  await ended;
  // A partly uploaded file must not show up in the drive.
  expect(await found('lake.mov')).toEqual([]);

  const { page: next } = await startClient(tenant, installation);
  await homePageOf(next);
  await openDrive(next);
  const secondPart = holdPart(2);
  await drop(next, folder);
  await secondPart();
  // The connection drops while the answer to part 2 is still held, so the client can't know
  // whether this part has arrived.
  await tenant.control.goDown({ kind: 'refused' });
  await next.getByText('Connection interrupted. Resuming automatically…').first().waitFor();
  await tenant.control.comeBack();
  // The matching hash shows that the parts were put together correctly, and `versions: 1` that the
  // interrupted attempts left no version of their own.
  await expect
    .poll(() => found('lake.mov'))
    .toMatchObject([{ path: 'Trip/Films/Raw', sha256: sha256(video), versions: 1 }]);
  // This small file was complete before the kill, so the second drop uploads it again, as version
  // 2.
  expect(await found('Plan.txt')).toMatchObject([{ path: 'Trip', versions: 2 }]);
  // Waits until the client knows that the upload is complete. Otherwise, the client would warn the user when it quits.
  await next.getByTestId('drive-pending').waitFor({ state: 'hidden' });
});

it('when a colleague has changed the same file, the user can still upload their own version, and both versions are kept', async () => {
  const tenant = await tenantWithDrive();
  const installation = newInstallation();
  const { page } = await startClient(tenant, installation);
  await signIn(page, tenant);
  await openDrive(page);
  const file = () => tenant.control.driveFiles({ name: 'Read me.txt' });

  await choose(page, 'Read me.txt', 'Edit on this computer');
  await expect.poll(() => installation.openedAddresses()).toHaveLength(1);
  const [path = ''] = installation.openedAddresses();
  // Saves the file like an office program: writes a new file, and then replaces the old one with it.
  writeFileSync(join(dirname(path), 'saving.tmp'), 'Robin was here');
  renameSync(join(dirname(path), 'saving.tmp'), path);
  // The colleague's change comes after the user opened the file, so the working copy is based on
  // an outdated version.
  tenant.control.changeDriveFile({ person: 'Lena Fischer', file: 'Read me.txt', text: 'Lena was here' });

  await page.getByRole('button', { name: 'Working copies' }).click();
  const dialog = page.getByRole('dialog');
  await page.getByRole('button', { name: 'Upload new version' }).click();
  await dialog.getByRole('button', { name: 'Upload new version' }).click();
  await page.getByText('Lena Fischer has uploaded another version of “Read me.txt”.').waitFor();
  // The user's upload must not have replaced anything yet: Lena's text is still current, at 4
  // versions. Only `Upload anyway` adds the fifth.
  expect(await file()).toMatchObject([{ versions: 4, sha256: sha256(Buffer.from('Lena was here')) }]);
  await page.getByRole('button', { name: 'Details' }).click();
  await dialog.getByRole('button', { name: 'Upload anyway' }).click();
  await expect.poll(file).toMatchObject([{ versions: 5, sha256: sha256(Buffer.from('Robin was here')) }]);

  await page.getByRole('button', { name: 'My Drive' }).click();
  await choose(page, 'Invoice 1.pdf', 'Move to Trash');
  await dialog.getByRole('button', { name: 'Move to Trash' }).click();
  await expect.poll(() => tenant.control.driveFiles({ name: 'Invoice 1.pdf' })).toEqual([]);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => tenant.control.driveFiles({ name: 'Invoice 1.pdf' })).toHaveLength(1);
});
