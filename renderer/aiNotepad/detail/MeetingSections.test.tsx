// @vitest-environment jsdom
import Quill from 'quill/core';
import { act } from 'react';
import { useSelector } from 'react-redux';
import { beforeEach, expect, test, vi } from 'vitest';
import { recordLastField } from '../../foundation/inputGuard/intendedTextField';
import { recordPress } from '../../foundation/inputGuard/pointerActivity';
import { type RootState, store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { artifactsReady, meetingSelected, meetingUpserted } from '../aiNotepadSlice';
import { parseOutline } from '../records/parseOutline';
import { selectMeetingArtifacts } from '../selectors/contentSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import { aNote } from '../testRecords';
import { MeetingSections } from './MeetingSections';

// The editor calls this function, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();

/**
 * Takes the artifacts from the store, as they change with the user's edits. The key remounts
 * everything when the id changes, so no component state passes from one note to another.
 */
function Sections({ id }: { id: number }) {
  const artifacts = useSelector((state: RootState) => selectMeetingArtifacts(state, id));
  const given = { activeTab: 'note', actionItems: [], artifactStatuses: {}, showNoteSection: false };
  return (
    <MeetingSections
      key={id}
      {...given}
      artifacts={artifacts}
      meeting={aNote(id, { status: 'completed' })}
      onTabChange={() => {}}
      onRegenerateArtifact={() => {}}
    />
  );
}

/**
 * Puts a completed, editable AI note into the store. Its outline has a single block, so the
 * editor's text is "A fair" plus Quill's closing line break, seven characters in all.
 */
function addAiNote(meetingId: number): void {
  const outline = parseOutline({ blocks: [{ id: 'a', kind: 'summary', text: 'A fair' }] });
  store.dispatch(meetingUpserted(aNote(meetingId, { status: 'completed', can_edit: true })));
  store.dispatch(artifactsReady({ meetingId, summary: null, decisions: [], risks: [], themes: [], outline }));
}

/**
 * Looks the editor up at each call, because a remount creates a new one. The result is null while
 * no editor is in the page.
 */
const editor = () => {
  const found = document.querySelector('.ql-container');
  return found && (Quill.find(found) as Quill);
};

// jsdom has no `CSS.escape`. The rejected request brings no artifacts, so the tests work with
// those that `addAiNote` has dispatched.
beforeEach(() => {
  vi.stubGlobal('CSS', { escape: String });
  vi.spyOn(aiNotepadService, 'getArtifacts').mockRejectedValue(new Error('offline'));
});

test('after a look into a chat, the user continues an AI note at the same place, unless they were in another field', async () => {
  addAiNote(7);
  store.dispatch(meetingSelected({ meetingId: 7 }));
  const draw = pageForTest();
  document.body.addEventListener('focusin', recordLastField);
  // Unmounts the note, runs `beforeReturn` while it is gone, then mounts it again. The result is
  // undefined if the new editor has no selection, which means that it didn't take the focus.
  const cursorAfterReturn = async (beforeReturn = () => {}) => {
    await draw(null);
    beforeReturn();
    await draw(<Sections id={7} />);
    return editor()?.getSelection()?.index;
  };
  await draw(<Sections id={7} />);
  await act(async () => editor()?.setSelection(3));
  expect(await cursorAfterReturn()).toBe(3);
  const field = document.createElement('input');
  const dialog = document.body.appendChild(document.createElement('div'));
  dialog.role = 'dialog';
  dialog.append(field);
  field.focus();
  // The field disappears with its dialog before the note returns, so it no longer counts as the
  // place where the user was.
  expect(await cursorAfterReturn(() => dialog.remove())).toBe(3);
  document.body.append(field);
  // The slider of the recording's player.
  field.type = 'range';
  field.focus();
  expect(await cursorAfterReturn()).toBe(3);
  // The same element as a text field does count, and the editor must leave the focus there.
  field.type = 'text';
  field.focus();
  expect(await cursorAfterReturn()).toBeUndefined();
  await act(async () => editor()?.setSelection(3));
  const press = new MouseEvent('pointerdown');
  // Dispatching the event sets its target to the field, which `recordPress` gets below. The press
  // alone doesn't keep the cursor from returning, but the focus that follows does.
  field.dispatchEvent(press);
  expect(await cursorAfterReturn(() => recordPress(press))).toBe(3);
  expect(await cursorAfterReturn(() => field.focus())).toBeUndefined();
  field.remove();
});

test('Ctrl+A also selects an AI note that the user can only read', async () => {
  addAiNote(8);
  store.dispatch(meetingUpserted(aNote(8, { status: 'completed', can_edit: false })));
  await pageForTest()(<Sections id={8} />);
  // The event must bubble, because the key handler is on the section around the editor.
  editor()?.root.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', ctrlKey: true, bubbles: true }));
  expect(getSelection()?.toString()).toBe('A fair');
});

test.each([
  ['the last change', 'A\n'],
  ['the deletion of all text', '\n'],
])('after a look into a chat, the user can undo %s of an AI note', async (_name, left) => {
  // The tests share one store, so this also makes note 8 editable again after the test above.
  addAiNote(8);
  store.dispatch(meetingSelected({ meetingId: 8 }));
  const draw = pageForTest();
  await draw(<Sections id={8} />);
  // For "A\n" this deletes from index 1, and for "\n" from index 0. In the first case the six
  // characters include the closing line break, which Quill keeps.
  await act(async () => editor()?.deleteText(left.length - 1, 6, 'user'));
  await draw(null);
  await draw(<Sections id={8} />);
  expect(editor()?.getText()).toBe(left);
  // The undo happens in the second editor, so the history must outlive the one in which the text
  // was deleted.
  await act(async () => editor()?.history.undo());
  expect(editor()?.getText()).toBe('A fair\n');
});

test('after the user has deleted all text of an AI note, the editor stays until the note is closed, so that the user can undo', async () => {
  addAiNote(5);
  addAiNote(6);
  const draw = pageForTest();
  await draw(<Sections id={5} />);
  const change = (what: (open: Quill) => void) => act(async () => what(editor() as Quill));
  await change((open) => open.deleteText(0, open.getLength(), 'user'));
  expect(editor()?.getText()).toBe('\n');
  await change((open) => open.history.undo());
  expect(editor()?.getText()).toBe('A fair\n');
  await change((open) => open.deleteText(0, open.getLength(), 'user'));
  // Opening note 6 drops the state that kept the empty outline of note 5 open. On return, an
  // outline without text shows no editor.
  await draw(<Sections id={6} />);
  await draw(<Sections id={5} />);
  expect(editor()).toBeNull();
});
