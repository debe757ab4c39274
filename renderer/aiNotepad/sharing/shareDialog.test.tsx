// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { authSliceActions } from '../../auth/authSlice';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { meetingUpserted } from '../aiNotepadSlice';
import { aiNotepadService as service } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { ShareMeetingModal } from './ShareMeetingModal';

/**
 * Matches the whole text of a button. If there is no such button, nothing is clicked and no error
 * is thrown, so a wrong label shows up only in a later assertion.
 */
const press = (text: string) =>
  act(async () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === text)?.click());

/** Opens the dialog, searches for "ann", and selects the person found. Returns the search field. */
async function selectAnn(onClose = () => {}): Promise<HTMLInputElement> {
  // The user, the note and both service replies must be in place before the dialog is drawn,
  // because it loads the members when it opens.
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(meetingUpserted(aNote(5, { can_manage_sharing: true })));
  vi.spyOn(service, 'getMemberRoster').mockResolvedValue({ members: [], notebook: null, notebookReaders: null });
  vi.spyOn(service, 'searchShareCandidates').mockResolvedValue([{ user_id: '9', name: 'Ann Lee' }]);
  await pageForTest()(<ShareMeetingModal meetingId={5} isOpen onClose={onClose} />);
  const field = document.querySelector('[role=combobox]') as HTMLInputElement;
  await act(async () => {
    // React tracks the value that is set on the element itself and would ignore the input event if
    // it saw no difference. Calling the setter of the prototype bypasses that tracking, so the
    // event counts as typing.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'ann');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // Presses Enter before the search has finished.
  await act(async () => void field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  // The early Enter has to take effect once the result arrives. Each attempt flushes pending React
  // updates first, then checks that "ann" has become the full name.
  await vi.waitFor(async () => {
    await act(async () => {});
    expect(field.value).toBe('Ann Lee');
  });
  return field;
}

test("if a selected person hasn't been added yet, the dialog warns the user before it closes", async () => {
  const onClose = vi.fn();
  await selectAnn(onClose);
  await press('Done');
  // The empty array means that `onClose` has not been called yet: "Done" only brings up the
  // warning.
  expect([document.body.textContent?.includes('Not added: Ann Lee'), onClose.mock.calls]).toEqual([true, []]);
  await press('Discard changes');
  expect(onClose).toHaveBeenCalledOnce();
});

// Ann Lee is already a member, and the search finds only Joann Ray, whose name also contains
// "ann". Enter must not pick her in place of the person who was typed.
test('Enter selects nobody else if the typed person already has access', async () => {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(meetingUpserted(aNote(5, { can_manage_sharing: true })));
  const members = [{ user_id: 9, name: 'Ann Lee' }] as never;
  vi.spyOn(service, 'getMemberRoster').mockResolvedValue({ members, notebook: null, notebookReaders: null });
  vi.spyOn(service, 'searchShareCandidates').mockResolvedValue([{ user_id: '8', name: 'Joann Ray' }]);
  await pageForTest()(<ShareMeetingModal meetingId={5} isOpen onClose={() => {}} />);
  const field = document.querySelector('[role=combobox]') as HTMLInputElement;
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'ann');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // Here the option must be visible before Enter is pressed; otherwise the test could pass merely
  // because there was nothing to select yet.
  await vi.waitFor(() => expect(document.querySelector('[role=option]')).not.toBeNull());
  await act(async () => void field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true })));
  expect(field.value).toBe('ann');
});

test('after a click on "Add person", the user can type the next name at once', async () => {
  // A promise that never settles holds the request open, so the assertion shows that the field is
  // cleared without waiting for the server.
  vi.spyOn(service, 'addMember').mockReturnValue(new Promise(() => {}));
  const field = await selectAnn();
  const add = document.querySelector<HTMLElement>('[aria-label="Add person"]');
  // `click()` doesn't move the focus as a real mouse click can, so the button is focused first.
  // The test then proves that the focus returns to the field.
  add?.focus();
  await act(async () => add?.click());
  expect([field.value, document.activeElement]).toEqual(['', field]);
});

test('keeps the name that the user is typing when a new note gets its ID from the server', async () => {
  // The search never finishes and the roster request fails, so neither can supply a result that
  // changes the field.
  vi.spyOn(service, 'searchShareCandidates').mockReturnValue(new Promise(() => {}));
  vi.spyOn(service, 'getMemberRoster').mockRejectedValue(new Error('unknown note'));
  // Both IDs need a note in the store, because the dialog is drawn first for 'local-1' and then
  // for 5.
  for (const id of ['local-1', 5]) store.dispatch(meetingUpserted(aNote(id, { can_manage_sharing: true })));
  const draw = pageForTest();
  await draw(<ShareMeetingModal meetingId="local-1" isOpen onClose={() => {}} />);
  const field = document.querySelector('[role=combobox]') as HTMLInputElement;
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, 'ann');
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
  // Uses the same `draw` with `isOpen` still set, so only the note ID changes. Resetting the query
  // whenever `meetingId` changes would make this fail.
  await draw(<ShareMeetingModal meetingId={5} isOpen onClose={() => {}} />);
  expect(field.value).toBe('ann');
});

test('until the members have been loaded, the dialog does not say that nobody else has access', async () => {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 't', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(meetingUpserted(aNote(5)));
  // The first load fails, which leaves the member list empty without it being known to be empty.
  const read = vi.spyOn(service, 'getMemberRoster').mockRejectedValue(new Error('down'));
  await pageForTest()(<ShareMeetingModal meetingId={5} isOpen onClose={() => {}} />);
  const said = () => document.body.textContent;
  await vi.waitFor(() => expect(said()).toContain("This couldn't be loaded."));
  expect(said()).not.toContain('Only you have access');
  // The same spy now succeeds with an empty roster, so "Try again" leads to a list that really is
  // empty, and only then may the dialog say so.
  read.mockResolvedValue({ members: [], notebook: null, notebookReaders: null });
  await act(async () =>
    [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Try again')?.click(),
  );
  await vi.waitFor(() => expect(said()).toContain('Only you have access to this note.'));
});
