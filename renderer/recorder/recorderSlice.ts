import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { Recording, RecordingVisibility } from './service/recorderRecords';

export interface RecorderSettings {
  /** Null when the company sets no limit. */
  maxUploadSizeMb: number | null;
  defaultVisibility: RecordingVisibility;
  allowDownloads: boolean;
  publicLinksEnabled: boolean;
  publicLinkMaxDays: number;
  transcriptionEnabled: boolean;
  aiSummaryEnabled: boolean;
}

export interface RecorderPreferences {
  defaultVisibility: RecordingVisibility | null;
  /** The visibility that the user has chosen. It has no effect while the company enforces another one. */
  ownDefaultVisibility: RecordingVisibility | null;
  defaultTranscribe: boolean;
  notifyFirstView: boolean;
  visibilityEnforced: boolean;
}

export interface RecorderCapabilities {
  upload: boolean;
  share: boolean;
  publicLinks: boolean;
  sendToChat: boolean;
  sendToChatGrantsAccess: boolean;
  handoffs: string[];
}

type UploadPhase = 'creating' | 'uploading' | 'finalizing' | 'processing' | 'done' | 'failed' | 'cancelled';
export type UploadFailure = 'auth' | 'network' | 'format' | 'size' | 'too_large' | 'server' | 'timeout';

export interface UploadEntry {
  captureId: string;
  savedPath: string;
  phase: UploadPhase;
  /** Number of bytes that have been uploaded. `total` is the size of the file. */
  loaded: number;
  total: number;
  recordingId?: number;
  visibility?: RecordingVisibility;
  url?: string;
  publicUrl?: string;
  reason?: UploadFailure | 'cancelled';
  /** The server's error message. */
  message?: string;
}

export interface CloudFilter {
  scope: 'all' | 'mine' | 'shared' | 'deleted';
  kind: 'all' | 'video' | 'screenshot';
  sort: 'newest' | 'title';
  query: string;
}

export interface CloudList {
  items: Recording[];
  /** Position at which the next page of recordings begins. Null after the last page. */
  cursor: number | null;
  phase: 'idle' | 'loading' | 'loaded' | 'error';
  filter: CloudFilter;
}

export interface RecordingEngagement {
  plays: number;
  uniqueViewers: number;
  completionRate: number | null;
  commentsCount: number;
}

export interface ChatCardEntry {
  /** "none" means that there is nothing to show, for example because the recording was deleted. */
  status: 'loading' | 'shown' | 'none';
  recording: Recording | null;
  /** Time of the server's last response about this recording. 0 before the first response. */
  readAt: number;
}

export interface RecorderState {
  /** Null while it is unknown whether the user can use the recorder. */
  featureEnabled: boolean | null;
  settings: RecorderSettings | null;
  preferences: RecorderPreferences | null;
  capabilities: RecorderCapabilities | null;
  uploads: Record<string, UploadEntry>;
  cloud: CloudList;
  engagement: Record<number, RecordingEngagement>;
  chatCards: Record<number, ChatCardEntry>;
  /** The recording that the library should open. */
  viewerRequestedFor: number | null;
  /** True after the app has subscribed to the recorder's push channel. */
  realtime: boolean;
}

const initialState = (): RecorderState => ({
  featureEnabled: null,
  settings: null,
  preferences: null,
  capabilities: null,
  uploads: {},
  cloud: {
    items: [],
    cursor: null,
    phase: 'idle',
    filter: { scope: 'all', kind: 'all', sort: 'newest', query: '' },
  },
  engagement: {},
  chatCards: {},
  viewerRequestedFor: null,
  realtime: false,
});

/** Creates a reducer that changes one upload. Ignores a capture that has no upload. */
const ofUpload =
  <Payload extends { captureId: string }>(change: (entry: UploadEntry, payload: Payload) => void) =>
  ({ uploads }: RecorderState, { payload }: PayloadAction<Payload>): void => {
    const entry = uploads[payload.captureId];
    if (entry) change(entry, payload);
  };

interface UploadCompletion extends Pick<UploadEntry, 'captureId' | 'visibility' | 'publicUrl'> {
  recordingId: number;
  url: string;
}

/**
 * True when a new or restored recording can be added to the shown list. False for shared recordings, because only the
 * server knows which recordings belong there. Search results can contain the recording if its title matches.
 */
const canContain = ({ phase, filter }: CloudList, { kind, title = '' }: Partial<Recording>): boolean =>
  phase === 'loaded' &&
  ['all', 'mine'].includes(filter.scope) &&
  ['all', kind].includes(filter.kind) &&
  title.toLowerCase().includes(filter.query.trim().toLowerCase());

const slice = createSlice({
  name: 'recorder',
  initialState,
  reducers: {
    featureEnabledSet(state, { payload }: PayloadAction<boolean | null>) {
      state.featureEnabled = payload;
    },
    configLoaded(
      state,
      {
        payload,
      }: PayloadAction<
        Pick<RecorderState, 'settings' | 'preferences'> & { capabilities?: RecorderCapabilities | null }
      >,
    ) {
      state.settings = payload.settings;
      state.preferences = payload.preferences;
      state.capabilities = payload.capabilities ?? null;
    },
    preferencesUpdated(state, { payload }: PayloadAction<RecorderPreferences>) {
      state.preferences = payload;
    },

    uploadStarted(
      { uploads },
      {
        payload: { captureId, savedPath, total },
      }: PayloadAction<Pick<UploadEntry, 'captureId' | 'savedPath' | 'total'>>,
    ) {
      uploads[captureId] = { captureId, savedPath, phase: 'creating', loaded: 0, total };
    },
    uploadPhaseChanged: ofUpload<
      Pick<UploadEntry, 'captureId' | 'phase' | 'visibility'> & { recordingId?: number | null }
    >((entry, { phase, recordingId, visibility }) => {
      entry.phase = phase;
      if (recordingId != null) entry.recordingId = recordingId;
      if (visibility) entry.visibility = visibility;
    }),
    uploadProgress: ofUpload<Pick<UploadEntry, 'captureId' | 'loaded' | 'total'>>((entry, { loaded, total }) => {
      entry.phase = 'uploading';
      entry.loaded = loaded;
      if (total !== 0) entry.total = total;
    }),
    uploadCompleted: ofUpload<UploadCompletion>((entry, { recordingId, url, visibility, publicUrl }) => {
      Object.assign(entry, { phase: 'done', loaded: entry.total, recordingId, url });
      if (visibility) entry.visibility = visibility;
      if (publicUrl) entry.publicUrl = publicUrl;
      delete entry.reason;
      delete entry.message;
    }),
    uploadFailed: ofUpload<{ captureId: string; reason: UploadFailure; message?: string }>(
      (entry, { reason, message }) => {
        entry.phase = 'failed';
        entry.reason = reason;
        if (message) entry.message = message;
      },
    ),
    uploadCancelled: ofUpload<{ captureId: string }>((entry) => {
      entry.phase = 'cancelled';
      entry.reason = 'cancelled';
    }),

    uploadDismissed({ uploads }, { payload }: PayloadAction<{ captureId: string }>) {
      delete uploads[payload.captureId];
    },

    cloudLoading({ cloud }) {
      cloud.phase = 'loading';
    },
    cloudLoaded(
      { cloud },
      { payload: { items, cursor, append } }: PayloadAction<Pick<CloudList, 'items' | 'cursor'> & { append?: boolean }>,
    ) {
      cloud.items = append ? [...cloud.items, ...items] : items;
      cloud.cursor = cursor;
      cloud.phase = 'loaded';
    },
    cloudFailed({ cloud }) {
      cloud.phase = 'error';
    },
    cloudFilterSet({ cloud }, { payload }: PayloadAction<Partial<CloudFilter>>) {
      Object.assign(cloud.filter, payload);
      Object.assign(cloud, { items: [], cursor: null, phase: 'idle' });
    },
    /** Updates a recording in the shown list. Adds a new recording at the top if it matches the filter. */
    cloudItemUpserted({ cloud }, { payload }: PayloadAction<Pick<Recording, 'id'> & Partial<Recording>>) {
      const item = cloud.items.find(({ id }) => id === payload.id);
      if (item) Object.assign(item, payload);
      else if (canContain(cloud, payload)) cloud.items.unshift(payload as Recording);
    },
    /**
     * Removes a recording from the list. Also forgets its finished upload, so that the capture no longer counts as
     * uploaded.
     */
    cloudItemRemoved({ cloud, uploads }, { payload: recordingId }: PayloadAction<number>) {
      cloud.items = cloud.items.filter(({ id }) => id !== recordingId);
      for (const [captureId, entry] of Object.entries(uploads)) {
        if (entry.phase === 'done' && entry.recordingId === recordingId) delete uploads[captureId];
      }
    },

    engagementReceived(
      { engagement, chatCards },
      { payload }: PayloadAction<{ recordingId: number; engagement: RecordingEngagement }>,
    ) {
      engagement[payload.recordingId] = payload.engagement;
      const shown = chatCards[payload.recordingId]?.recording;
      if (shown) shown.unique_viewers_count = payload.engagement.uniqueViewers;
    },
    realtimeSet(state, { payload }: PayloadAction<boolean>) {
      state.realtime = payload;
    },

    /** While a recording is being reloaded, its card still shows the old data. */
    chatCardLoading({ chatCards }, { payload: recordingId }: PayloadAction<number>) {
      const card = chatCards[recordingId];
      if (card) card.status = card.recording ? 'shown' : 'loading';
      else chatCards[recordingId] = { status: 'loading', recording: null, readAt: 0 };
    },
    chatCardLoaded({ chatCards }, { payload }: PayloadAction<{ recording: Recording; readAt: number }>) {
      chatCards[payload.recording.id] = { status: 'shown', ...payload };
    },
    chatCardUnavailable: {
      prepare: (recordingId: number) => ({ payload: recordingId, meta: { readAt: Date.now() } }),
      reducer({ chatCards }, { payload: recordingId, meta }: PayloadAction<number, string, { readAt: number }>) {
        chatCards[recordingId] = { status: 'none', recording: null, readAt: meta.readAt };
      },
    },

    viewerRequested(state, { payload: recordingId }: PayloadAction<number>) {
      state.viewerRequestedFor = recordingId;
    },
    viewerRequestHandled(state) {
      state.viewerRequestedFor = null;
    },
  },
});

export const recorderReducer = slice.reducer;
export const {
  featureEnabledSet,
  configLoaded,
  preferencesUpdated,
  uploadStarted,
  uploadPhaseChanged,
  uploadProgress,
  uploadCompleted,
  uploadFailed,
  uploadCancelled,
  uploadDismissed,
  cloudLoading,
  cloudLoaded,
  cloudFailed,
  cloudFilterSet,
  cloudItemUpserted,
  cloudItemRemoved,
  engagementReceived,
  realtimeSet,
  chatCardLoading,
  chatCardLoaded,
  chatCardUnavailable,
  viewerRequested,
  viewerRequestHandled,
} = slice.actions;
