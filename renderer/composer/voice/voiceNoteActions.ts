import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { microphoneFailure } from '../../foundation/utils/microphoneFailure';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { sendVoiceNote } from '../../server/chatService/composerExtras';
import { postOrFind } from '../../server/lostResponses/postOrFind';
import { requireResponse } from '../../server/requireResponse';
import { voicePhaseChanged, voiceTicked } from '../composerSlice';
import { findPosted, newestKnown } from '../send/findPosted';
import { ingestCreatedMessage } from '../send/messageByServerId';
import { currentAccountKey } from '../unsent/composerDb';
import { deleteSavedVoiceNote, loadSavedVoiceNote, type SavedVoiceNote, saveVoiceNote } from './savedVoiceNote';
import { type RecordedNote, startRecording, type VoiceRecording } from './voiceRecorder';

const TICK_MS = 250;
/** Interval at which a running recording is stored, so that a crash loses only a few seconds. */
const KEEP_MS = 3000;

/** There is only one voice note at a time. These variables hold the parts that can't be in the Redux store. */
let recording: VoiceRecording | null = null;
let ticker: ReturnType<typeof setInterval> | undefined;
let saveTimer: ReturnType<typeof setInterval> | undefined;
let note: RecordedNote | null = null;
let previewUrl: string | null = null;
/**
 * Data that is stored together with the audio: the user, the chat, and whether the note may have reached the server.
 */
let facts: Omit<SavedVoiceNote, keyof RecordedNote> | null = null;
/**
 * Changes when a recording starts or a note is discarded. After an `await`, a function compares this number to find out
 * whether its note still exists.
 */
let generation = 0;

function dropNote(): void {
  if (previewUrl) URL.revokeObjectURL(previewUrl);
  previewUrl = null;
  note = null;
}

function saveCurrentNote(): void {
  const spoken = note ?? recording?.soFar();
  if (spoken && facts) void saveVoiceNote({ ...spoken, ...facts });
}

function endRecording(): VoiceRecording | null {
  clearInterval(ticker);
  clearInterval(saveTimer);
  removeEventListener('pagehide', saveCurrentNote);
  const running = recording;
  recording = null;
  return running;
}

/** Stops the recording and removes the note from memory, but not from disk. */
export function resetVoiceNote(): void {
  generation += 1;
  endRecording()?.cancel();
  dropNote();
  facts = null;
}
// At sign-out, an unsent note is stored on disk until the same user signs in again.
atSessionEnd(() => {
  saveCurrentNote();
  resetVoiceNote();
});

/** Called when the note was sent or discarded. Also deletes the copy on disk. */
function forgetNote(): void {
  if (facts) void deleteSavedVoiceNote(facts.account);
  resetVoiceNote();
}

export function voiceNotePreviewUrl(): string | null {
  if (note) previewUrl ??= URL.createObjectURL(note.audio);
  return previewUrl;
}

interface VoiceNotePlace {
  chatId: string | null | undefined;
  roomId: number | null | undefined;
  /** Server ID of the thread's first message, for a note in a thread. */
  threadRootId?: number | null;
}

export const startVoiceNoteAsync =
  ({ chatId, roomId, threadRootId = null }: VoiceNotePlace): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const phase = () => getState().composer.voice.phase;
    if (!chatId || typeof roomId !== 'number' || phase() !== 'idle') return false;
    dropNote();
    generation += 1;
    const startedIn = generation;
    const chatName = getState().chats.byId.get(chatId)?.name ?? '';
    const place = { chatId, chatName, roomId, threadRootId };
    dispatch(voicePhaseChanged({ phase: 'starting', ...place, durationMs: 0 }));
    let started: VoiceRecording;
    const stop = (error?: string) => {
      if (recording === started) void dispatch(stopVoiceNoteAsync({ error }));
    };
    try {
      started = await startRecording({
        onLimit: () => stop(),
        onMicrophoneGone: () => stop(translator.__('chat_voice_mic_gone')),
      });
    } catch (failure) {
      log.warn('[composer/voice-start]', describeFailure(failure));
      const error = translator.__(microphoneFailure(failure) ?? 'chat_voice_failed');
      if (generation === startedIn) dispatch(voicePhaseChanged({ phase: 'idle', error }));
      return false;
    }
    if (generation !== startedIn || phase() !== 'starting') {
      started.cancel();
      return false;
    }
    recording = started;
    const account = currentAccountKey();
    facts = account ? { account, place } : null;
    saveTimer = setInterval(saveCurrentNote, KEEP_MS);
    addEventListener('pagehide', saveCurrentNote);
    dispatch(voicePhaseChanged({ phase: 'recording' }));
    ticker = setInterval(() => dispatch(voiceTicked(started.elapsedMs())), TICK_MS);
    return true;
  };

/**
 * Stops the recording and keeps the note, unless it is too short. `error` is shown to the user, for example when the
 * microphone was disconnected.
 */
export const stopVoiceNoteAsync =
  ({ error }: { error?: string } = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (getState().composer.voice.phase !== 'recording') return false;
    const running = endRecording();
    if (!running) return false;
    const startedIn = generation;
    const recorded = await running.stop().catch((failure) => {
      log.warn('[composer/voice-stop]', describeFailure(failure));
      return null;
    });
    // If the note was discarded while the recorder was stopping, it must not be stored.
    if (generation !== startedIn) return false;
    note = recorded;
    if (recorded) saveCurrentNote();
    else forgetNote();
    const end = recorded
      ? ({ phase: 'recorded', durationMs: recorded.durationMs } as const)
      : { phase: 'idle' as const };
    dispatch(voicePhaseChanged({ ...end, error }));
    return recorded !== null;
  };

export const cancelVoiceNote = (): AppThunk => (dispatch, getState) => {
  if (getState().composer.voice.phase === 'sending') return;
  forgetNote();
  dispatch(voicePhaseChanged({ phase: 'idle' }));
};

/** Restores a voice note that the user had not sent before a restart or sign-out. */
export const restoreVoiceNote = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const account = currentAccountKey();
  const isFree = () => getState().composer.voice.phase === 'idle' && recording === null;
  if (!account || !isFree()) return;
  const startedIn = generation;
  const stillSignedIn = whileSignedIn(getState);
  const kept = await loadSavedVoiceNote(account);
  if (!kept || generation !== startedIn || !isFree() || !stillSignedIn()) return;
  const { audio, durationMs, mimeType, ...rest } = kept;
  generation += 1;
  note = { audio, durationMs, mimeType };
  facts = rest;
  dispatch(voicePhaseChanged({ phase: 'recorded', ...rest.place, durationMs }));
};

/**
 * Called when a composer is closed. Stops its recording, because the "Stop" button is no longer visible. The recorded
 * voice note is kept.
 */
export const cancelVoiceRecordingFor =
  ({ threadRootId = null }: { threadRootId?: number | null } = {}): AppThunk =>
  (dispatch, getState) => {
    const { voice } = getState().composer;
    if (voice.threadRootId !== threadRootId) return;
    if (voice.phase === 'starting') dispatch(cancelVoiceNote());
    if (voice.phase === 'recording') void dispatch(stopVoiceNoteAsync());
  };

interface VoiceNoteReply {
  /** Server ID of the message that the note replies to. */
  parentMessageId?: number | null;
  alsoSendToChannel?: boolean;
}

export const sendVoiceNoteAsync =
  ({ parentMessageId, alsoSendToChannel = false }: VoiceNoteReply = {}): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { phase, roomId } = getState().composer.voice;
    if (phase !== 'recorded' || !note || roomId === null) return false;
    const { audio, durationMs } = note;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(voicePhaseChanged({ phase: 'sending' }));
    try {
      const message = await postOrFind({
        key: `voice note ${generation}`,
        isWanted: stillSignedIn,
        earlier: facts?.sentAfter,
        known() {
          const known = newestKnown(getState(), roomId);
          if (facts) facts = { ...facts, sentAfter: known };
          saveCurrentNote();
          return known;
        },
        find: (known) =>
          dispatch(
            findPosted(roomId, known, ({ attachments }) =>
              eachOf(attachments, (file) => (isPayload(file) ? file.byte_size : null)).includes(audio.size),
            ),
          ),
        async post() {
          const given = { audio, durationMs, parentMessageId, alsoSendToChannel };
          return requireResponse(await sendVoiceNote(getState().auth.sessionId, roomId, given)).message;
        },
      });
      if (!stillSignedIn()) return false;
      dispatch(ingestCreatedMessage(roomId, message));
      forgetNote();
      dispatch(voicePhaseChanged({ phase: 'idle' }));
      return true;
    } catch (failure) {
      log.warn('[composer/voice-send]', describeFailure(failure));
      const error = toServerRefusal(failure).message ?? translator.__('chat_voice_send_failed');
      if (stillSignedIn()) dispatch(voicePhaseChanged({ phase: 'recorded', error }));
      return false;
    }
  };
