/*
 * Keeps the drive's state in step with the one item the user has opened: its details, preview,
 * dialog and access data. Starting a read stores a request ID in the state, and the result is
 * applied only while that same ID is still stored, so a slow answer for an earlier item can't
 * replace the current one. Access readings are also tied to a generation and tracked by kind,
 * which lets several run side by side. Failures end up either in the preview's own error or in the
 * shared `actionError`.
 */
import type { PayloadAction } from '@reduxjs/toolkit';
import type { DrivePreview } from '../../../server/apiSchemas/drive';
import {
  clearAccessData,
  clearPreview,
  type DriveAccessData,
  type DriveAccessList,
  type DriveDialog,
  type DriveItem,
  type DriveRequestKind,
  type DriveState,
} from '../driveState';

interface OpenedItem {
  item: DriveItem;
  requestId: string;
  /** Shows the details pane. Default: true. */
  reveal?: boolean;
  /** Opens the preview together with the details. */
  preview?: boolean;
}

interface AccessReading {
  generation: number;
  kind: DriveAccessList;
  requestId: string;
}

interface Failed {
  requestId: string;
  message: string;
}

/**
 * The ID alone isn't enough: a result that arrives after the preview was closed must not fill it
 * again.
 */
const isAwaitedPreview = (state: DriveState, requestId: string) =>
  state.previewOpen && state.previewRequest === requestId;

/** Reducers for the item in the details pane, with its preview, dialogs, members, links and versions. */
export const itemReducers = {
  detailStarted(state: DriveState, { payload }: PayloadAction<OpenedItem>) {
    const { item, requestId, reveal = true, preview = false } = payload;
    // The helpers run before the assignments, so what they reset can't overwrite the values for
    // the new item.
    clearAccessData(state);
    clearPreview(state);
    Object.assign(state, { detail: item, detailVisible: reveal, detailRequest: requestId, detailLoading: true });
    Object.assign(state, { previewOpen: preview, previewLoading: preview, actionError: null });
  },
  detailLoaded(state: DriveState, { payload }: PayloadAction<{ requestId: string; item: DriveItem }>) {
    if (payload.requestId !== state.detailRequest) return;
    Object.assign(state, { detail: payload.item, detailLoading: false });
  },
  detailFailed(state: DriveState, { payload }: PayloadAction<Failed>) {
    if (payload.requestId !== state.detailRequest) return;
    state.detailLoading = false;
    // With an open preview, the message appears there and `detail` keeps the item. Otherwise the
    // details close and the error becomes an action error, with "items" recorded as the failed
    // request.
    if (state.previewOpen) {
      Object.assign(state, { previewLoading: false, previewError: payload.message });
      return;
    }
    clearPreview(state);
    Object.assign(state, { detail: null, actionError: payload.message, failedRequest: 'items' });
  },
  closeDetails(state: DriveState) {
    clearAccessData(state);
    clearPreview(state);
    Object.assign(state, { detail: null, detailRequest: '', detailLoading: false });
  },
  previewStarted(state: DriveState, { payload: previewRequest }: PayloadAction<string>) {
    Object.assign(state, { previewOpen: true, previewLoading: true, previewRequest, previewError: null });
  },
  previewLoaded(state: DriveState, { payload }: PayloadAction<{ requestId: string; preview: DrivePreview }>) {
    if (!isAwaitedPreview(state, payload.requestId)) return;
    Object.assign(state, { preview: payload.preview, previewLoading: false });
  },
  previewFailed(state: DriveState, { payload }: PayloadAction<Failed>) {
    if (!isAwaitedPreview(state, payload.requestId)) return;
    Object.assign(state, { previewLoading: false, previewError: payload.message });
  },
  previewClosed: (state: DriveState) => clearPreview(state),
  dialogChanged(state: DriveState, { payload: dialog }: PayloadAction<DriveDialog | null>) {
    clearAccessData(state);
    Object.assign(state, { dialog, actionError: null });
  },
  actionStarted(state: DriveState) {
    Object.assign(state, { busy: true, actionError: null });
  },
  actionFinished(state: DriveState) {
    state.busy = false;
  },
  // Resets `failedRequest`, because a failed action is not a failed read. `requestFailed` records
  // which read failed instead.
  actionFailed(state: DriveState, { payload: actionError }: PayloadAction<string>) {
    Object.assign(state, { busy: false, actionError, failedRequest: null });
  },
  requestFailed(state: DriveState, { payload }: PayloadAction<{ reading: DriveRequestKind | null; message: string }>) {
    Object.assign(state, { actionError: payload.message, failedRequest: payload.reading });
  },
  /**
   * Clears the error of an earlier action. Doesn't set `busy`, which would block the dialogs, for example during a
   * download.
   */
  actionErrorCleared(state: DriveState) {
    state.actionError = null;
  },
  accessStarted(state: DriveState, { payload }: PayloadAction<AccessReading>) {
    // A reading of an older generation is ignored. Within a generation, a second reading of the
    // same kind replaces the stored ID, so the first one no longer counts when it finishes.
    if (payload.generation !== state.accessGeneration) return;
    state.accessRequests[payload.kind] = payload.requestId;
    state.accessLoading = true;
  },
  accessFinished(state: DriveState, { payload: { generation, kind, requestId } }: PayloadAction<AccessReading>) {
    if (generation !== state.accessGeneration || state.accessRequests[kind] !== requestId) return;
    delete state.accessRequests[kind];
    // With two kinds under way, finishing one leaves one key and loading stays true. It turns
    // false when the last key is gone.
    state.accessLoading = Object.keys(state.accessRequests).length > 0;
  },
  accessChanged(state: DriveState, { payload }: PayloadAction<Partial<DriveAccessData>>) {
    Object.assign(state, payload);
  },
};
