/*
 * Reads the recording from the server again, checks that it may be downloaded, and then hands its
 * URL over. The desktop app passes it to the main process with a file name and the user's download
 * folder, while other builds open it in a new browser tab.
 */
import { cutText } from '../../../common/cutText';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { getLocalPref } from '../../preferences/localPref';
import { captureExtensionByContentType } from '../captureFileTypes';
import { sessionTokenOf } from '../recorderChecks';
import { recorderErrorMessage } from '../recorderLabels';
import type { Recording } from '../service/recorderRecords';
import { recorderService } from '../service/recorderService';

const LONGEST_NAME = 120;

/**
 * Returns a file name for the recording: its title without forbidden characters, and the extension for its content
 * type.
 */
export function recordingFileName({ id, title, kind, content_type }: Recording): string {
  // For example, "Q3: plan / draft" becomes "Q3 plan draft", because the gaps left by the
  // forbidden characters shrink to one space.
  const whole = title
    .replace(/[\\/:*?"<>|]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  // The cut can fall right after a space, so the name is trimmed again.
  const name = cutText(whole, LONGEST_NAME).trim();
  const extension = captureExtensionByContentType[content_type ?? ''] ?? (kind === 'video' ? 'webm' : 'png');
  // A title such as "???" leaves no name, so a PNG screenshot with ID 5 is saved as
  // "recording-5.png".
  return `${name || `recording-${id}`}.${extension}`;
}

/** Returns true when the download has started. */
export const downloadRecordingAsync =
  (recordingId: number): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    const token = sessionTokenOf(getState);
    if (!token) return false;
    const stillSignedIn = whileSignedIn(getState);
    let recording: Recording;
    try {
      recording = await recorderService.getRecording(token, recordingId);
    } catch (failure) {
      log.error('[recorder/download]', failure);
      if (stillSignedIn()) showToast(recorderErrorMessage(failure) ?? 'recorder_download_failed', 'error');
      return false;
    }
    if (!stillSignedIn()) return false;
    const { url, can_download: canDownload } = recording;
    // Only an explicit false forbids the download. If the server leaves the field out, the URL
    // decides.
    if (canDownload === false || !url) {
      showToast('recorder_download_not_allowed', 'warning');
      return false;
    }
    if (!isDesktopBuild) {
      window.open(url, '_blank', 'noopener');
      return true;
    }
    const fileName = recordingFileName(recording);
    log.info('[recorder/download]', { recordingId, fileName });
    const id = `recorder-${recordingId}`;
    const directory = getLocalPref().downloadFolder;
    platform.ipc.send('downloadFile', { uuid: id, url, fileName, directory, msgId: id });
    // Nothing waits for the file, so the toast and the result only mean that the request was sent.
    showToast('recorder_download_started', 'success');
    return true;
  };
