import { isWithin } from '../../../common/isWithin';
import { clearTheWay, isPageCovered } from '../dialogs/useIsTopDialog';
import { endWriting } from './writing';

/** The system may take a moment to bring the window to the front. */
const ARRIVAL_MS = 3000;

let calledAt = Number.NEGATIVE_INFINITY;

/** Something outside the window was clicked, such as a notification: it leads the person to what they want to see there. */
export function callIn(): void {
  endWriting();
  clearTheWay();
  calledAt = Date.now();
}

/** Whether the person comes for something of their own. Nothing that opens by itself may cover it. */
export const wasJustCalledIn = (): boolean => isWithin(ARRIVAL_MS, calledAt);

/** They work in a dialog, and what they were called to has opened behind it: they see it once that has gone. */
export const wasCalledBehindDialog = (): boolean => wasJustCalledIn() && isPageCovered();
