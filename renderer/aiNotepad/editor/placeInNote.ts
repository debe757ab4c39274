import type Quill from 'quill/core';
import { hadCaretLast } from '../../foundation/inputGuard/intendedTextField';
import { isTextField } from '../../foundation/inputGuard/writing';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import type { noteEditorLeft, outlineEditorLeft } from '../aiNotepadSlice';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { scrollerOf } from '../outline/preservePosition';
import type { PlaceInNote } from '../state/aiNotepadState';
import { rememberedSelection } from './noteEditorHelpers';
import { lettersIn, toCurrentPosition } from './noteHtml';

const boxOf = ({ domNode }: { domNode: Node }) => (domNode as Element).getBoundingClientRect();
const topOf = ({ root }: Quill) => (scrollerOf(root) ?? root).getBoundingClientRect().top;

/**
 * Matches a focused element that the user has reached by keyboard. Menus and dialogs are excluded, because the focus
 * returns to the note when they close.
 */
const REACHED_BY_KEYS = ':focus-visible:not([role="menu"] *, [role="dialog"] *)';

/** True when the user has clicked a text field outside the note, or has moved the focus out of the note by keyboard. */
function hasTurnedAway({ root }: Quill): boolean {
  const { activeElement: focused } = document;
  // If the keyboard focus is elsewhere in the same note, for example in its toolbar, the user hasn't left the note.
  if ((root.closest('article') ?? root).contains(focused)) return false;
  return isTextField(focused) || focused?.matches(REACHED_BY_KEYS) === true;
}

/** Keyed by the position that was saved when an editor was closed: the undo steps at that time. */
const undoSteps = new WeakMap<PlaceInNote, Quill['history']['stack']>();

/** Saves the cursor, the scroll position and the undo steps of a note when its editor closes. */
export const rememberPlace =
  (meetingId: Id, editor: Quill, editorLeft: typeof noteEditorLeft | typeof outlineEditorLeft): AppThunk =>
  (dispatch, getState) => {
    const top = topOf(editor);
    const first = editor.getLines().find((line) => boxOf(line).bottom > top) ?? editor.scroll;
    // Saves the cursor position only if this note had the text cursor last, or is empty. The keyboard focus can't show
    // this, because it may already be on the button that closed the note.
    const isLast = hadCaretLast(editor.root) || editor.getLength() <= 1;
    const isWriting = isLast && !(getState().navigation.showNotepadPanel && hasTurnedAway(editor));
    const place = {
      text: lettersIn(editor),
      caret: isWriting ? rememberedSelection(editor).index : null,
      line: editor.getIndex(first),
      below: boxOf(first).top - top,
    };
    // Copies the steps, because an image that is still uploading adds one to the closed editor.
    const { undo, redo } = editor.history.stack;
    undoSteps.set(place, { undo: [...undo], redo: [...redo] });
    dispatch(editorLeft({ meetingId: resolveServerMeetingId(meetingId), place }));
  };

/** Returns the user's last cursor position, adjusted if colleagues have changed the text above it. */
export const caretIn = (editor: Quill, place?: PlaceInNote | null): number =>
  place?.caret == null ? rememberedSelection(editor).index : toCurrentPosition(editor, place.text, place.caret);

/** Lets the user undo what they changed before they left the note, unless a colleague has changed it since then. */
export function restoreUndo(editor: Quill, place: PlaceInNote): void {
  const steps = undoSteps.get(place);
  // Compares only the letters, because an empty note, for example, loses the format of its line.
  if (steps && lettersIn(editor) === place.text) editor.history.stack = steps;
}

/**
 * Scrolls back to the line that was at the top when the user left the note. A saved number of pixels could be wrong,
 * because images above that line have no height until they have loaded.
 */
export function scrollBack(editor: Quill, { text, line, below }: PlaceInNote): void {
  const scroller = scrollerOf(editor.root);
  const [first] = editor.getLine(toCurrentPosition(editor, text, line));
  if (scroller && first) scroller.scrollTop += boxOf(first).top - topOf(editor) - below;
}
