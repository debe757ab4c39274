/*
 * Turns the outcome of an upload into translated texts and shows them as a system notification. A
 * click on it raises the main window. If notifications aren't supported or showing one throws, the
 * outcome is only logged.
 */
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { captureMainWindow } from '../captureHost';
import { canShowNotice, showNotice } from '../showNotice';
import { raiseWindow } from '../windows/raiseWindow';
import { type QuickSaveOutcome, quickSaveTexts, translateNotice } from './quickSaveNotice';

/** Shows the result of an upload as a system notification when the toast can't. */
export function showQuickSaveBanner(notice: QuickSaveOutcome): void {
  const supported = canShowNotice();
  const words = translateNotice(quickSaveTexts(notice), notice.id, (key) => hostTranslator.__(key));
  // Logged before `supported` is checked, so that the log has the outcome in either case. A
  // cancelled notice has no `kind`.
  hostLog.info('[recorder] quick-save outcome → native banner', {
    phase: notice.phase,
    ...('kind' in notice && { kind: notice.kind }),
    supported,
  });
  if (!supported) return;
  try {
    showNotice({
      ...words,
      onClick: () => raiseWindow(captureMainWindow()),
    });
  } catch (error) {
    hostLog.error('[recorder] quick-save banner failed', error);
  }
}
