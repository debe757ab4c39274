import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { isThreadPanelVisible } from '../../threads/threadsSelectors';
import { selectComposerVoice } from '../composerSelectors';
import { voiceErrorCleared } from '../composerSlice';
import { clearReplyMessageBody } from '../send/draftActions';
import {
  cancelVoiceNote,
  sendVoiceNoteAsync,
  stopVoiceNoteAsync,
  voiceNotePreviewUrl,
} from '../voice/voiceNoteActions';
import { VoiceNoteError } from './VoiceNoteError';
import { VoiceNoteStrip } from './VoiceNoteStrip';

/**
 * Sends the voice note to the chat or thread in which it was recorded. If a message is quoted there, the note becomes a
 * reply.
 */
const sendNote = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { chatId, threadRootId } = getState().composer.voice;
  const reply = threadRootId === null ? getState().chats.byId.get(chatId)?.replyMessageBody : null;
  const isSent = await dispatch(sendVoiceNoteAsync({ parentMessageId: threadRootId ?? reply?.serverId ?? null }));
  const isStillOpen = reply && getState().chats.byId.get(chatId)?.replyMessageBody === reply;
  if (isSent && chatId && isStillOpen) dispatch(clearReplyMessageBody(chatId));
};

/** True when the open thread shows the voice note. The main composer then doesn't show it. */
const selectIsInOpenThread = (state: RootState): boolean => {
  const { threadRootId } = state.composer.voice;
  return threadRootId !== null && state.threads.panel?.rootServerId === threadRootId && isThreadPanelVisible(state);
};

/**
 * Shows the voice note in the main composer. It stays visible when the user opens another chat, and then shows where it
 * will be sent.
 */
export function ComposerVoiceNote({ chatId }: { chatId: string }) {
  const dispatch = useDispatch<AppDispatch>();
  const voice = useSelector(selectComposerVoice);
  const isInThread = useSelector(selectIsInOpenThread);
  const name = useSelector(({ chats }: RootState) => chats.byId.get(voice.chatId)?.name ?? voice.chatName);
  if (isInThread) return null;
  if (voice.phase === 'idle') {
    if (!voice.error || voice.threadRootId !== null) return null;
    return <VoiceNoteError key={chatId} message={voice.error} onDismiss={() => dispatch(voiceErrorCleared())} />;
  }
  const placeKey = voice.threadRootId === null ? 'chat_voice_for' : 'chat_voice_for_thread';
  const isHere = voice.chatId === chatId && voice.threadRootId === null;
  return (
    <VoiceNoteStrip
      voice={voice}
      previewUrl={voice.phase === 'recorded' ? voiceNotePreviewUrl() : null}
      place={isHere ? null : fillTemplate(placeKey, { name })}
      onStop={() => void dispatch(stopVoiceNoteAsync())}
      onCancel={() => dispatch(cancelVoiceNote())}
      onSend={() => void dispatch(sendNote())}
    />
  );
}
