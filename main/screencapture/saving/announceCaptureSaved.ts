import { basename } from 'node:path';
import { shell } from 'electron';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { CaptureKind } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { captureMainWindow } from '../captureHost';
import { capturedOnScreen, openEditorCount } from '../editor/editorWindows';
import { canShowNotice, showNotice } from '../showNotice';

interface NoticeFacts {
  /** True when the app was in front when the capture began, and still was when the editor opened. */
  beganOnScreen: boolean;
  otherEditorsOpen: boolean;
  hasMainWindow: boolean;
  canNotify: boolean;
}

/**
 * Decides how to tell the user that a capture was saved: with a toast if they are looking at the main window, otherwise
 * with a system notification. Null if neither is possible.
 */
export function noticeChannel(facts: NoticeFacts): 'toast' | 'notification' | null {
  const looksAtUs = facts.beganOnScreen && !facts.otherEditorsOpen;
  if (looksAtUs && facts.hasMainWindow) return 'toast';
  if (facts.canNotify) return 'notification';
  return facts.hasMainWindow ? 'toast' : null;
}

/** Tells the user that a capture was saved. A click shows the file in its folder. */
export function announceCaptureSaved(senderPageId: number, kind: CaptureKind, savedPath: string): void {
  if (!savedPath) return;
  const main = captureMainWindow();
  const channel = noticeChannel({
    beganOnScreen: capturedOnScreen(senderPageId),
    otherEditorsOpen: openEditorCount() > 1,
    hasMainWindow: main !== null,
    canNotify: canShowNotice(),
  });
  hostLog.info('[screencapture] capture saved — announcing', { kind, channel });
  if (channel === 'notification') notify(kind, savedPath);
  if (channel !== 'toast') return;
  try {
    main?.webContents.send(channels.captureSavedNotice, { kind, savedPath });
  } catch (error) {
    hostLog.warn('[screencapture] save toast failed', error);
  }
}

function notify(kind: CaptureKind, savedPath: string): void {
  const title = kind === 'video' ? 'clips_clip_saved' : 'clips_screenshot_saved';
  const way = process.platform === 'darwin' ? 'recorder_show_in_finder' : 'recorder_show_in_folder';
  try {
    showNotice({
      title: hostTranslator.__(title),
      body: `${basename(savedPath)}\n${hostTranslator.__(way)}`,
      onClick: () => reveal(savedPath),
    });
  } catch (error) {
    hostLog.warn('[screencapture] save notification failed', error);
  }
}

function reveal(savedPath: string): void {
  try {
    shell.showItemInFolder(savedPath);
  } catch (error) {
    hostLog.warn('[screencapture] reveal-on-click failed', error);
  }
}
