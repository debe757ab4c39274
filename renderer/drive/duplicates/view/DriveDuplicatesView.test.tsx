// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { driveActions } from '../../state/driveSlice';
import { driveServer } from '../../testing/driveServer';
import { aGroup, aReceipt, aScan } from '../../testing/duplicatesRecords';
import { TEST_ACCOUNT as account, openTestDrive } from '../../testing/testDrive';
import { aDriveConfig } from '../../testing/testRecords';
import type { DuplicateScan } from '../duplicatesSchemas';
import { DriveDuplicatesTool } from './DriveDuplicatesTool';

/**
 * The tests share the application's single store, so each one sets up its own state through
 * showTool.
 */
const { dispatch } = store;
const page = () => document.body.textContent ?? '';
const boxes = () => [...document.querySelectorAll<HTMLInputElement>('input[type=checkbox]')];
const buttons = (text: string) =>
  [...document.querySelectorAll('button')].filter(({ textContent }) => textContent === text);

/**
 * File a is suggested to be kept, b to be trashed, and c carries 2 links and 1 share so that
 * ticking it triggers the share warning.
 */
const copies = aGroup('identical', {
  a: { suggested: 'keep' },
  b: { suggested: 'trash' },
  c: { shared_link_count: 2, share_count: 1 },
});
const drafts = aGroup('similar', { x: {}, y: {} });

/**
 * The order matters: the drive is opened with its configuration, then the tool, and only then does
 * the scan arrive. The scan argument overrides single fields of a default scan that holds both
 * groups.
 */
async function showTool(scan: Partial<DuplicateScan> = {}, config = aDriveConfig()): Promise<void> {
  openTestDrive(config);
  dispatch(driveActions.duplicatesOpened({ driveId: '1', parentId: null, name: '', kept: false }));
  dispatch(driveActions.duplicatesScanLoaded({ account, scan: { ...aScan(copies, drafts), ...scan } }));
  await pageForTest()(<DriveDuplicatesTool onPreview={() => {}} />);
}

beforeEach(() => void vi.restoreAllMocks());

// The first case leaves 200 - 120 = 80 files to check. With a capped scan that is still preparing,
// no remaining number is given, even though the total is known. Capped and uncapped scans that
// stopped at 40 of 50 get different advice. A failed scan shows its own message, while an expired
// one has none and gets the standard text.
it.each([
  [{ status: 'preparing', files_total: 200, files_checked: 120 }, 'Checking 80 more files…'],
  [{ status: 'preparing', files_total: 200, capped: true }, 'Looking for copies…'],
  [{ files_total: 50, files_checked: 40 }, 'The rest are still being read; scan again later.'],
  [{ files_total: 50, files_checked: 40, capped: true }, 'Run Find duplicates inside a folder to check the rest.'],
  [{ groups: [] }, 'No duplicates found here.'],
  [{ uses_contents: false }, 'Only identical files are found here.'],
  [{ status: 'failed', failure: { message: 'Too busy' } }, 'Too busy'],
  [{ status: 'expired' }, 'These results have expired. Scan again.'],
])('shows the progress or the result of a scan for duplicates: %o', async (scan, text) => {
  await showTool(scan);
  expect(page()).toContain(text);
});

it('when the user ticks a shared copy, warns that other people will lose access to it', async () => {
  await showTool();
  // The boxes follow the order a, b, c, x, y. File a is unticked and locked, b starts ticked, and
  // the other three are unticked but free to change.
  expect(boxes().map(({ checked, disabled }) => [checked, disabled])).toEqual([
    [false, true],
    [true, false],
    [false, false],
    [false, false],
    [false, false],
  ]);
  // Index 2 is file c. Together with b, which was ticked from the start, that makes the 2 files
  // named on the button.
  await act(async () => boxes()[2]?.click());
  expect(page()).toContain('Its 2 shared links will stop working. The person or group it is shared with will lose it.');
  expect(buttons('Move 2 files to Trash')).toHaveLength(1);
});

it('shows the groups without checkboxes to users who may not delete files', async () => {
  await showTool({}, aDriveConfig({ destructive: false }));
  // Dismissing depends on the write permission and not on the permission to delete, so both groups
  // keep that button while the checkboxes and keep buttons disappear.
  expect([boxes().length, buttons('Keep this one').length, buttons('Not duplicates').length]).toEqual([0, 0, 2]);
  expect(page()).toContain('this sign-in cannot move files to Trash');
});

it('when the user dismisses a group of duplicates, moves the keyboard focus to the next group, or to "Close" when no group is left', async () => {
  // Dismissing a group sends a request, so the test server has to answer it.
  driveServer({ 'post /duplicates/scans/scan/dismissals': () => ({ ok: true }) });
  await showTool();
  // Gives the key of the group that contains the focus, or undefined when the focus is outside all
  // groups.
  const focused = () => document.activeElement?.closest('[data-duplicate-group]')?.getAttribute('data-duplicate-group');
  const dismiss = async () => {
    const [first] = buttons('Not duplicates');
    // A scripted click does not move the focus as a real one may, so the button is focused first.
    // Otherwise the test would not show that focus is carried over from a removed button.
    first?.focus();
    await act(async () => first?.click());
  };
  await dismiss();
  // Focus moves in a later animation frame, so the test polls for it instead of checking at once.
  await vi.waitFor(() => expect(focused()).toBe('similar'));
  await dismiss();
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Close'));
});

it('after "Keep this one", which then disappears, the keyboard focus stays in the row of the file', async () => {
  await showTool();
  const [keep] = buttons('Keep this one');
  // The row is looked up before the click, because afterwards the button is no longer in it.
  const row = keep?.closest('li');
  keep?.focus();
  await act(async () => keep?.click());
  await vi.waitFor(() => expect(document.activeElement?.closest('li')).toBe(row));
});

it('lists the files that could not be moved to the trash, with the reasons', async () => {
  await showTool();
  // The first file is known from the group, so its name is shown. The second is in no group and
  // has an unfamiliar reason, which checks the fallback name and the general explanation.
  const skipped = [
    { id: 'b', reason: 'gone' },
    { id: 'elsewhere', reason: 'new kind', message: null },
  ];
  const receipt = aReceipt({ trashed: [{ id: 'c' }], skipped });
  await act(async () => {
    dispatch(driveActions.duplicatesTrashFinished({ account, receipt, mine: true }));
    dispatch(driveActions.duplicatesSkippedShown());
  });
  // The text of each list item joins the name and the reason without a space. Matching the full
  // list also proves that the review with its groups is no longer drawn.
  expect([...document.querySelectorAll('h2, li')].map(({ textContent }) => textContent)).toEqual([
    '2 files could not be moved to Trash',
    'b.txtIt no longer exists.',
    'FileIt could not be moved to Trash.',
  ]);
  // Done leaves the tool altogether and returns to the library, not to the review.
  await act(async () => buttons('Done')[0]?.click());
  expect(store.getState().drive.view).toBe('library');
});
