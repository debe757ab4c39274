// @vitest-environment jsdom
import { act } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { store } from '../../../foundation/store/store';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { driveActions } from '../../state/driveSlice';
import { TEST_ACCOUNT as account, openTestDrive } from '../../testing/testDrive';
import { tidyProposalSchema, tidyReceiptSchema } from '../tidySchemas';
import { DriveTidyTool } from './DriveTidyTool';

/**
 * Waits inside `act`, so that React has rendered the change before the test reads the page.
 * Callers must await it.
 */
const dispatch = (action: Parameters<typeof store.dispatch>[0]) => act(async () => void store.dispatch(action));
/**
 * Ids count up from "1" and match the names: `files(2)` gives File 1 and File 2. By default,
 * moving them changes nobody's access.
 */
const files = (count: number, access = { gains: 0, loses: 0 }) =>
  Array.from({ length: count }, (_, at) => ({ id: `${at + 1}`, name: `File ${at + 1}`, access }));
/**
 * Fills in a finished proposal with 9 scanned files. `changes` is spread last, so a test names
 * only the fields that differ. The input has the field names that the schema reads, such as
 * `drive_id`.
 */
const load = (changes: object) => {
  const proposal = tidyProposalSchema.parse({
    id: 'p',
    status: 'ready',
    drive_id: 1,
    total: 9,
    scanned: 9,
    ...changes,
  });
  return dispatch(driveActions.tidyProposalLoaded({ account, proposal }));
};
/**
 * The key is fixed to "g", which the renaming test relies on. One proposal can therefore hold only
 * one group made by this helper.
 */
const aGroup = (items: object[], destination: object = { kind: 'new', name: 'Trip' }) => ({
  key: 'g',
  destination,
  items,
});
/**
 * The `p` in the selector matters: the note shown during an access check is a `span` with the same
 * role.
 */
const status = () => document.querySelector('p[role="status"]')?.textContent;
/**
 * The footer holds "Cancel" first and the move button last, so the last button is taken.
 */
const moveButton = () => [...document.querySelectorAll<HTMLButtonElement>('footer button')].at(-1);
const onPreview = vi.fn();

// The folder is opened with 3 files and without a proposal. This count appears in the first
// progress text.
beforeEach(async () => {
  openTestDrive();
  store.dispatch(driveActions.tidyOpened({ driveId: '1', parentId: null, name: 'My Drive', fileCount: 3 }));
  await pageForTest()(<DriveTidyTool onPreview={onPreview} />);
});

it('shows how many files the server has checked for the tidy-up', async () => {
  const said = [status()];
  // Each step replaces the whole proposal, so fields don't carry over. The first text is read
  // before any step and uses the folder's 3 files. The second step has a group, which changes the
  // wording, and the last one falls back to the 9 files set by `load`.
  const steps = [
    { status: 'preparing', scanned: 1 },
    { status: 'preparing', groups: [aGroup(files(1))] },
    { scanned: 500, total: 900, capped: true },
    {},
  ];
  for (const step of steps) {
    await load(step);
    said.push(status());
  }
  expect(said).toEqual([
    'Looking at 3 files…',
    'Looking at 1 file…',
    'More suggestions are on the way…',
    'Looked at 500 of 900 files. Run Tidy up again for the rest.',
    'Looked at 9 files.',
  ]);
});

// The three cases cover the server's own message, the standard text for a failure without one, and
// an expired proposal.
it.each([
  [{ status: 'failed', failure: { message: 'The reader is away.' } }, 'The reader is away.'],
  [{ status: 'failed' }, 'Tidy up could not suggest folders. Please try again.'],
  [{ status: 'expired' }, 'These suggestions have expired. Choose Tidy up again.'],
])('explains why there is no proposal for tidying up: %o', async (changes, expected) => {
  await load(changes);
  expect(document.querySelector('[role="alert"]')?.textContent).toBe(expected);
  expect(moveButton()?.disabled).toBe(true);
});

// Both files start ticked, because moving them changes no access. File 9 is in the `left` list, so
// it isn't counted. After one click, one file remains ticked, yet the empty folder name alone is
// enough to disable the button.
it('the button that moves the files shows how many are ticked, and is disabled while a folder has no name', async () => {
  await load({ groups: [aGroup(files(2))], left: [{ id: '9', name: 'File 9' }] });
  expect(moveButton()?.textContent).toBe('Move 2 files');
  await act(async () => document.querySelector<HTMLInputElement>('[aria-label="Move File 1"]')?.click());
  expect(moveButton()?.textContent).toBe('Move 1 file');
  await dispatch(driveActions.tidyRenamed({ key: 'g', name: '' }));
  expect([moveButton()?.disabled, document.body.textContent?.includes('Give this folder a name.')]).toEqual([
    true,
    true,
  ]);
  // File 9 stays in its folder, so this checks the preview for that list too.
  await act(async () => document.querySelector<HTMLElement>('[data-tidy-preview="9"]')?.click());
  expect(onPreview).toHaveBeenCalledWith('9', 'File 9');
});

it('leaves files unticked if moving them would change who can open them, and renders only the first of 3000 rows', async () => {
  // Without an IntersectionObserver, all rows would be rendered. This mock never reports anything, as if nobody
  // scrolled.
  vi.stubGlobal('IntersectionObserver', ResizeObserver);
  await load({ groups: [aGroup(files(3000, { gains: 4, loses: 1 }), { kind: 'existing', id: 7, name: 'Shared' })] });
  // `textContent` joins the name and both warnings without spaces.
  expect(document.querySelector('[data-tidy-file="1"]')?.textContent).toBe(
    'File 1Shared with 4 people1 person will lose access',
  );
  expect([moveButton()?.textContent, moveButton()?.disabled]).toEqual(['Nothing selected', true]);
  expect(document.querySelectorAll('[data-tidy-file]').length).toBeLessThan(200);
});

it('after a tidy-up, lists the files that were not moved, with the reasons', async () => {
  await load({ groups: [aGroup(files(2))] });
  await dispatch(driveActions.tidyApplyStarted('r'));
  // The three entries cover different fallbacks: an unknown reason gets the general text, a
  // message wins over the reason "gone", and file 77, which isn't in the proposal, has no known
  // name and is listed as "File".
  const skipped = [
    { id: '1', reason: 'eaten' },
    { id: '2', reason: 'gone', message: 'Somebody threw it away.' },
    { id: '77', reason: 'trashed' },
  ];
  const receipt = tidyReceiptSchema.parse({ id: 9, status: 'done', skipped });
  await dispatch(driveActions.tidyApplyFinished({ account, receipt }));
  expect(document.querySelector('h2')?.textContent).toBe('3 files could not be moved');
  expect([...document.querySelectorAll('li')].map((row) => row.textContent)).toEqual([
    'File 1It could not be moved.',
    'File 2Somebody threw it away.',
    'FileIt is in the Trash.',
  ]);
});
