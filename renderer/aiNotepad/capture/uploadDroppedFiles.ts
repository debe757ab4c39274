/*
 * Uploads dropped files one after another, choosing the kind of each file from its type.
 * Unsupported files are skipped with a message, and the others go through `uploadAudioAsync`,
 * which leaves its outcome in the store. The loop reads that outcome before it starts the next
 * file, so the uploads must not run in parallel.
 */
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { selectNotepadConfig } from '../notepadSelectors';
import { DEFAULT_LIMIT_MB } from './noteFileTypes';
import { uploadAudioAsync } from './uploadAudioAsync';
import { uploadErrorText, uploadKindOfFile } from './uploadKinds';

export const uploadDroppedFiles =
  (files: readonly File[], notebookId: Id | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().navigation.isOnline === false) {
      showToast('ai_notepad_offline_action_hint', 'error');
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    for (const file of files) {
      const sourceType = uploadKindOfFile(file);
      if (!sourceType) {
        showToast(translateFormat('ai_notepad_drop_unsupported', { name: file.name }), 'error');
        continue;
      }
      // Null is left out, because `uploadAudioAsync` treats null and undefined differently: on a
      // retry, null would move the existing note, while undefined leaves it in its notebook.
      await dispatch(uploadAudioAsync(file, { sourceType, ...(notebookId !== null && { notebookId }) }));
      // Otherwise, the next user would get the remaining files.
      if (!stillSignedIn()) return;
      const { phase, reason } = getState().aiNotepad.capture.upload;
      const hasFailed = phase === 'failed' || phase === 'preflight_rejected';
      // The capture bar shows the failure only until the next upload begins.
      if (hasFailed && file !== files.at(-1)) {
        // If the second of three files fails, it gets a message here. A failure of the third stays
        // visible in the capture bar.
        const limitMb = selectNotepadConfig(getState())?.max_upload_size_mb ?? DEFAULT_LIMIT_MB;
        showToast(`${file.name}: ${uploadErrorText(reason, limitMb, sourceType)}`, 'error');
      }
    }
  };
