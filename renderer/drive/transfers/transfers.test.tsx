// @vitest-environment jsdom
import { act } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import { recordPointer } from '../../foundation/inputGuard/pointerActivity';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { driveZipDownloadSchema } from '../../server/apiSchemas/drive';
import type { RemoteTransfer } from '../chat/remoteTransfer';
import { activeTransferCount } from '../panel/activeTransferCount';
import { DriveNavRail } from '../panel/DriveNavRail';
import { initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { toZipRow } from '../zips/zipRow';
import { DrivePendingUploads } from './DrivePendingUploads';
import { DriveTransfersList } from './DriveTransfersList';

/**
 * The same folder that `modelOf` opens, so rows appear in the pending list unless a test changes
 * their place or status.
 */
const place = { driveId: '1', parentId: 'f' };
/**
 * 50 of 200 bytes are loaded, hence the 25% that several tests expect.
 */
const upload = (id: string, changes: Partial<TransferRow> = {}): TransferRow => ({
  ...place,
  id,
  name: `${id}.txt`,
  relativePath: `Trip/${id}.txt`,
  size: 200,
  loaded: 50,
  status: 'uploading',
  error: null,
  ...changes,
});
/**
 * The `source` is what marks a row as a chat transfer, and therefore hides "Cancel upload".
 */
const saved = (id: string, changes: Partial<RemoteTransfer> = {}): RemoteTransfer => ({
  ...place,
  id,
  name: id,
  relativePath: id,
  size: 1,
  loaded: 0,
  status: 'saving',
  error: null,
  source: { messageId: 'm', attachmentId: 'a' },
  ...changes,
});
/**
 * `changes` replaces whole fields of the model, so a `state` passed there would discard the one
 * built here.
 */
const modelOf = (transfers: TransferRow[], remoteTransfers: RemoteTransfer[] = [], changes = {}) =>
  testPanelModel({
    state: {
      ...initialDriveState(),
      location: { kind: 'folder', driveId: '1', parentId: 'f', query: '', mode: 'names' },
      transfers,
      remoteTransfers,
    },
    ...changes,
  });
/**
 * Returns an empty array for a missing element as well as for one without buttons.
 */
const buttonsIn = (element: Element | undefined) =>
  [...(element?.querySelectorAll('button') ?? [])].map(({ textContent }) => textContent);
const rows = () => [...document.querySelectorAll('li')];

afterEach(() => vi.restoreAllMocks());

it('shows "Cancel upload", "Retry" or "Open in Drive", depending on the status of the transfer', async () => {
  // The list puts uploads before chat transfers, so the expected buttons below follow the order of
  // these two arrays.
  const model = modelOf(
    [
      upload('running'),
      upload('finishing', { status: 'finishing' }),
      upload('failed', { status: 'failed', error: 'The file has changed.' }),
      upload('done', { status: 'complete', itemId: '9', sameName: 'version' }),
    ],
    [saved('saving'), saved('unsaved', { status: 'failed' })],
  );
  await pageForTest()(<DriveTransfersList model={model} />);
  expect(rows().map(buttonsIn)).toEqual([
    ['Cancel upload'],
    [],
    ['Retry', 'Cancel upload'],
    ['Open in Drive'],
    [],
    ['Retry'],
  ]);
  expect(rows()[3]?.textContent).toContain('Complete · Added as a new version');
  expect(rows()[2]?.querySelector('[role="alert"]')?.textContent).toBe('The file has changed.');
  // The first bar belongs to the running upload.
  expect(document.querySelector('progress')?.getAttribute('aria-valuetext')).toBe('25%');
  // Of the six rows, running, finishing and saving have neither ended nor failed.
  expect(activeTransferCount(model)).toBe(3);
});

// Also covers leaving the view: the layout effect must not hand the promise from `scrollIntoView`
// to React, which would take it for a cleanup function.
it('scrolls to the running upload, or else to the latest failed one, when many uploads are already finished', async () => {
  const scrolledTo: (string | null)[] = [];
  // Returns a promise, as in Chromium.
  Element.prototype.scrollIntoView = async function scrollIntoView() {
    scrolledTo.push(this.textContent);
  };
  // More than one portion of 100 rows, so the target is found only if the list extends its first
  // portion up to it.
  const done = Array.from({ length: 300 }, (_, at) => upload(`done${at}`, { status: 'complete' }));
  const draw = pageForTest();
  const failed = upload('failed', { status: 'failed' });
  // The running upload is at index 301. The failed one at index 0 must not win, and neither must
  // the queued one after it.
  await draw(<DriveTransfersList model={modelOf([failed, ...done, upload('running'), upload('next')])} />);
  // Unmounts the list. Otherwise, the second one would keep the starting row that the first had
  // chosen.
  await draw(<p>Another view</p>);
  expect(document.body.textContent).toContain('Another view');
  await draw(<DriveTransfersList model={modelOf([...done, failed])} />);
  expect(scrolledTo).toEqual([expect.stringContaining('running.txt'), expect.stringContaining('failed.txt')]);
});

// A failed zip is neither saved nor cancelled, so it counts as open and prevents the search for
// failed uploads.
it('does not scroll past a failed zip to an earlier failed upload', async () => {
  const scroll = vi.fn();
  Element.prototype.scrollIntoView = scroll;
  const model = modelOf([upload('failed', { status: 'failed' })]);
  // Goes through the server schema and `toZipRow`, so the row has the shape that real data would
  // give it.
  const zip = toZipRow(
    driveZipDownloadSchema.parse({
      id: '1',
      status: 'failed',
      progress: 0,
      file_name: 'Trip.zip',
      byte_size: 1,
      file_count: 1,
    }),
  );
  await pageForTest()(<DriveTransfersList model={{ ...model, state: { ...model.state, zips: [zip] } }} />);
  expect(scroll).not.toHaveBeenCalled();
});

it('lists the unfinished uploads to the current folder, and renders only the visible ones if there are thousands', async () => {
  const retryTransfer = vi.fn(async () => {});
  // Each of these breaks exactly one condition of the filter: the folder, the drive, or a status
  // that has not ended.
  const elsewhere = [
    upload('root', { parentId: null }),
    upload('other', { driveId: '2' }),
    upload('done', { status: 'complete' }),
    upload('gone', { status: 'cancelled' }),
  ];
  const draw = pageForTest();
  const failed = saved('unsaved', { status: 'failed', error: 'No room left.' });
  await draw(<DrivePendingUploads model={modelOf([...elsewhere, upload('a')], [failed], { retryTransfer })} />);
  expect(rows().map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('Trip/a.txtUploading… · 25%'),
    expect.stringContaining('No room left.'),
  ]);
  // The first button on the page is "Retry" of the failed row, because the uploading row has a
  // spinner instead.
  await act(async () => document.querySelector('button')?.click());
  expect(retryTransfer).toHaveBeenCalledWith(failed);

  // At 48 pixels each, all rows together would be 240,000 pixels high.
  await draw(<DrivePendingUploads model={modelOf(Array.from({ length: 5000 }, (_, at) => upload(String(at))))} />);
  expect(rows().length).toBeLessThan(60);
});

it('no longer lists a failed upload when the user has uploaded the same file again', async () => {
  const failed = upload('a', { status: 'failed' });
  // Has another ID but the same path, which is what makes it the later upload of the same file.
  // Being complete, it isn't listed itself.
  const again = upload('b', { relativePath: failed.relativePath, status: 'complete' });
  await pageForTest()(<DrivePendingUploads model={modelOf([failed, again, upload('c', { status: 'failed' })])} />);
  expect(rows().map((row) => row.querySelector('span')?.textContent)).toEqual(['Trip/c.txt']);
});

it('shows a new upload at once, also while the mouse is moving', async () => {
  const draw = pageForTest();
  await draw(<DrivePendingUploads model={modelOf([])} />);
  // Makes the pointer count as active. The row must appear anyway, since going from 0 to 1 rows
  // takes nothing away.
  recordPointer(new MouseEvent('pointermove', { clientX: 1 }));
  await draw(<DrivePendingUploads model={modelOf([upload('a')])} />);
  expect(rows()).toHaveLength(1);
});

it('the navigation shows the number of running uploads, and of drive files that were changed on this computer', async () => {
  const copy = { driveId: '1', itemId: '4', baseVersionId: 'v', status: 'ready', error: null } as const;
  // Only "b" is unchanged, so the badge counts 2 of the 3 copies.
  const copies = ['a', 'b', 'c'].map((id) => ({ ...copy, id, name: `${id}.odt`, changed: id !== 'b' }));
  const state = { ...initialDriveState(), copies, transfers: [upload('running')] };
  await pageForTest()(<DriveNavRail model={testPanelModel({ state })} />);
  const badges = [...document.querySelectorAll('[role=img]')].map((badge) => badge.getAttribute('aria-label'));
  expect(badges).toEqual(['active transfers: 1', 'Changed on this computer: 2']);
});
