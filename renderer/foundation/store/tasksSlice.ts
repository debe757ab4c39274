/*
 * Keeps two separate pieces of state for tasks: the server's configuration with its loading
 * status, and the composer for a single new task. The reducers send no requests. They only record
 * what the dispatching code reports, so a request needs an action for its start and another for
 * its outcome, or the status stays at "loading" and the composer at `submitting`.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export interface TasksConfig {
  enabled: boolean;
  canCreate: boolean;
  priorityEnabled: boolean;
  priorities: unknown[];
  categories: unknown[];
}

interface TaskComposer {
  open: boolean;
  /** The task being written, with the chat message that it comes from. */
  draft: Record<string, unknown> | null;
  submitting: boolean;
  errorKey: string | null;
  idempotencyKey: string | null;
}

interface TasksState {
  config: TasksConfig | null;
  /** "unsupported": the server has no tasks. */
  configStatus: 'idle' | 'loading' | 'ready' | 'unsupported' | 'failed';
  composer: TaskComposer;
}

const closedComposer: TaskComposer = {
  open: false,
  draft: null,
  submitting: false,
  errorKey: null,
  idempotencyKey: null,
};

const initialState: TasksState = { config: null, configStatus: 'idle', composer: closedComposer };

const slice = createSlice({
  name: 'tasks',
  initialState,
  reducers: {
    tasksConfigRequested: (state) => {
      state.configStatus = 'loading';
    },
    tasksConfigLoaded: (state, { payload }: PayloadAction<TasksConfig>) => {
      state.config = payload;
      state.configStatus = 'ready';
    },
    tasksConfigUnsupported: (state) => {
      state.config = null;
      state.configStatus = 'unsupported';
    },
    // Leaves `config` as it was, unlike `tasksConfigUnsupported`, so a configuration from an
    // earlier load can still be there while the status is "failed".
    tasksConfigFailed: (state) => {
      state.configStatus = 'failed';
    },
    taskComposerOpened: (
      state,
      { payload }: PayloadAction<{ draft: Record<string, unknown>; idempotencyKey: string }>,
    ) => {
      // Starts from `closedComposer`, so that an error or a `submitting` flag of the previous task
      // doesn't carry over.
      state.composer = { ...closedComposer, open: true, draft: payload.draft, idempotencyKey: payload.idempotencyKey };
    },
    taskComposerClosed: (state) => {
      state.composer = closedComposer;
    },
    // Touches neither the draft nor the idempotency key, and neither does `taskCreateFailed`. A
    // second attempt therefore finds the same key.
    taskCreateStarted: (state) => {
      state.composer.submitting = true;
      state.composer.errorKey = null;
    },
    taskCreateFailed: (state, { payload }: PayloadAction<string>) => {
      state.composer.submitting = false;
      state.composer.errorKey = payload;
    },
  },
});

export const tasksReducer = slice.reducer;
export const {
  tasksConfigRequested,
  tasksConfigLoaded,
  tasksConfigUnsupported,
  tasksConfigFailed,
  taskComposerOpened,
  taskComposerClosed,
  taskCreateStarted,
  taskCreateFailed,
} = slice.actions;
