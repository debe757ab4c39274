import type { CaptureKind } from '../../common/captureRecords';
import { log } from '../foundation/log/log';
import { platform } from '../foundation/platform/platform';
import { hideToast, showToast } from '../foundation/utils/showToast';

export interface SavedCaptureNotice {
  kind: CaptureKind;
  savedPath?: string;
}

const WITH_BUTTON_MS = 6000;

/** Translation key of the text “Show in folder”. On macOS, the text mentions the Finder. */
export const showInFolderKey = (): string =>
  platform.env.isMac ? 'recorder_show_in_finder' : 'recorder_show_in_folder';

function reveal(path: string): void {
  try {
    platform.shell.showItemInFolder(path);
  } catch (failure) {
    log.error('[captureSavedToast/reveal]', failure);
  }
}

/** Returns a button for a toast. The button shows the file in its folder. */
export const showInFolder = (path: string) => ({ label: showInFolderKey(), onClick: () => reveal(path) });

let lastToast = '';

export function captureSavedToast({ kind, savedPath }: SavedCaptureNotice): void {
  const text = kind === 'video' ? 'clips_clip_saved' : 'clips_screenshot_saved';
  if (!savedPath) {
    showToast(text, 'success');
    return;
  }
  // Otherwise, the toasts of all captures would cover the window when the user returns to it.
  hideToast(lastToast);
  lastToast = showToast(text, 'success', { autoClose: WITH_BUTTON_MS, action: showInFolder(savedPath) });
}
