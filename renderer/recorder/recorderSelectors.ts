import type { RootState } from '../foundation/store/store';
import type { UploadEntry } from './recorderSlice';
import type { RecordingVisibility } from './service/recorderRecords';

/** Always the same empty array, because a new one would cause needless rendering. */
const noHandoffs: readonly string[] = [];

export const selectRecorderEnabled = ({ recorder }: RootState): boolean => recorder.featureEnabled === true;
/** Null while it is unknown whether the user can use the recorder. */
export const selectRecorderGate = ({ recorder }: RootState) => recorder.featureEnabled;
export const selectRecorderSettings = ({ recorder }: RootState) => recorder.settings;
export const selectRecorderPreferences = ({ recorder }: RootState) => recorder.preferences;
export const selectRecorderCapabilities = ({ recorder }: RootState) => recorder.capabilities;

export const selectRecorderUploadAllowed = (state: RootState): boolean =>
  selectRecorderEnabled(state) && state.recorder.capabilities?.upload === true;
export const selectRecorderCanSendToChat = (state: RootState): boolean =>
  selectRecorderEnabled(state) && state.recorder.capabilities?.sendToChat === true;
export const selectSendToChatGrantsAccess = ({ recorder }: RootState): boolean =>
  recorder.capabilities?.sendToChatGrantsAccess === true;
export const selectRecorderHandoffs = (state: RootState): readonly string[] =>
  (selectRecorderEnabled(state) && state.recorder.capabilities?.handoffs) || noHandoffs;

export const selectRecorderUploads = ({ recorder }: RootState) => recorder.uploads;
/** Returns the newest upload of a file. A file has several uploads if the user has edited and saved it again. */
export const selectRecorderUploadBySavedPath = ({ recorder }: RootState, path: string): UploadEntry | undefined =>
  Object.values(recorder.uploads).findLast(({ savedPath }) => savedPath === path);

export const selectRecorderCloud = ({ recorder }: RootState) => recorder.cloud;
export const selectRecorderChatCard = ({ recorder }: RootState, recordingId: number) => recorder.chatCards[recordingId];
export const selectRecorderEngagement = ({ recorder }: RootState) => recorder.engagement;
export const selectRecorderRealtime = ({ recorder }: RootState): boolean => recorder.realtime;
export const selectRecorderViewerRequest = ({ recorder }: RootState) => recorder.viewerRequestedFor;
export const selectRecorderDefaultVisibility = ({ recorder }: RootState): RecordingVisibility | null =>
  recorder.preferences?.defaultVisibility ?? recorder.settings?.defaultVisibility ?? null;
