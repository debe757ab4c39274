import { createSlice, isAction, type PayloadAction } from '@reduxjs/toolkit';
import { sendBarActionTypes } from './send/sendBarActionTypes';

export const POLL_MIN_OPTIONS = 2;
export const POLL_MAX_OPTIONS = 10;
export const POLL_QUESTION_MAX_LENGTH = 200;
export const POLL_OPTION_MAX_LENGTH = 200;

/** Minutes after which the backup person is notified of an unconfirmed important message. */
export const BACKUP_WAIT_CHOICES: readonly number[] = [60, 120, 240, 1440];
export const DEFAULT_BACKUP_WAIT_MINUTES = 60;

export interface PickedPerson {
  id: number;
  name: string;
  avatarUrl: string;
}

interface PollDialog {
  chatId: string;
  roomId: number;
  submitting: boolean;
  error: string | null;
}

/** The person to notify if not everyone confirms the next important message of a chat in time. */
export interface BackupChoice {
  person: PickedPerson | null;
  minutes: number;
}

/** State of the dialog that chooses the backup person of a message that was already sent. */
interface BackupDialog extends BackupChoice {
  chatId: string;
  roomId: number;
  serverId: number;
  saving: boolean;
  error: string | null;
}

export type ConfirmKind = 'broadcast' | 'cancel_scheduled' | 'remove_backup';

/** Each question gets a new `token`, so that a late answer to an earlier question has no effect. */
export interface ConfirmQuestion {
  token: number;
  kind: ConfirmKind;
  count?: number;
  name?: string;
}

export interface FormatOffer {
  token: number;
  /** The message as formatted by Ask AI. Null until Ask AI has responded. */
  text: string | null;
}

type VoicePhase = 'idle' | 'starting' | 'recording' | 'recorded' | 'sending';

export interface VoiceNoteState {
  chatId: string | null;
  /**
   * Stored at the start of the recording, because the chat may have been removed by the time the user sends the voice
   * note.
   */
  chatName: string;
  roomId: number | null;
  /** Server ID of the thread's first message, if the voice note belongs to the reply box of a thread. */
  threadRootId: number | null;
  phase: VoicePhase;
  durationMs: number;
  error: string | null;
}

interface SchedulingState {
  submitting: boolean;
  error: string | null;
}

interface ComposerState {
  poll: PollDialog | null;
  pollBusy: number[];
  pollErrors: Record<string, string>;
  backup: Record<string, BackupChoice>;
  backupDialog: BackupDialog | null;
  escalationBusy: number[];
  confirm: ConfirmQuestion | null;
  formatOffer: FormatOffer | null;
  voice: VoiceNoteState;
  /** Keyed by chat, because two drafts can be scheduled simultaneously. */
  scheduling: Record<string, SchedulingState>;
  /**
   * Set when a chat's draft was changed outside its composer. The composer reloads the draft each time `tick` changes.
   */
  draftHandoff?: { chatId: string; tick: number };
}

const noVoice: VoiceNoteState = {
  chatId: null,
  chatName: '',
  roomId: null,
  threadRootId: null,
  phase: 'idle',
  durationMs: 0,
  error: null,
};

const initialState: ComposerState = {
  poll: null,
  pollBusy: [],
  pollErrors: {},
  backup: {},
  backupDialog: null,
  escalationBusy: [],
  confirm: null,
  formatOffer: null,
  voice: noVoice,
  scheduling: {},
};

const withId = (ids: number[], id: number) => (ids.includes(id) ? ids : [...ids, id]);
const withoutId = (ids: number[], id: number) => ids.filter((each) => each !== id);

const slice = createSlice({
  name: 'composer',
  initialState,
  reducers: {
    draftHandedOff: (state, { payload: chatId }: PayloadAction<string>) => {
      state.draftHandoff = { chatId, tick: (state.draftHandoff?.tick ?? 0) + 1 };
    },

    pollDialogOpened: (state, { payload }: PayloadAction<Pick<PollDialog, 'chatId' | 'roomId'>>) => {
      state.poll = { ...payload, submitting: false, error: null };
    },
    pollDialogClosed: (state) => {
      state.poll = null;
    },
    pollSubmitStarted: ({ poll }) => {
      if (poll) Object.assign(poll, { submitting: true, error: null });
    },
    pollSubmitFailed: ({ poll }, { payload: error }: PayloadAction<string>) => {
      if (poll) Object.assign(poll, { submitting: false, error });
    },
    pollBusyStarted: (state, { payload: id }: PayloadAction<number>) => {
      state.pollBusy = withId(state.pollBusy, id);
      delete state.pollErrors[id];
    },
    pollBusyFinished: (
      state,
      { payload: { pollId, error } }: PayloadAction<{ pollId: number; error?: string | null }>,
    ) => {
      state.pollBusy = withoutId(state.pollBusy, pollId);
      if (error) state.pollErrors[pollId] = error;
    },

    backupPersonChosen: (
      { backup },
      { payload: { chatId, person } }: PayloadAction<{ chatId: string; person: PickedPerson | null }>,
    ) => {
      backup[chatId] = { person, minutes: backup[chatId]?.minutes ?? DEFAULT_BACKUP_WAIT_MINUTES };
    },
    backupWaitChosen: (
      { backup },
      { payload: { chatId, minutes } }: PayloadAction<{ chatId: string; minutes: number }>,
    ) => {
      backup[chatId] = { person: backup[chatId]?.person ?? null, minutes };
    },
    backupCleared: ({ backup }, { payload: chatId }: PayloadAction<string>) => {
      delete backup[chatId];
    },
    backupDialogOpened: (
      state,
      {
        payload,
      }: PayloadAction<Pick<BackupDialog, 'chatId' | 'roomId' | 'serverId' | 'person'> & { minutes?: number }>,
    ) => {
      const minutes = payload.minutes ?? DEFAULT_BACKUP_WAIT_MINUTES;
      state.backupDialog = { ...payload, minutes, saving: false, error: null };
    },
    backupDialogChanged: ({ backupDialog }, { payload }: PayloadAction<Partial<BackupChoice>>) => {
      if (!backupDialog) return;
      if (payload.person !== undefined) backupDialog.person = payload.person;
      if (payload.minutes !== undefined) backupDialog.minutes = payload.minutes;
      backupDialog.error = null;
    },
    backupDialogSaving: ({ backupDialog }) => {
      if (backupDialog) Object.assign(backupDialog, { saving: true, error: null });
    },
    backupDialogFailed: ({ backupDialog }, { payload: error }: PayloadAction<string>) => {
      if (backupDialog) Object.assign(backupDialog, { saving: false, error });
    },
    backupDialogClosed: (state) => {
      state.backupDialog = null;
    },
    escalationBusyStarted: (state, { payload: serverId }: PayloadAction<number>) => {
      state.escalationBusy = withId(state.escalationBusy, serverId);
    },
    escalationBusyFinished: (state, { payload: serverId }: PayloadAction<number>) => {
      state.escalationBusy = withoutId(state.escalationBusy, serverId);
    },

    confirmAsked: (state, { payload }: PayloadAction<ConfirmQuestion>) => {
      state.confirm = { ...payload };
    },
    confirmAnswered: (state, { payload: token }: PayloadAction<number>) => {
      if (state.confirm?.token === token) state.confirm = null;
    },
    formatOfferOpened: (state, { payload: token }: PayloadAction<number>) => {
      state.formatOffer = { token, text: null };
    },
    formatOfferReady: ({ formatOffer }, { payload }: PayloadAction<{ token: number; text: string }>) => {
      if (formatOffer?.token === payload.token) formatOffer.text = payload.text;
    },
    formatOfferClosed: (state, { payload: token }: PayloadAction<number>) => {
      if (state.formatOffer?.token === token) state.formatOffer = null;
    },

    voicePhaseChanged: (
      state,
      { payload }: PayloadAction<{ phase: VoicePhase } & Partial<Omit<VoiceNoteState, 'phase'>>>,
    ) => {
      const error = payload.error ?? null;
      if (payload.phase === 'idle') {
        // Keeps `threadRootId`, so that the error is shown in the reply box in which the voice note was recorded.
        state.voice = { ...noVoice, error, threadRootId: error ? state.voice.threadRootId : null };
        return;
      }
      const given = Object.entries(payload).filter(([, value]) => value !== undefined);
      Object.assign(state.voice, Object.fromEntries(given), { error });
    },
    voiceTicked: ({ voice }, { payload: durationMs }: PayloadAction<number>) => {
      if (voice.phase === 'recording') voice.durationMs = durationMs;
    },
    voiceErrorCleared: ({ voice }) => {
      voice.error = null;
    },

    schedulingStarted: (state, { payload: chatId }: PayloadAction<string>) => {
      state.scheduling[chatId] = { submitting: true, error: null };
    },
    schedulingFinished: (
      state,
      { payload: { chatId, error } }: PayloadAction<{ chatId: string; error?: string | null }>,
    ) => {
      state.scheduling[chatId] = { submitting: false, error: error ?? null };
    },
    schedulingErrorCleared: ({ scheduling }, { payload: chatId }: PayloadAction<string>) => {
      if (scheduling[chatId]) scheduling[chatId].error = null;
    },
  },
  extraReducers: (builder) =>
    // Only important messages have a backup person, so the choice is discarded when the message is no longer important.
    builder.addMatcher(isImportantSwitchedOff, (state) => {
      if (Object.keys(state.backup).length > 0) state.backup = {};
    }),
});

function isImportantSwitchedOff(action: unknown): boolean {
  if (!isAction(action)) return false;
  const { type, flag } = action as { type: string; flag?: boolean };
  const isOff = type === sendBarActionTypes.TOGGLE_IS_IMP_MSG && flag === false;
  return isOff || (type === sendBarActionTypes.TOGGLE_IS_READ_RECEIPT && flag === true);
}

export const composerReducer = slice.reducer;
export const {
  draftHandedOff,
  pollDialogOpened,
  pollDialogClosed,
  pollSubmitStarted,
  pollSubmitFailed,
  pollBusyStarted,
  pollBusyFinished,
  backupPersonChosen,
  backupWaitChosen,
  backupCleared,
  backupDialogOpened,
  backupDialogChanged,
  backupDialogSaving,
  backupDialogFailed,
  backupDialogClosed,
  escalationBusyStarted,
  escalationBusyFinished,
  confirmAsked,
  confirmAnswered,
  formatOfferOpened,
  formatOfferReady,
  formatOfferClosed,
  voicePhaseChanged,
  voiceTicked,
  voiceErrorCleared,
  schedulingStarted,
  schedulingFinished,
  schedulingErrorCleared,
} = slice.actions;
