/*
 * Keeps the state behind the saved messages and reminders: both lists, the keys of running changes
 * and the dialog for a custom reminder time. A load reports its start and then its rows or its
 * error, and marking a ready list as stale sets it back to 'idle' so that it counts as not loaded.
 * Edits and deletions of messages arrive as shared actions and are matched by message ID, which
 * differs from the ID of the row.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { RootState } from '../../../foundation/store/store';
import { messageOneLineText } from '../../../server/chatAdapters/listRows';
import type { ReminderRow, SavedRow } from '../../../server/chatAdapters/records';
import { messageEditedInViews, messageGoneFromViews } from '../shared/messageInViews';
import { emptyList, type FailedPage, type PagedList, pageFailed, pageStarted, takePage } from '../shared/pagedList';

/**
 * Used both as the limit of the request and to merge the response, so the two can't drift apart.
 */
export const SAVED_PAGE_SIZE = 30;

export interface SavedList extends PagedList<SavedRow> {
  /** Value to send with the request for the next page. Null when there are no older messages. */
  nextBefore: number | null;
}

export interface ReminderList extends Pick<PagedList<ReminderRow>, 'status' | 'rows' | 'error'> {
  /** True when the user has more reminders than the server returns at once. */
  hasMore: boolean;
}

/**
 * Names the message that gets the reminder. `saving` and `error` exclude each other: starting to
 * save clears the error, and a failure ends the saving.
 */
interface ReminderDialog {
  roomId: number;
  serverId: number;
  saving: boolean;
  error: string | null;
}

interface SavedState {
  saved: SavedList;
  reminders: ReminderList;
  busy: string[];
  reminderDialog: ReminderDialog | null;
}

interface LoadedSaved extends Pick<SavedList, 'rows' | 'nextBefore'> {
  more?: boolean;
}

const initialState: SavedState = {
  saved: { ...emptyList, rows: [], nextBefore: null },
  reminders: { status: 'idle', rows: [], hasMore: false, error: null },
  busy: [],
  reminderDialog: null,
};

/**
 * Reminders without a time sort last. Two of them differ by 0, so they keep the order in which
 * they arrived.
 */
const dueTime = ({ remindAt }: ReminderRow): number => remindAt ?? Number.MAX_SAFE_INTEGER;

/**
 * Leaves out `id` and `messageId`, because the emptied row must still be found when the user
 * removes it.
 */
const withoutContent = {
  available: false,
  roomId: null,
  roomKind: null,
  roomName: '',
  authorName: '',
  authorPhoto: null,
  text: '',
  hasAttachments: false,
} satisfies Partial<SavedRow>;

const savedSlice = createSlice({
  name: 'saved',
  initialState,
  reducers: {
    savedLoadStarted({ saved }, { payload }: PayloadAction<{ more?: boolean }>) {
      pageStarted(saved, payload.more);
    },
    savedLoaded({ saved }, { payload: { rows, nextBefore, more } }: PayloadAction<LoadedSaved>) {
      const idOf = ({ id }: SavedRow) => id;
      const isEnd = takePage(saved, rows, { more, pageSize: SAVED_PAGE_SIZE, idOf, placeOf: idOf });
      // A reload of the first page must not move the position for older messages. With rows down
      // to 66 loaded, a new first page of 101 to 72 keeps 66 here; 72 would request known rows
      // again.
      if (isEnd) saved.nextBefore = nextBefore;
    },
    savedLoadFailed({ saved }, { payload }: PayloadAction<FailedPage>) {
      pageFailed(saved, payload);
    },
    savedMessageRemoved({ saved }, { payload: messageId }: PayloadAction<number>) {
      saved.rows = saved.rows.filter((row) => row.messageId !== messageId);
    },

    savedListStale({ saved }) {
      // A load that is running or has failed keeps its status.
      if (saved.status === 'ready') saved.status = 'idle';
    },

    remindersLoadStarted({ reminders }) {
      // Rows that are already there stay visible during a reload, so 'loading' is used just for an
      // empty list. A failed reload follows the same rule and keeps 'ready' next to its error.
      reminders.status = reminders.rows.length > 0 ? 'ready' : 'loading';
      reminders.error = null;
    },
    remindersLoaded({ reminders }, { payload }: PayloadAction<Pick<ReminderList, 'rows' | 'hasMore'>>) {
      reminders.status = 'ready';
      // Sorts a copy, since the array in the action must not be changed. Times of 300, none and
      // 100 become 100, 300 and none.
      reminders.rows = payload.rows.toSorted((one, other) => dueTime(one) - dueTime(other));
      reminders.hasMore = payload.hasMore;
      reminders.error = null;
    },
    remindersLoadFailed({ reminders }, { payload }: PayloadAction<{ error: string | null }>) {
      reminders.status = reminders.rows.length > 0 ? 'ready' : 'failed';
      reminders.error = payload.error;
    },
    reminderRemoved({ reminders }, { payload: id }: PayloadAction<number>) {
      reminders.rows = reminders.rows.filter((row) => row.id !== id);
    },
    remindersStale({ reminders }) {
      if (reminders.status === 'ready') reminders.status = 'idle';
    },

    reminderDialogOpened(state, { payload }: PayloadAction<Pick<ReminderDialog, 'roomId' | 'serverId'>>) {
      state.reminderDialog = { ...payload, saving: false, error: null };
    },
    reminderDialogSaving({ reminderDialog }) {
      // The dialog may have been closed in the meantime. A late result then changes nothing.
      if (reminderDialog) Object.assign(reminderDialog, { saving: true, error: null });
    },
    reminderDialogFailed({ reminderDialog }, { payload: error }: PayloadAction<string>) {
      if (reminderDialog) Object.assign(reminderDialog, { saving: false, error });
    },
    reminderDialogClosed(state) {
      state.reminderDialog = null;
    },

    busyStarted({ busy }, { payload: key }: PayloadAction<string>) {
      if (!busy.includes(key)) busy.push(key);
    },
    busyFinished(state, { payload: key }: PayloadAction<string>) {
      state.busy = state.busy.filter((each) => each !== key);
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(messageEditedInViews, ({ saved, reminders }, { payload: { serverId, body } }) => {
        const text = messageOneLineText({ body });
        // The new array holds the same row objects as the state, so assigning to a row changes the
        // state itself.
        for (const row of [...saved.rows, ...reminders.rows]) {
          // An emptied row is skipped, so a late edit can't bring back the text of a deleted
          // message.
          if (row.messageId === serverId && row.available) row.text = text;
        }
      })
      // A deleted message keeps its row in the list of saved messages, but the row becomes empty.
      .addCase(messageGoneFromViews, ({ saved, reminders }, { payload: serverId }) => {
        for (const row of saved.rows) {
          if (row.messageId === serverId && row.available) Object.assign(row, withoutContent);
        }
        reminders.rows = reminders.rows.filter((row) => row.messageId !== serverId);
      }),
});

export const savedReducer = savedSlice.reducer;
export const savedActions = savedSlice.actions;

export const selectSavedList = ({ saved }: RootState): SavedList => saved.saved;
export const selectReminderList = ({ saved }: RootState): ReminderList => saved.reminders;
export const selectSavedBusy = ({ saved }: RootState): readonly string[] => saved.busy;
export const selectReminderDialog = ({ saved }: RootState): ReminderDialog | null => saved.reminderDialog;
