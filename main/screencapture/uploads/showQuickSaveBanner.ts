import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { captureMainWindow } from '../captureHost';
import { canShowNotice, showNotice } from '../showNotice';
import { raiseWindow } from '../windows/raiseWindow';
import { type QuickSaveOutcome, quickSaveTexts } from './quickSaveNotice';

/** For an outcome that the upload toast can't show. */
export function showQuickSaveBanner(notice: QuickSaveOutcome): void {
  const supported = canShowNotice();
  const { title, body } = quickSaveTexts(notice);
  hostLog.info('[recorder] quick-save outcome → native banner', {
    phase: notice.phase,
    ...('kind' in notice && { kind: notice.kind }),
    supported,
  });
  if (!supported) return;
  try {
    showNotice({
      title: hostTranslator.__(title),
      body: hostTranslator.__(body),
      onClick: () => raiseWindow(captureMainWindow()),
    });
  } catch (error) {
    hostLog.error('[recorder] quick-save banner failed', error);
  }
}
