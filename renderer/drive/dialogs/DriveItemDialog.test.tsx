// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import type { WorkingCopy } from '../../../common/driveHostRecords';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { type DriveState, initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { aDriveItem } from '../testing/testRecords';
import { DriveDialogHost } from './DriveDialogHost';

/**
 * Compares the whole text or the whole `aria-label`, and gives undefined if no button matches.
 */
const button = (label: string) =>
  [...document.querySelectorAll('button')].find(({ textContent, ariaLabel }) =>
    [textContent, ariaLabel].includes(label),
  );
/**
 * Does nothing if the button is missing or disabled, so a test has to check the effect of the
 * click.
 */
const click = (label: string) => act(async () => button(label)?.click());
const field = () => document.querySelector<HTMLInputElement>('input');
/**
 * Replaces the whole text of the field. React remembers the last value that was set on the element
 * itself, so a plain assignment would make the `input` event look like no change. The setter of
 * the prototype avoids this, and `onChange` runs.
 */
const type = (text: string) =>
  act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field(), text);
    field()?.dispatchEvent(new Event('input', { bubbles: true }));
  });
/**
 * Goes to the focused element, so a key reaches the dialog only if the focus is inside it.
 */
const press = (key: string) =>
  act(async () => void document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));

const detail = aDriveItem('5', { name: 'Plan.final.docx', role: 'editor', current_version_id: 'v2' });
const canAll = { online: true, write: true, destructive: true, edit: true, chat: true, zip: true };

/**
 * All calls of one `show` draw on the same page, so a test can follow a dialog through changes of
 * the model. `detail` is file 5 unless `state` replaces it.
 */
const dialogs = (draw = pageForTest()) => ({
  show: (state: Partial<DriveState>, changes: Partial<DrivePanelModel> = {}) => {
    const model = testPanelModel({
      state: { ...initialDriveState(), detail, ...state },
      actionAccess: canAll,
      editEnabled: true,
      ...changes,
    });
    return draw(<DriveDialogHost model={model} />);
  },
});

it('the rename dialog shows the file’s name instead of text from an earlier dialog, and selects the name without its extension', async () => {
  const { show } = dialogs();
  await show({ dialog: 'newFolder' });
  await type('Draft');
  // Another `dialog` gives the component another `key`, which drops the typed "Draft".
  await show({ dialog: 'rename' });
  const name = field();
  // The name has two dots, and only the last part counts as the extension: "Plan.final" has 10
  // characters, so the selection runs from 0 to 10.
  expect([name?.value, name?.selectionStart, name?.selectionEnd]).toEqual(['Plan.final.docx', 0, 10]);
  expect(document.activeElement).toBe(name);
});

// Each name contains a dot, but what follows it isn't an extension: a year, a word after a space,
// or the whole name of a hidden file.
it.each(['Minutes 12.01.2027', 'Huber & Co. KG', '.hidden'])(
  'selects the whole name "%s" to rename it',
  async (name) => {
    await dialogs().show({ dialog: 'rename', detail: { ...detail, name } });
    expect([field()?.selectionStart, field()?.selectionEnd]).toEqual([0, name.length]);
  },
);

it('updates the name in the rename dialog when a colleague renames the item, until the user types', async () => {
  const { show } = dialogs();
  await show({ dialog: 'rename' });
  // The dialog stays the same, so its state is kept. Nothing has been typed yet, and the field
  // follows the new name: "Budget" has 6 characters.
  await show({ dialog: 'rename', detail: { ...detail, name: 'Budget.xlsx' } });
  const name = field();
  expect([name?.value, name?.selectionStart, name?.selectionEnd]).toEqual(['Budget.xlsx', 0, 6]);
  await type('Mine');
  // `detail` has its first name again here. The typed text must win over this change too.
  await show({ dialog: 'rename' });
  expect(field()?.value).toBe('Mine');
});

it('rejects a blank name, and removes spaces around other names', async () => {
  const manage = vi.fn(async () => true);
  await dialogs().show({ dialog: 'rename' }, { manage });
  await type('   ');
  expect(button('Rename')?.disabled).toBe(true);
  // Submits without the disabled button, as other ways of submitting a form could. The dialog
  // therefore has to check the name in its submit handler as well.
  await act(async () => document.querySelector('form')?.requestSubmit());
  expect(manage).not.toHaveBeenCalled();
  await type(' Plan ');
  await act(async () => document.querySelector('form')?.requestSubmit());
  expect(manage).toHaveBeenCalledExactlyOnceWith('rename', { name: 'Plan' });
});

it('while a file is being moved to the trash, the user can’t close the dialog', async () => {
  const dialog = vi.fn();
  const { show } = dialogs();
  await show({ dialog: 'trash', busy: true }, { dialog });
  // Lets timers that are already waiting run first, so that the focus can settle before the key
  // goes to the focused element.
  await act(() => new Promise((resolve) => setTimeout(resolve)));
  await press('Escape');
  await click('Cancel');
  // While busy, Escape is switched off, "Cancel" is disabled and the dialog has no close button.
  expect([dialog.mock.calls.length, button('Close')]).toEqual([0, undefined]);
  await show({ dialog: 'trash' }, { dialog });
  await press('Escape');
  expect(dialog).toHaveBeenCalledExactlyOnceWith(null);
});

it('lets the user restore earlier versions, except those that the server marks as unavailable', async () => {
  const versions = ['v3', 'v2', 'v1'].map((id, index) => ({
    id,
    version_number: 3 - index,
    created_at: '2026-03-01T20:05:00Z',
    can_restore: id !== 'v1',
  }));
  const manage = vi.fn(async () => true);
  const { show } = dialogs();
  await show({ dialog: 'versions', versions }, { manage });
  const restoring = [...document.querySelectorAll('button')].filter((each) => each.textContent?.startsWith('Restore'));
  // The current version is v2 and gets no button. The two results belong to v3, which can be
  // restored, and v1, which the server has marked.
  expect(restoring.map(({ disabled }) => disabled)).toEqual([false, true]);
  await act(async () => restoring[0]?.click());
  expect(manage).toHaveBeenCalledWith('restoreVersion', { versionId: 'v3' });
  await show({ dialog: 'versions', versions, detail: { ...detail, role: 'viewer' } });
  expect(button('Restore this version')).toBeUndefined();
});

it('if the file in the drive has changed since it was opened for editing, lets the user replace it or save a new file', async () => {
  const copy = { id: 'c', driveId: '1', itemId: '5', name: 'Plan.docx', changed: true } as WorkingCopy;
  const uploadVersion = vi.fn(async () => {});
  const { show } = dialogs();
  const state: Partial<DriveState> = { dialog: 'uploadVersion', selected: ['c'] };
  await show({ ...state, copies: [{ ...copy, status: 'ready' }] }, { uploadVersion });
  await click('Upload new version');
  // The last argument is null because the copy becomes a new version of the same file, not a new
  // file.
  expect(uploadVersion).toHaveBeenLastCalledWith('c', '', false, null);

  const latestVersion = aDriveItem('5', { version_number: 4, updated_by_name: 'Priya' });
  // Closes the dialog in between. The note is read from the copy only when the dialog is mounted,
  // so without this step "New prices" would not appear.
  await show({ dialog: null });
  // The user typed the note for the upload that was refused because of the conflict.
  const copies: WorkingCopy[] = [{ ...copy, status: 'conflict', note: 'New prices' }];
  await show({ ...state, copies }, { uploadVersion, latestVersion });
  expect(button('Upload new version')).toBeUndefined();
  expect(document.body.textContent).toContain('Version 4 · Priya · —');
  await click('Upload anyway');
  // The third argument is true only for this button: the user has seen the newer version and
  // replaces it anyway.
  expect(uploadVersion).toHaveBeenLastCalledWith('c', 'New prices', true);
  await click('Save as a new file');
  // The name is filled in from the copy, but the button waits until the folder picker has reported
  // a folder that allows saving.
  expect([field()?.value, button('Save as a new file')?.disabled]).toEqual(['Plan.docx', true]);
});

it('warns before the sharing dialog closes if the user has typed a name but not added the person', async () => {
  const { show } = dialogs();
  const dialog = vi.fn();
  await show({ dialog: 'share' }, { dialog });
  await type('Priya');
  await click('Close');
  // The first click only opens the warning, which repeats the typed name. The dialog must not be
  // closed yet.
  expect([dialog.mock.calls.length, document.body.textContent?.includes('Not added: Priya')]).toEqual([0, true]);
  await click('Discard changes');
  expect(dialog).toHaveBeenCalledExactlyOnceWith(null);
});

it('warns before the sharing dialog closes if a person’s new role is not saved', async () => {
  const { show } = dialogs();
  const dialog = vi.fn();
  const members = ['1', '2'].map((id) => ({ id, principal_id: id, principal_type: 'User', role: 'editor' as const }));
  await show({ dialog: 'share', members }, { dialog });
  const role = document.querySelector<HTMLSelectElement>('li select');
  const choose = (value: string) =>
    act(async () => {
      if (role) role.value = value;
      role?.dispatchEvent(new Event('change', { bubbles: true }));
    });
  await choose('viewer');
  await click('Close');
  expect(dialog).not.toHaveBeenCalled();
  // Closes only the warning. The chosen role "viewer" is still unsaved.
  await click('Keep editing');
  // Choosing the saved role again leaves nothing to lose, so the next click closes the dialog
  // without a warning.
  await choose('editor');
  await click('Close');
  expect(dialog).toHaveBeenCalledExactlyOnceWith(null);
});

it('the user can type a name in the sharing dialog as soon as it shows who has access', async () => {
  const { show } = dialogs();
  await show({ dialog: 'share', accessLoading: true });
  // While access is loading, the field is disabled and can't take the focus, so the title has it.
  // The dialog moves the focus with a delay, hence the wait.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Share'));
  await show({ dialog: 'share' });
  expect(document.activeElement).toBe(field());
});
