import type { AppThunk } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { uploadAudioAsync } from './uploadAudioAsync';
import { uploadKindOfFile } from './uploadKinds';

export const uploadDroppedFiles =
  (files: readonly File[], notebookId: Id | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().navigation.isOnline === false) {
      showToast('ai_notepad_offline_action_hint', 'error');
      return;
    }
    for (const file of files) {
      const sourceType = uploadKindOfFile(file);
      if (sourceType)
        await dispatch(uploadAudioAsync(file, { sourceType, ...(notebookId !== null && { notebookId }) }));
      else showToast(translateFormat('ai_notepad_drop_unsupported', { name: file.name }), 'error');
    }
  };
