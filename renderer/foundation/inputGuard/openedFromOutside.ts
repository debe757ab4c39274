import { isWithin } from '../../../common/isWithin';
import { closeCoveringDialogs, isPageCovered } from '../dialogs/useIsTopDialog';
import { endWriting } from './writing';

/** Milliseconds that the system can take to show the window after the user has clicked a notification. */
const ARRIVAL_MS = 3000;

let calledAt = Number.NEGATIVE_INFINITY;

/**
 * Called when the user has opened something from outside the window, for example with a notification. Closes images and
 * similar dialogs, which could cover the opened view, and lets this view take the focus. A video that plays in full
 * screen would cover it too.
 */
export function handleOpenFromOutside(): void {
  endWriting();
  closeCoveringDialogs();
  if (document.fullscreenElement) void document.exitFullscreen();
  calledAt = Date.now();
}

/**
 * True for a few seconds after the user has opened something from outside the window, for example with a notification.
 * Views that open by themselves must not cover it.
 */
export const wasOpenedFromOutside = (): boolean => isWithin(ARRIVAL_MS, calledAt);

/** True when the user has just clicked a notification, but a dialog still covers its message. */
export const wasOpenedBehindDialog = (): boolean => wasOpenedFromOutside() && isPageCovered();
