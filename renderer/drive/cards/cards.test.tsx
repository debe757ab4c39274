// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { settle } from '../../foundation/testing/settle';
import type { ReceiptNotice } from '../panel/driveNotices';
import type { DriveZip } from '../zips/driveZip';
import { DriveTidyNotice } from './DriveReceiptNotice';
import { DriveUploadCopyChip } from './DriveUploadCopyChip';
import { DriveZipCard, driveZipStatusText } from './DriveZipCard';
import { focusAfterRowRemoval } from './focusAfterRowRemoval';

const buttons = () => [...document.querySelectorAll('button')];
/**
 * The dismiss button contains just an icon and therefore has no text, so its `aria-label` is used
 * instead.
 */
const labels = () => buttons().map((button) => button.textContent || button.ariaLabel);

/**
 * The two percentages differ on purpose for the checks below: a text with the wrong one would not
 * match. A size of 2048 bytes appears as '2 KB'.
 */
const aZip = (changes: Partial<DriveZip> = {}): DriveZip => ({
  id: 'z',
  name: 'Plans.zip',
  status: 'ready',
  progress: 30,
  saveProgress: 60,
  byteSize: 2048,
  fileCount: 2,
  leftOut: [],
  leftOutCount: 0,
  error: null,
  destinationId: null,
  ...changes,
});

it.each<[Partial<DriveZip>, string, string[]]>([
  [{ status: 'preparing' }, 'Preparing Plans.zip · 2 KB · 30%', ['Cancel']],
  [{}, 'Plans.zip is ready to save · 2 KB', ['Save', 'Remove']],
  [{ status: 'downloading' }, 'Downloading Plans.zip · 60%', ['Cancel']],
  [{ status: 'saved', destinationId: 'd' }, 'Saved Plans.zip', ['Show in folder', 'Remove']],
  [{ status: 'saved' }, 'Saved Plans.zip', ['Remove']],
  [{ status: 'failed' }, 'Plans.zip could not be prepared.', ['Remove']],
])('shows a zip’s status and buttons: %o', async (changes, text, expected) => {
  // Each case lists the changed fields, the expected sentence and the button labels in their order
  // on the card. A saved zip without a `destinationId` has no button that reveals it.
  const zip = aZip(changes);
  const commands = { saveZip: vi.fn(), cancelZip: vi.fn(), removeZip: vi.fn(), revealZip: vi.fn() };
  await pageForTest()(<DriveZipCard zip={zip} revealLabel="Show in folder" {...commands} />);
  expect([driveZipStatusText(zip), labels()]).toEqual([text, expected]);
});

it('lists some of the files that are missing from a zip, and says how many more are missing', async () => {
  // Covers an ordinary entry, an entry without a path whose reason is unknown, and an entry
  // without a name.
  const leftOut = [
    { path: 'Trip', name: 'a.txt', reason: 'no_access' },
    { path: '', name: 'b.txt', reason: 'eaten' },
    { path: 'Old', name: null, reason: 'scan_infected' },
  ];
  const commands = { saveZip: vi.fn(), cancelZip: vi.fn(), removeZip: vi.fn(), revealZip: vi.fn() };
  await pageForTest()(<DriveZipCard zip={aZip({ leftOut, leftOutCount: 33 })} revealLabel="" {...commands} />);
  // The first button is the link that opens the list. Until it is clicked, the card contains no
  // `li` at all.
  await act(async () => buttons()[0]?.click());
  expect([buttons()[0]?.textContent, ...[...document.querySelectorAll('li')].map((row) => row.textContent)]).toEqual([
    '33 left out',
    'Trip/a.txt — You don’t have access',
    'b.txt — Could not be read',
    'Old — Failed the virus check',
    'and 30 more',
  ]);
});

/**
 * A finished run that can be undone, so that a case only has to name what differs. The callbacks
 * are fresh mocks for each notice.
 */
const aNotice = (changes: Partial<ReceiptNotice>): ReceiptNotice => ({
  status: 'done',
  files: 2,
  folders: 2,
  done: 0,
  total: 0,
  skipped: 0,
  canUndo: true,
  busy: false,
  online: true,
  onUndo: vi.fn(),
  onShowSkipped: vi.fn(),
  onDismiss: vi.fn(),
  ...changes,
});

it.each<[Partial<ReceiptNotice>, string, string[]]>([
  [{ status: 'applying', done: 3, total: 9, skipped: 1 }, 'Moving files… 3 of 9', []],
  [{ status: 'undoing' }, 'Putting files back…', []],
  [{ status: 'failed', skipped: 1 }, 'Tidy up did not finish.', ['See what was skipped', 'Undo', 'Dismiss']],
  [{}, 'Moved 2 files into 2 folders.', ['Undo', 'Dismiss']],
  [{ files: 5, folders: 1, canUndo: false }, 'Moved 5 files into 1 folder.', ['Dismiss']],
  [{ files: 1, folders: 1 }, 'Moved 1 file into 1 folder.', ['Undo', 'Dismiss']],
])('shows the progress or the result of a tidy-up: %o', async (changes, text, expected) => {
  // The 'applying' case has a skipped file and keeps `canUndo` true, yet expects no buttons: a
  // running operation hides them.
  await pageForTest()(<DriveTidyNotice notice={aNotice(changes)} />);
  expect(document.querySelector('[role="status"]')?.textContent).toContain(text);
  expect(labels()).toEqual(expected);
});

it('when the focused row at the end of a list is removed, moves the keyboard focus to the previous row', async () => {
  // The second row has two buttons, and the input lies outside the list so that it can hold the
  // focus independently of the rows.
  document.body.innerHTML = '<ul><li><button>a</button></li><li><button>b</button><button>x</button></li></ul><input>';
  const [first, second] = buttons() as [HTMLButtonElement, HTMLButtonElement];
  // The row must not disappear at once. `remove` is called before `focusAfterRowRemoval` starts,
  // and a row that was already detached would have no neighbours left to find.
  const remove = async (button: HTMLElement) => {
    await settle();
    button.closest('li')?.remove();
  };
  // Row b has no next row, so the focus is expected on the button of the row before it.
  second.focus();
  await focusAfterRowRemoval(second, remove(second));
  expect(document.activeElement).toBe(first);
  // This time the user is already in another field when row a disappears. The focus would move
  // only if it had fallen back to the page body, so the input keeps it.
  document.querySelector('input')?.focus();
  await focusAfterRowRemoval(first, remove(first));
  expect(document.activeElement?.tagName).toBe('INPUT');
});

it('disables the buttons of an uploaded copy while it is being removed, and enables them after an error', async () => {
  // `onRemove` replaces this function with the `resolve` of its promise, which lets the test
  // decide when the removal ends.
  let respond = () => {};
  const onRemove = () => new Promise<void>((resolve) => (respond = resolve));
  const copy = {
    itemId: '5',
    driveId: '1',
    name: 'a.txt',
    match: { id: '4', name: 'a.txt', parentId: null, path: '' },
  };
  await pageForTest()(<DriveUploadCopyChip copy={copy} canRemove online onKeepBoth={() => {}} onRemove={onRemove} />);
  const disabled = () => buttons().map((button) => button.disabled);
  // The second button removes the copy. Both buttons share one busy flag, so the one that keeps
  // both files is disabled too.
  await act(async () => buttons()[1]?.click());
  expect(disabled()).toEqual([true, true]);
  await act(async () => {
    // The promise resolves although the copy is still listed. The clicked button is then still in
    // the document, so the focus isn't moved and the chip only ends its busy state.
    respond();
    // `focusAfterRowRemoval` waits for the next frame.
    for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame);
  });
  expect(disabled()).toEqual([false, false]);
});
