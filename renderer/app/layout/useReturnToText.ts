import { useEffect, useLayoutEffect, useState } from 'react';
import { placeCaretAtEnd } from '../../composer/input/caret';
import { lastTextField } from '../../foundation/inputGuard/intendedTextField';
import { wasOpenedFromOutside } from '../../foundation/inputGuard/openedFromOutside';
import { store } from '../../foundation/store/store';

/** The ID of the text field in which the user was last when they left the chats for another app. */
let lastTextId = '';

/**
 * When the user returns to the chats with a click on the rail, focuses the text field in which they were last.
 * Otherwise, the rest of a half-written message could end up in the thread beside the chat, and the rest of a question
 * to Ask AI in the chat. After a click on "People", focuses the search field in the left column, because the user will
 * type a name.
 *
 * Call this in the last column. The chat and the thread focus their own text fields when they appear, so this must run
 * after them.
 */
export function useReturnToText(leftColumnId: string): void {
  // Read in the first render, before the chat or the thread takes the focus.
  const [isReturn] = useState(
    () => Boolean(document.activeElement?.closest('[data-app-rail]')) && !wasOpenedFromOutside(),
  );
  // The cleanup of a layout effect runs before the other app can focus its own text field.
  useLayoutEffect(
    () => () => {
      lastTextId = lastTextField()?.id ?? '';
    },
    [],
  );
  useEffect(() => {
    if (!isReturn) return;
    const text = store.getState().navigation.showPeoplePanel
      ? document.querySelector<HTMLElement>(`#${leftColumnId} input`)
      : document.getElementById(lastTextId);
    if (text?.isContentEditable) placeCaretAtEnd(text);
    else text?.focus();
  }, [isReturn, leftColumnId]);
}
