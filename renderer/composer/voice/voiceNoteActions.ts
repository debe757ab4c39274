import { log } from '../../foundation/log/log';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { answered } from '../../server/answered';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { eachOf, isPayload } from '../../server/chatAdapters/valueRules';
import { sendVoiceNote } from '../../server/chatService/composerExtras';
import { postOrFind } from '../../server/lostAnswers/postOrFind';
import { voicePhaseChanged, voiceTicked } from '../composerSlice';
import { findPosted, newestKnown } from '../send/findPosted';
import { ingestCreatedMessage } from '../send/messageByServerId';
import { type RecordedNote, startRecording, type VoiceRecording } from './voiceRecorder';

const TICK_MS = 250;

/** The one voice note of the window: what the store can't hold of it. */
let recording: VoiceRecording | null = null;
let ticker: ReturnType<typeof setInterval> | undefined;
let note: RecordedNote | null = null;
let previewUrl: string | null = null;
/** Raised at each start and discard, so that a microphone that opens too late is closed again. */
let generation = 0;

const startFailures: Record<string, string> = {
  NotAllowedError: 'chat_voice_mic_denied',
  SecurityError: 'chat_voice_mic_denied',
  NotFoundError: 'chat_voice_no_mic',
  OverconstrainedError: 'chat_voice_no_mic',
  NotReadableError: 'chat_voice_mic_busy',
  AbortError: 'chat_voice_mic_busy',
  unsupported: 'chat_voice_unsupported',
};

function dropNote(): void {
  if (previewUrl) URL.revokeObjectURL(previewUrl);
  previewUrl = null;
  note = null;
}

function endRecording(): VoiceRecording | null {
  clearInterval(ticker);
  const running = recording;
  recording = null;
  return running;
}

/** Drops whatever there is of a note; the store is left to its own. */
export function resetVoiceNote(): void {
  generation += 1;
  endRecording()?.cancel();
  dropNote();
}
atSessionEnd(resetVoiceNote);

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
    dispatch(voicePhaseChanged({ phase: 'starting', chatId, chatName, roomId, threadRootId, durationMs: 0 }));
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
      const error = translator.__(startFailures[(failure as Error)?.name] ?? 'chat_voice_failed');
      if (generation === startedIn) dispatch(voicePhaseChanged({ phase: 'idle', error }));
      return false;
    }
    if (generation !== startedIn || phase() !== 'starting') {
      started.cancel();
      return false;
    }
    recording = started;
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
    const end = recorded
      ? ({ phase: 'recorded', durationMs: recorded.durationMs } as const)
      : { phase: 'idle' as const };
    dispatch(voicePhaseChanged({ ...end, error }));
    return recorded !== null;
  };

export const cancelVoiceNote = (): AppThunk => (dispatch, getState) => {
  if (getState().composer.voice.phase === 'sending') return;
  resetVoiceNote();
  dispatch(voicePhaseChanged({ phase: 'idle' }));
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
        known: () => newestKnown(getState(), roomId),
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
      dropNote();
      dispatch(voicePhaseChanged({ phase: 'idle' }));
      return true;
    } catch (failure) {
      log.warn('[composer/voice-send]', describeFailure(failure));
      const error = toServerRefusal(failure).message ?? translator.__('chat_voice_send_failed');
      if (stillSignedIn()) dispatch(voicePhaseChanged({ phase: 'recorded', error }));
      return false;
    }
  };
