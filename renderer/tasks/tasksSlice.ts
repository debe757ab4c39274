import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export interface TasksConfig {
  enabled: boolean;
  canCreate: boolean;
  priorityEnabled: boolean;
  priorities: string[];
  categories: string[];
}

export const MOST_TITLE_CHARS = 255;

/** The initial content of a new task. */
export interface TaskDraft {
  title: string;
  description: string;
  /** The room and ID of the chat message from which the task is created. */
  roomId: number | string | null;
  messageId: number | string | null;
}

/** What the user has typed into the form for a new task. Missing values are empty strings. */
export interface TaskInput {
  title: string;
  description: string;
  dueOn: string;
  dueTime: string;
  priority: string;
  category: string;
}

interface WrittenTask {
  draft: TaskDraft;
  idempotencyKey: string;
  /** What the user had typed before the app was restarted. */
  input?: TaskInput;
}

interface TaskComposer {
  open: boolean;
  draft: TaskDraft | null;
  input: TaskInput | null;
  submitting: boolean;
  errorKey: string | null;
  idempotencyKey: string | null;
}

interface TasksState {
  config: TasksConfig | null;
  /** "unsupported" means that the server is too old for tasks. */
  configStatus: 'idle' | 'loading' | 'ready' | 'unsupported' | 'failed';
  composer: TaskComposer;
}

const closedComposer: TaskComposer = {
  open: false,
  draft: null,
  input: null,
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
    tasksConfigFailed: (state) => {
      state.configStatus = 'failed';
    },
    taskComposerOpened: (state, { payload }: PayloadAction<WrittenTask>) => {
      state.composer = { ...closedComposer, ...payload, open: true };
    },
    taskComposerClosed: (state) => {
      state.composer = closedComposer;
    },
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
