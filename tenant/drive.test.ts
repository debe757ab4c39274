/*
 * Tests the drive over HTTP, from listing and uploading to sharing, restoring, zipping and tidying
 * up. All tests use one seeded tenant and run in order, and changes stay: the zip test needs the
 * file `Plan (1).txt`, which exists only after the test before it has restored a deleted file.
 * Requests go through a signed-in `send` function that takes a method with a path and returns
 * status and body, and many bodies are parsed with the schemas of the API, so a wrong shape fails
 * as well. `tenant.control` causes what a client can't, such as lost upload sessions.
 */
import { createHash, randomBytes } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import * as schemas from '../renderer/server/apiSchemas/drive';
import type { DriveSeed, EntrySeed } from './drive/DriveSeed';
import { companies } from './seed';
import { type Send, signInTo } from './testing/tenantClient';
import { tenantForTests } from './testing/tenantForTests';

/**
 * The tests also rely on what this company brings along: its people, and the rooms `Trade fair
 * Munich` and `product-launch`, the latter with at least one file.
 */
const [acme] = companies;
/**
 * Contains "stoves" and "Thursday" for the search by contents. The space at the end separates the
 * three copies and is part of the expected preview.
 */
const plan = 'The tents arrive on Thursday and the stoves a week later, as Tomás has promised everybody. '.repeat(3);
/**
 * Each entry serves a test: the invoices form a group for tidying, `Lake (1).png` takes its
 * content from `Lake.png` to be a duplicate, `Held.txt` stays in its scan, and `..` is a name that
 * would mean the parent folder in a path.
 */
const loose: EntrySeed[] = [
  { name: 'Invoice 1.pdf' },
  { name: 'Invoice 2.pdf', shares: { lena: 'viewer' } },
  { name: 'Lake.png', size: 900_000 },
  { name: 'Lake (1).png', size: 900_000, content: 'Robin Hale/Lake.png' },
  { name: 'Plan.docx', text: plan },
  { name: 'Plan.txt', text: plan },
  { name: 'Held.txt', text: 'Held', scan: 'pending' },
  { name: '..', text: 'Dots' },
];
/**
 * Robin has a different role in each drive. As a viewer of `Product` he must not upload, and
 * `Small` has too little space for the 9 MB of the upload test.
 */
const drives: DriveSeed[] = [
  { name: 'Robin Hale', owner: 'robin', entries: [{ name: 'Pictures', entries: [] }, ...loose] },
  { name: 'Product', members: { lena: 'manager', robin: 'viewer' }, entries: [{ name: 'Map.txt', text: 'Norway' }] },
  { name: 'Small', members: { robin: 'editor' }, megabytes: 1, entries: [] },
];
/**
 * The overrides come after the spread, so they replace the company's own apps and drives while
 * everything else is kept.
 */
const tenant = tenantForTests({
  seed: [{ ...(acme as (typeof companies)[0]), apps: { chat: true, drive: true }, drives: () => drives }],
});

const drive = '/api/v1/drive';
const sessions = '/api/v1/uploads/sessions';
const signIn = (name = 'Robin Hale') =>
  signInTo(
    tenant,
    tenant.accounts.find((account) => account.name === name),
  );

/**
 * Asks for the drives once and returns a lookup from name to id. Drives that are added later
 * aren't found, and an unknown name throws.
 */
async function placesOf(send: Send) {
  const { drives } = (await send(`GET ${drive}/drives?page=1&per_page=100&via=desktop`)).body;
  return (name: string) => drives.find((each: { name: string }) => each.name === name).id as number;
}

/**
 * Returns one page of items for anything below the drive's address, such as a folder, a search or
 * the trash. The parsing makes every listing a check of the schema too.
 */
async function list(send: Send, query: string): Promise<schemas.DriveItem[]> {
  return schemas.driveItemPageSchema.parse((await send(`GET ${drive}/${query}`)).body).items;
}

/** Returns the path of an item in URLs. Its endpoints, such as `/versions`, are below this path. */
async function itemPath(send: Send, name: string): Promise<string> {
  // The search matches parts of names, so `Invoice 1` is enough to find `Invoice 1.pdf`. The first
  // hit is taken, so the name must be specific enough.
  const [item] = await list(send, `search?q=${encodeURIComponent(name)}&mode=names&page=1&per_page=100&via=desktop`);
  return `${drive}/drives/${item?.drive_id}/items/${item?.id}`;
}

/**
 * Sends no authorization, so it works only with addresses that grant access by themselves. The
 * status isn't checked: the body of an error would be returned like a file.
 */
const download = async (url: string, headers = {}) => Buffer.from(await (await fetch(url, { headers })).arrayBuffer());

test('users can list, search, preview and download the files that they have access to', async () => {
  const robin = await signIn();
  schemas.driveConfigSchema.parse((await robin(`GET ${drive}/config?via=desktop`)).body);
  schemas.driveConfigSchema.parse((await robin('GET /api/v1/desktop/bootstrap')).body.apps.drive);
  const { id } = schemas.driveSchema.parse((await robin(`GET ${drive}/my_drive`)).body.drive);
  // By name alone, `Invoice 1.pdf` would come before `Pictures`, so this expects the folder ahead
  // of the files.
  const [folder] = await list(robin, `drives/${id}/items?page=1&per_page=3&mode=names`);
  expect(folder).toMatchObject({ name: 'Pictures', kind: 'folder', role: 'manager', parent_id: null });
  // The words are in another order and case than in the text, and must still find both plans.
  const found = await list(robin, 'search?q=stoves%20thursday&mode=contents');
  expect(found.map(({ name }) => name)).toEqual(['Plan.docx', 'Plan.txt']);

  const lena = await signIn('Lena Fischer');
  expect((await list(lena, 'shared?page=1')).map(({ name }) => name)).toEqual(['Invoice 2.pdf']);
  // Lena gets 404 for a drive that she has no part in, so the answer doesn't tell her that it
  // exists. The shared invoice is known to her, so deleting it as a viewer gives 403.
  expect((await lena(`GET ${drive}/drives/${id}/items`)).status).toBe(404);
  expect((await lena(`DELETE ${await itemPath(robin, 'Invoice 2')}`)).status).toBe(403);

  const { url, byte_size } = (await robin(`GET ${await itemPath(robin, 'Lake.png')}/download`)).body;
  const whole = await download(url);
  // A PNG begins with a byte that isn't a letter, so the name of the format is at positions 1 to
  // 3.
  expect([whole.length, whole.toString('latin1', 1, 4)]).toEqual([byte_size, 'PNG']);
  // The end of an HTTP range is included, the end of `subarray` isn't: `bytes=1-3` and
  // `subarray(1, 4)` are the same three bytes.
  expect(await download(url, { range: 'bytes=1-3' })).toEqual(whole.subarray(1, 4));
  const dots = (await robin(`GET ${await itemPath(robin, '..')}/download`)).body;
  expect((await download(dots.url)).toString()).toBe('Dots');
  expect((await robin(`GET ${await itemPath(robin, 'Held')}/download`)).body.error.code).toBe('scan_pending');
  const { body } = await robin(`GET ${await itemPath(robin, 'Plan.txt')}/preview`);
  expect(schemas.drivePreviewSchema.parse(body).preview).toMatchObject({ kind: 'text', text: plan, truncated: false });
});

test('an upload is stored once even if the client completes it twice, and fails if another user has changed the file meanwhile', async () => {
  const robin = await signIn();
  const idOf = await placesOf(robin);
  const bytes = randomBytes(9_000_000);
  // `context` is spread last, so callers can replace the drive. The announced size is a parameter
  // of its own, because some sessions are refused before any bytes are sent.
  const open = (context: object, size = bytes.length, purpose = 'drive') =>
    robin(`POST ${sessions}`, {
      purpose,
      filename: 'film.bin',
      byte_size: size,
      content_type: 'application/octet-stream',
      context: { via: 'desktop', drive_id: String(idOf('Robin Hale')), ...context },
    });
  // Parts are sent as raw bytes with `fetch` instead of through `robin`, so they need a token of
  // their own.
  const authorization = { authorization: `Bearer ${await tokenOfRobin()}` };
  const put = (token: string, part: number, body: Uint8Array<ArrayBuffer>) =>
    fetch(`${tenant.address}${sessions}/${token}/parts/${part}`, { method: 'PUT', headers: authorization, body });
  const send = async (session: { token: string; part_size: number; parts_count: number }) => {
    // Parts are numbered from 1 and sent in reverse, so the server can't rely on their order. Part
    // 1 covers the bytes from 0 up to `part_size`, and the last one may be shorter because
    // `subarray` stops at the end.
    for (let part = session.parts_count; part > 0; part -= 1) {
      const piece = bytes.subarray((part - 1) * session.part_size, part * session.part_size);
      expect((await put(session.token, part, piece)).status).toBe(200);
    }
    await robin(`POST ${sessions}/${session.token}/complete`, {});
    // Completes a second time on purpose, like a client that missed the first answer. The number
    // of versions checked below shows whether anything was stored twice.
    await robin(`POST ${sessions}/${session.token}/complete`, {});
    // The file is put together after the request has returned, so this asks again until the status
    // is no longer `composing`. Both success and failure end the wait.
    return vi.waitFor(async () => {
      const { upload_session: now } = (await robin(`GET ${sessions}/${session.token}`)).body;
      expect(now.status).not.toBe('composing');
      return now;
    });
  };

  const inFolder = { rel_path: 'Films/2026/film.bin' };
  const lost = (await open(inFolder)).body.upload_session;
  // Ten bytes are not the length expected for this part, so it is refused and doesn't count.
  // Completing therefore still reports missing parts.
  expect((await put(lost.token, 1, bytes.subarray(0, 10))).status).toBe(422);
  expect((await robin(`POST ${sessions}/${lost.token}/complete`, {})).body.error.code).toBe('parts_missing');
  // Once the server has forgotten a session, the client gets 404 and has to open a new one, as the
  // next step does.
  await tenant.control.forgetUploadSessions();
  expect((await robin(`GET ${sessions}/${lost.token}`)).status).toBe(404);

  const first = await send((await open(inFolder)).body.upload_session);
  expect(first).toMatchObject({ status: 'completed', result: { same_name: null } });
  // The same path again adds a version to the existing file instead of creating a second file.
  expect((await send((await open(inFolder)).body.upload_session)).result.same_name).toBe('version');
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  const facts = { id: first.result.drive_item_id, path: 'Films/2026', size: bytes.length, sha256, versions: 2 };
  // `toMatchObject` also compares the length of an array, so there must be exactly one such file.
  // It has two versions although `complete` was called four times.
  expect(await tenant.control.driveFiles({ name: 'film.bin' })).toMatchObject([facts]);

  // Another user changes the file while its new version is being uploaded.
  const { id, versionId } = tenant.control.changeDriveFile({ person: 'Lena Fischer', file: 'Plan.docx', text: 'New' });
  // `base_version_id` names the version that the client started from. It is still current when the
  // session is opened, but outdated when the upload is completed, so the conflict appears only
  // then.
  const version = { item_id: String(id), base_version_id: String(versionId), force: 'false' };
  const late = (await open(version, bytes.length, 'drive_version')).body.upload_session;
  tenant.control.changeDriveFile({ person: 'Lena Fischer', file: 'Plan.docx', text: 'Newer' });
  expect(await send(late)).toMatchObject({ status: 'failed', error_code: 'version_conflict' });
  // Now the base is outdated from the start, so the session is refused before anything is
  // uploaded.
  expect((await open(version, 5, 'drive_version')).body.error.code).toBe('version_conflict');
  expect((await open({ drive_id: String(idOf('Small')) })).body.error.code).toBe('quota_exceeded');
  expect((await open({ drive_id: String(idOf('Product')) })).status).toBe(403);
});

/**
 * Logs in with the first account of the tenant, so Robin has to stay first: the parts belong to
 * sessions that he has opened.
 */
async function tokenOfRobin(): Promise<string> {
  const [account] = tenant.accounts;
  const response = await fetch(`${tenant.address}/api/v1/auth/login`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email: account?.email, password: account?.password }),
  });
  return ((await response.json()) as { access_token: string }).access_token;
}

test('a file can be shared with a user, by link and in a chat', async () => {
  const robin = await signIn();
  const lena = await signIn('Lena Fischer');
  const path = await itemPath(robin, 'Invoice 1');
  const [person] = (await robin(`GET ${drive}/people?q=lena`)).body.people;
  // Lena's 404 before and after the membership shows that access comes from it alone and ends with
  // it.
  expect((await lena(`GET ${path}`)).status).toBe(404);
  const share = { principal_type: 'User', principal_id: String(person.id), role: 'editor' };
  const { membership } = (await robin(`POST ${path}/memberships`, share)).body;
  expect((await lena(`GET ${path}`)).body.item.role).toBe('editor');
  expect((await robin(`DELETE ${path}/memberships/${membership.id}`)).body).toEqual({});
  expect((await lena(`GET ${path}`)).status).toBe(404);

  // The limit of one download matters below: the first download uses the link up.
  const external_link = { role: 'viewer', expires_at: '', password: 'pine', download_limit: 1 };
  const made = (await robin(`POST ${path}/external_links`, { external_link })).body.external_link;
  const link = schemas.driveExternalLinkSchema.parse(made);
  const enter = (password: string) =>
    fetch(link.public_url, { method: 'POST', body: new URLSearchParams({ password }) });
  // Before the password is entered, the page must not reveal the address of the file.
  expect(await (await fetch(link.public_url)).text()).not.toContain('/files/');
  expect((await enter('oak')).status).toBe(403);
  const [, href = ''] = /href="(https[^"]+)"/.exec(await (await enter('pine')).text()) ?? [];
  // In HTML an ampersand in an address is written as an entity, so it has to be turned back before
  // the address can be fetched.
  const address = href.replaceAll('&amp;', '&');
  expect((await download(address)).toString('latin1', 0, 4)).toBe('%PDF');
  // After the only download, both the file's address and the page of the link answer 410.
  expect([(await fetch(address)).status, (await fetch(link.public_url)).status]).toEqual([410, 410]);

  const { rooms } = (await robin('GET /api/v1/chat/rooms')).body;
  const room = rooms.find(({ name }: { name: string }) => name === 'Trade fair Munich').id;
  const reach = (await robin(`POST ${path}/chat_reach`, { room_ids: [String(room)] })).body;
  expect(schemas.driveRoomAccessSchema.parse(reach).rooms[0]).toMatchObject({ can_grant: true });
  // Some members of the room can't open the file yet. Sending it with `grant_access` brings this
  // number to 0 at the end of the test.
  expect(reach.rooms[0].missing_count).toBeGreaterThan(0);
  const sending = { room_ids: [String(room)], note: 'Look', grant_access: true, request_id: 'r1' };
  // Both requests have the same `request_id`, so the second counts as a repetition and the room
  // gets a single message.
  for (const _ of [1, 2]) await robin(`POST ${path}/send_to_chat`, sending);
  const { messages } = (await robin(`GET /api/v1/chat/rooms/${room}/messages?mark_read=false`)).body;
  const sent = messages.filter((message: { drive_file?: unknown }) => message.drive_file);
  expect(sent).toHaveLength(1);
  expect(schemas.driveAttachmentSchema.parse(sent[0].drive_file).name).toBe('Invoice 1.pdf');
  expect(sent[0].body).toBe(`Invoice 1.pdf\n\nLook\n\n${tenant.address}${path.replace(drive, '/apps/drive')}`);
  expect((await robin(`POST ${path}/chat_reach`, { room_ids: [String(room)] })).body.rooms[0].missing_count).toBe(0);
});

test('users can restore old versions and deleted files, and save a chat attachment to the drive', async () => {
  const robin = await signIn();
  const path = await itemPath(robin, 'Plan.txt');
  tenant.control.changeDriveFile({ person: 'Lena Fischer', file: 'Plan.txt', text: 'Another plan' });
  const { versions } = (await robin(`GET ${path}/versions?page=1`)).body;
  // The newest version comes first, so `versions[1]` below is the original text.
  expect(versions.map((version: object) => schemas.driveVersionSchema.parse(version).version_number)).toEqual([2, 1]);
  const read = async () => (await robin(`GET ${path}/preview`)).body.preview.text;
  expect(await read()).toBe('Another plan');
  const restored = (await robin(`POST ${path}/versions/${versions[1].id}/restore`, {})).body;
  // Restoring version 1 adds its text as version 3, and version 2 stays in the history. `read`
  // runs last and sees the restored text.
  expect([restored.restored_to, restored.item.version_number, await read()]).toEqual([1, 3, plan]);

  const own = (await placesOf(robin))('Robin Hale');
  await robin(`DELETE ${path}`);
  const thrown = await list(robin, `drives/${own}/items?trashed=1&mode=names`);
  expect(thrown).toMatchObject([{ name: 'Plan.txt', restorable: true }]);
  // Takes the name of the deleted file with a folder, so the file has to come back under another
  // one. The number goes before the extension.
  await robin(`POST ${drive}/drives/${own}/items`, { kind: 'folder', name: 'Plan.txt', parent_id: null });
  expect((await robin(`POST ${path}/restore`, {})).body.item).toMatchObject({ name: 'Plan (1).txt', deleted_at: null });

  const { rooms } = (await robin('GET /api/v1/chat/rooms')).body;
  const room = rooms.find(({ name }: { name: string }) => name === 'product-launch').id;
  const { files } = (await robin(`GET /api/v1/chat/rooms/${room}/files`)).body;
  const [{ id: attachment_id, message_id, filename, byte_size }] = files;
  const target = { drive_id: String(own), parent_id: null, request_id: 's1' };
  const save = () =>
    robin(`POST ${drive}/save_attachment`, {
      message_id: String(message_id),
      attachment_id: String(attachment_id),
      ...target,
    });
  // The second call starts after the first has finished and repeats its `request_id`. One file
  // with one version at the end proves that it stored nothing more.
  const [{ body }] = [await save(), await save()];
  await vi.waitFor(async () => {
    const session = (await robin(`GET ${sessions}/${body.upload_session.token}?via=desktop`)).body.upload_session;
    expect(session.status).toBe('completed');
  });
  expect(await tenant.control.driveFiles({ name: filename })).toMatchObject([{ size: byte_size, versions: 1 }]);
});

test('a zip download leaves out files that are still being scanned, and the client gets their names', async () => {
  const robin = await signIn();
  // Searching for a single letter finds many files, and the pattern keeps the two needed: one that
  // is still being scanned and one that can be packed.
  const items = (await list(robin, 'search?q=l&mode=names')).filter(({ name }) => /Held|Plan \(1\)/.test(name));
  const chosen = items.map(({ id: item_id, drive_id }) => ({ drive_id, item_id }));
  const { download: started } = (await robin(`POST ${drive}/downloads`, { items: chosen })).body;
  const zip = await vi.waitFor(async () => {
    const now = schemas.driveZipDownloadSchema.parse(
      (await robin(`GET ${drive}/downloads/${started.id}`)).body.download,
    );
    expect(now.status).toBe('ready');
    return now;
  });
  expect(zip.left_out).toEqual([{ name: 'Held.txt', path: '', reason: 'scan_pending' }]);
  // The text is searched for in the raw bytes of the archive, which works only while files are
  // packed without compression.
  expect((await download(zip.url as string)).includes(plan)).toBe(true);
  expect((await robin(`DELETE ${drive}/downloads/${zip.id}`)).body).toEqual({});
});

test('users can move files into suggested folders and delete duplicates, and undo both', async () => {
  const robin = await signIn();
  const drive_id = (await placesOf(robin))('Robin Hale');
  // Asks for the same address until the named part of the answer has the expected status, for at
  // most five seconds, and returns that part.
  const until = (line: string, part: string, status: string) =>
    vi.waitFor(async () => {
      const found = (await robin(line)).body[part];
      expect(found.status).toBe(status);
      return found;
    }, 5000);
  const names = async () => (await list(robin, `drives/${drive_id}/items`)).map(({ name }) => name);
  // Each undo must bring back exactly this list, including its order.
  const before = await names();

  const begun = (await robin(`POST ${drive}/tidy/proposals`, { drive_id, parent_id: null })).body.proposal;
  const proposal = await until(`GET ${drive}/tidy/proposals/${begun.id}`, 'proposal', 'ready');
  const invoices = proposal.groups.find(
    (group: { destination: { name: string } }) => group.destination.name === 'Invoices',
  );
  expect(invoices).toMatchObject({
    destination: { kind: 'new' },
    items: [{ name: 'Invoice 1.pdf' }, { name: 'Invoice 2.pdf' }],
  });
  const destination = { kind: 'new', name: 'Invoices', parent_id: null };
  const groups = [{ destination, items: invoices.items.map(({ id }: { id: number }) => ({ id })) }];
  const apply = () => robin(`POST ${drive}/tidy/proposals/${begun.id}/apply`, { request_id: 'a', groups });
  // Applying twice with one `request_id` must return the same receipt, so the files are moved
  // once.
  const [{ body: applied }, { body: again }] = [await apply(), await apply()];
  expect(again.receipt.id).toBe(applied.receipt.id);
  const receipt = `${drive}/tidy/receipts/${applied.receipt.id}`;
  expect((await until(`GET ${receipt}`, 'receipt', 'done')).moved).toHaveLength(2);
  expect(await names()).not.toContain('Invoice 1.pdf');
  await robin(`POST ${receipt}/undo`, {});
  expect((await until(`GET ${receipt}`, 'receipt', 'undone')).undo).toMatchObject({ restored: 2 });
  expect(await names()).toEqual(before);

  const { scan } = (await robin(`POST ${drive}/duplicates/scans`, { drive_id, parent_id: null })).body;
  const done = await until(`GET ${drive}/duplicates/scans/${scan.id}`, 'scan', 'ready');
  const [lakes] = done.groups;
  expect(lakes).toMatchObject({ kind: 'identical', files: [{ name: 'Lake.png' }, { name: 'Lake (1).png' }] });
  const trash = async (request_id: string, files: { id: number }[]) => {
    const items = files.map(({ id }) => ({ id, group_key: lakes.key }));
    const { body } = await robin(`POST ${drive}/duplicates/scans/${scan.id}/trash`, { request_id, items });
    return until(`GET ${drive}/duplicates/receipts/${body.receipt.id}`, 'receipt', 'done');
  };
  // Choosing every copy would leave none, so both files are skipped and nothing is deleted.
  expect((await trash('b', lakes.files)).skipped).toMatchObject([
    { reason: 'would_empty_group' },
    { reason: 'would_empty_group' },
  ]);
  const lookUp = () => robin(`POST ${drive}/duplicates/lookup`, { drive_id, item_id: lakes.files[0].id });
  await vi.waitFor(async () => expect((await lookUp()).body.matches).toMatchObject([{ name: 'Lake (1).png' }]));
  // Leaves out the first file, so `Lake.png` survives and the copy can go. The lookup then has no
  // match left.
  const thrown = await trash('c', lakes.files.slice(1));
  expect(thrown.trashed).toHaveLength(1);
  expect((await lookUp()).body).toEqual({ status: 'ready', matches: [] });
  expect(await names()).not.toContain('Lake (1).png');
  await robin(`POST ${drive}/duplicates/receipts/${thrown.id}/undo`, {});
  await until(`GET ${drive}/duplicates/receipts/${thrown.id}`, 'receipt', 'undone');
  expect(await names()).toEqual(before);
});
