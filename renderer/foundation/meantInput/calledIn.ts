import { isWithin } from '../../../common/isWithin';
import { clearTheWay, isPageCovered } from '../dialogs/useIsTopDialog';
import { endWriting } from './writing';

/** Milliseconds after a click outside the window in which the system should have brought the window to the front. */
const ARRIVAL_MS = 3000;

let calledAt = Number.NEGATIVE_INFINITY;

/**
 * Called when the user has clicked something outside the window, such as the notification of a message. Closes dialogs
 * that only show something, and lets the chat take the focus. Otherwise an open image could cover the message.
 */
export function callIn(): void {
  endWriting();
  clearTheWay();
  calledAt = Date.now();
}

/** True when the user has just come to see something specific. Views that open by themselves must not cover it. */
export const wasJustCalledIn = (): boolean => isWithin(ARRIVAL_MS, calledAt);

/** True when the user has come to see something that a dialog covers. They see it when the dialog has closed. */
export const wasCalledBehindDialog = (): boolean => wasJustCalledIn() && isPageCovered();
