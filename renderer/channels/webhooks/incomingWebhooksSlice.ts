/*
 * Holds everything the webhooks dialog shows, for one channel at a time. Opening or closing the
 * dialog resets it all, so nothing is carried from one channel to the next. Loading, adding and
 * revoking each have their own progress and error fields, so one can fail without hiding the state
 * of the others. Each of them begins with a "started" action that clears its old error and ends
 * with a success or failure action.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export interface IncomingWebhook {
  id: number;
  name: string;
  /** The end of the address. The full address is only sent when the webhook is created. */
  urlHint: string | null;
  createdByName: string | null;
  createdAt: number | null;
  lastUsedAt: number | null;
}

interface WebhooksChannel {
  chatId: string;
  roomId: number;
  name: string;
}

export interface IncomingWebhooksState {
  /** The dialog's channel. Null when the dialog is closed. */
  open: WebhooksChannel | null;
  /**
   * Is "idle" only between opening and the first load. A later load sets it back to "loading"
   * while the rows stay.
   */
  status: 'idle' | 'loading' | 'ready' | 'failed';
  loadError: string | null;
  /**
   * Starts as true, but the modal shows its warning only once status is "ready".
   */
  enabled: boolean;
  canAdd: boolean;
  webhooks: IncomingWebhook[];
  adding: boolean;
  addError: string | null;
  /** A new webhook, whose address is shown only once. */
  created: { webhook: IncomingWebhook; url: string } | null;
  /**
   * The webhook whose revocation is running. While it is set, no other one can be started.
   */
  revokingId: number | null;
  revokeError: string | null;
}

const initialState: IncomingWebhooksState = {
  open: null,
  status: 'idle',
  loadError: null,
  enabled: true,
  canAdd: false,
  webhooks: [],
  adding: false,
  addError: null,
  created: null,
  revokingId: null,
  revokeError: null,
};

const slice = createSlice({
  name: 'incomingWebhooks',
  initialState,
  reducers: {
    // Builds on initialState and ignores the old state, so the rows, errors and address of the
    // previous channel disappear.
    webhooksDialogOpened: (_state, { payload }: PayloadAction<WebhooksChannel>) => ({
      ...initialState,
      open: payload,
    }),
    webhooksDialogClosed: () => initialState,
    webhooksLoadStarted: (state) => {
      state.status = 'loading';
      state.loadError = null;
    },
    // Replaces only these three fields and the status. An address in created therefore stays
    // visible when the list is loaded again.
    webhooksLoaded: (
      state,
      { payload }: PayloadAction<Pick<IncomingWebhooksState, 'enabled' | 'canAdd' | 'webhooks'>>,
    ) => ({ ...state, status: 'ready', ...payload }),
    // The rows loaded earlier are kept, so a failed reload doesn't empty the list.
    webhooksLoadFailed: (state, { payload }: PayloadAction<string>) => {
      state.status = 'failed';
      state.loadError = payload;
    },
    webhookAddStarted: (state) => {
      state.adding = true;
      state.addError = null;
    },
    webhookAdded: (state, { payload }: PayloadAction<{ webhook: IncomingWebhook; url: string }>) => {
      state.adding = false;
      state.created = payload;
      // The new webhook comes first. An entry with the same id is taken out, since the rows use
      // the id as their key and it must be unique.
      state.webhooks = [payload.webhook, ...state.webhooks.filter(({ id }) => id !== payload.webhook.id)];
    },
    // Also used for a name that is refused before webhookAddStarted, when adding is already false.
    webhookAddFailed: (state, { payload }: PayloadAction<string>) => {
      state.adding = false;
      state.addError = payload;
    },
    webhookUrlDismissed: (state) => {
      state.created = null;
    },
    webhookRevokeStarted: (state, { payload }: PayloadAction<number>) => {
      state.revokingId = payload;
      state.revokeError = null;
    },
    webhookRevoked: (state, { payload }: PayloadAction<number>) => {
      state.revokingId = null;
      state.webhooks = state.webhooks.filter(({ id }) => id !== payload);
      // The address of a revoked webhook must not be offered for copying. If another webhook was
      // revoked, the address stays.
      if (state.created?.webhook.id === payload) state.created = null;
    },
    webhookRevokeFailed: (state, { payload }: PayloadAction<string>) => {
      state.revokingId = null;
      state.revokeError = payload;
    },
  },
});

export const incomingWebhooksReducer = slice.reducer;
export const {
  webhooksDialogOpened,
  webhooksDialogClosed,
  webhooksLoadStarted,
  webhooksLoaded,
  webhooksLoadFailed,
  webhookAddStarted,
  webhookAdded,
  webhookAddFailed,
  webhookUrlDismissed,
  webhookRevokeStarted,
  webhookRevoked,
  webhookRevokeFailed,
} = slice.actions;
