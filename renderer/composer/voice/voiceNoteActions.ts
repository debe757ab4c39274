import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { microphoneFailure } from '../../foundation/utils/microphoneFailure';
import { answered } from '../../server/answered';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { sendVoiceNote } from '../../server/chatService/composerExtras';
import { postOrFind } from '../../server/lostAnswers/postOrFind';
import { voicePhaseChanged, voiceTicked } from '../composerSlice';
import { keptAccount } from '../kept/keptDb';
import { findPosted, newestKnown } from '../send/findPosted';
import { ingestCreatedMessage } from '../send/messageByServerId';
import { forgetVoiceNote, type KeptVoiceNote, keepVoiceNote, readVoiceNote } from './keptVoiceNote';
import { type RecordedNote, startRecording, type VoiceRecording } from './voiceRecorder';

const TICK_MS = 250;
/** So much of what is being spoken may go down with the application. */
const KEEP_MS = 3000;

/** The one voice note of the window: what the store can't hold of it. */
let recording: VoiceRecording | null = null;
let ticker: ReturnType<typeof setInterval> | undefined;
let keeper: ReturnType<typeof setInterval> | undefined;
let note: RecordedNote | null = null;
let previewUrl: string | null = null;
/** Whose it is, where it belongs, and whether it may have arrived: what is kept beside the sound. */
let facts: Omit<KeptVoiceNote, keyof RecordedNote> | null = null;
/** Raised at each start and discard, so that a microphone that opens too late is closed again. */
let generation = 0;

function dropNote(): void {
  if (previewUrl) URL.revokeObjectURL(previewUrl);
  previewUrl = null;
  note = null;
}

function keepNote(): void {
  const spoken = note ?? recording?.soFar();
  if (spoken && facts) void keepVoiceNote({ ...spoken, ...facts });
}

function endRecording(): VoiceRecording | null {
  clearInterval(ticker);
  clearInterval(keeper);
  removeEventListener('pagehide', keepNote);
  const running = recording;
  recording = null;
  return running;
}

/** Drops whatever there is of a note; the store is left to its own. */
export function resetVoiceNote(): void {
  generation += 1;
  endRecording()?.cancel();
  dropNote();
  facts = null;
}
// It waits for the same person's next sign-in.
atSessionEnd(() => {
  keepNote();
  resetVoiceNote();
});

/** It was sent, or given up. */
function forgetNote(): void {
  if (facts) void forgetVoiceNote(facts.account);
  resetVoiceNote();
}

/** Where the recorded note can be listened to. */
export function voiceNotePreviewUrl(): string | null {
  if (note) previewUrl ??= URL.createObjectURL(note.audio);
  return previewUrl;
}

interface VoiceNotePlace {
  chatId: string | null | undefined;
  roomId: number | null | undefined;
  /** The first message of the thread that it answers. */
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
    const account = keptAccount();
    facts = account ? { account, place } : null;
    keeper = setInterval(keepNote, KEEP_MS);
    addEventListener('pagehide', keepNote);
    dispatch(voicePhaseChanged({ phase: 'recording' }));
    ticker = setInterval(() => dispatch(voiceTicked(started.elapsedMs())), TICK_MS);
    return true;
  };

/** Ends the recording; `error` says why, when the person did not do it. */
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
    // Discarded while the recorder was ending.
    if (generation !== startedIn) return false;
    note = recorded;
    if (recorded) keepNote();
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

/** Brings back what an earlier page, or an earlier session of the person, has left. */
export const restoreVoiceNote = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const account = keptAccount();
  const isFree = () => getState().composer.voice.phase === 'idle' && recording === null;
  if (!account || !isFree()) return;
  const startedIn = generation;
  const stillSignedIn = whileSignedIn(getState);
  const kept = await readVoiceNote(account);
  if (!kept || generation !== startedIn || !isFree() || !stillSignedIn()) return;
  const { audio, durationMs, mimeType, ...rest } = kept;
  generation += 1;
  note = { audio, durationMs, mimeType };
  facts = rest;
  dispatch(voicePhaseChanged({ phase: 'recorded', ...rest.place, durationMs }));
};

/** For a composer that goes away, where nobody could stop its recording any more: what was spoken stays. */
export const leaveVoiceRecording =
  ({ threadRootId = null }: { threadRootId?: number | null } = {}): AppThunk =>
  (dispatch, getState) => {
    const { voice } = getState().composer;
    if (voice.threadRootId !== threadRootId) return;
    if (voice.phase === 'starting') dispatch(cancelVoiceNote());
    if (voice.phase === 'recording') void dispatch(stopVoiceNoteAsync());
  };

interface VoiceNoteAnswer {
  /** The message that it answers. */
  parentMessageId?: number | null;
  alsoSendToChannel?: boolean;
}

export const sendVoiceNoteAsync =
  ({ parentMessageId, alsoSendToChannel = false }: VoiceNoteAnswer = {}): AppThunk<Promise<boolean>> =>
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
          keepNote();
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
          return answered(await sendVoiceNote(getState().auth.sessionId, roomId, given)).message;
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
