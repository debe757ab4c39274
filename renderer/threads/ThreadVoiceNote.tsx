/*
 * Shows the voice recorder inside a thread, using the voice state that the composer keeps in the
 * store. Mounting restores a saved note, and the strip's buttons dispatch the stop, cancel and
 * send actions. Sending goes through `sendNote`, which adds the thread's ID and the choice to post
 * in the channel too.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectComposerVoice } from '../composer/composerSelectors';
import { voiceErrorCleared } from '../composer/composerSlice';
import { VoiceNoteError } from '../composer/strips/VoiceNoteError';
import { VoiceNoteStrip } from '../composer/strips/VoiceNoteStrip';
import {
  cancelVoiceNote,
  cancelVoiceRecordingFor,
  restoreVoiceNote,
  sendVoiceNoteAsync,
  stopVoiceNoteAsync,
  voiceNotePreviewUrl,
} from '../composer/voice/voiceNoteActions';
import type { AppDispatch, AppThunk } from '../foundation/store/store';
import { setThreadAlsoSend } from './openThreadPanel';
import { selectThreadPanel } from './threadsSelectors';
import type { ThreadPanel } from './threadsSlice';

const sendNote =
  ({ chatId, rootServerId, alsoSend }: ThreadPanel): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Only an explicit `false` forbids posting to the channel. An unknown chat or a missing
    // `canSendIM` counts as allowed.
    const alsoSendToChannel = alsoSend && getState().chats.byId.get(chatId)?.canSendIM !== false;
    const isSent = await dispatch(sendVoiceNoteAsync({ parentMessageId: rootServerId, alsoSendToChannel }));
    // The user may have opened another thread during the request, and that thread's choice must
    // not be reset. After a failure, the choice is kept for the next attempt.
    const isStillOpen = selectThreadPanel(getState())?.rootServerId === rootServerId;
    if (isSent && alsoSendToChannel && isStillOpen) dispatch(setThreadAlsoSend(false));
  };

/** The recorder for a voice reply in the open thread. A recording is kept when the thread is closed. */
export function ThreadVoiceNote({ panel }: { panel: ThreadPanel }) {
  const dispatch = useDispatch<AppDispatch>();
  const voice = useSelector(selectComposerVoice);
  const { rootServerId: threadRootId } = panel;
  useEffect(() => {
    void dispatch(restoreVoiceNote());
    return () => void dispatch(cancelVoiceRecordingFor({ threadRootId }));
  }, [dispatch, threadRootId]);
  // The store has one voice state, so a note that belongs to another place must not appear in this
  // thread.
  if (voice.threadRootId !== threadRootId) return null;
  if (voice.phase === 'idle') {
    return voice.error && <VoiceNoteError message={voice.error} onDismiss={() => dispatch(voiceErrorCleared())} />;
  }
  return (
    <VoiceNoteStrip
      voice={voice}
      previewUrl={voice.phase === 'recorded' ? voiceNotePreviewUrl() : null}
      onStop={() => void dispatch(stopVoiceNoteAsync())}
      onCancel={() => dispatch(cancelVoiceNote())}
      onSend={() => void dispatch(sendNote(panel))}
    />
  );
}
