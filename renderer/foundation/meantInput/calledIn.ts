import { isWithin } from '../../../common/isWithin';
import { clearTheWay, isPageCovered } from '../dialogs/useIsTopDialog';
import { endWriting } from './writing';

/** Milliseconds after a click outside the window in which the system should have brought the window to the front. */
const ARRIVAL_MS = 3000;

let calledAt = Number.NEGATIVE_INFINITY;

/**
 * Called when the user has clicked something outside the window, such as the notification of a message. Closes images
 * and similar dialogs, which could cover the message, and lets the chat take the focus.
 */
export function callIn(): void {
  endWriting();
  clearTheWay();
  calledAt = Date.now();
}

/**
 * True when the user has just clicked a notification, for example, to see its message. Views that open by themselves
 * must not cover the message.
 */
export const wasJustCalledIn = (): boolean => isWithin(ARRIVAL_MS, calledAt);

/** True when the user has come to see something that a dialog covers. They see it when the dialog has closed. */
export const wasCalledBehindDialog = (): boolean => wasJustCalledIn() && isPageCovered();
