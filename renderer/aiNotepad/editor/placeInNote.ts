import type Quill from 'quill/core';
import { hadCaretLast } from '../../foundation/meantInput/textMeant';
import { isTextField } from '../../foundation/meantInput/writing';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { noteEditorLeft } from '../aiNotepadSlice';
import { resolveServerMeetingId } from '../outbox/serverIds';
import { scrollerOf } from '../outline/keepPlace';
import type { PlaceInNote } from '../state/aiNotepadState';
import { rememberedSelection } from './noteEditorHelpers';
import { lettersIn, placeNow } from './noteHtml';

const boxOf = ({ domNode }: { domNode: Node }) => (domNode as Element).getBoundingClientRect();
const topOf = ({ root }: Quill) => (scrollerOf(root) ?? root).getBoundingClientRect().top;

/** A menu or dialog leads back to the note as it closes. */
const REACHED_BY_KEYS = ':focus-visible:not([role="menu"] *, [role="dialog"] *)';

/** Beside a recording that ends, somebody may have turned to a search, or gone through the list by keys. */
function hasTurnedAway({ root }: Quill): boolean {
  const { activeElement: focused } = document;
  // What stands in the recording's page goes with it.
  if ((root.closest('article') ?? root).contains(focused)) return false;
  return isTextField(focused) || focused?.matches(REACHED_BY_KEYS) === true;
}

/** Remembers where the person is in a note whose editor goes. */
export const rememberPlace =
  (meetingId: Id, editor: Quill): AppThunk =>
  (dispatch, getState) => {
    const top = topOf(editor);
    const first = editor.getLines().find((line) => boxOf(line).bottom > top) ?? editor.scroll;
    // A click on another app's button has taken the focus by now. An empty note is there to be written in.
    const isLast = hadCaretLast(editor.root) || editor.getLength() <= 1;
    const isWriting = isLast && !(getState().navigation.showNotepadPanel && hasTurnedAway(editor));
    const place = {
      text: lettersIn(editor),
      caret: isWriting ? rememberedSelection(editor).index : null,
      line: editor.getIndex(first),
      below: boxOf(first).top - top,
    };
    dispatch(noteEditorLeft({ meetingId: resolveServerMeetingId(meetingId), place }));
  };

/** Where the person goes on: others may have written above that meanwhile. */
export const caretIn = (editor: Quill, place?: PlaceInNote | null): number =>
  place?.caret == null ? rememberedSelection(editor).index : placeNow(editor, place.text, place.caret);

/** Pictures above have no height yet, so a line says it better than pixels: the browser holds it while they come. */
export function scrollBack(editor: Quill, { text, line, below }: PlaceInNote): void {
  const scroller = scrollerOf(editor.root);
  const [first] = editor.getLine(placeNow(editor, text, line));
  if (scroller && first) scroller.scrollTop += boxOf(first).top - topOf(editor) - below;
}
