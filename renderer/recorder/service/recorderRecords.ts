import type {
  RecorderCapabilitiesPayload,
  RecorderPreferencesPayload,
  RecorderSettingsPayload,
  RecordingCommentPayload,
  RecordingPayload,
  RecordingSharePayload,
  RecordingTranscriptPayload,
  RecordingViewerPayload,
  RecordingViewersPayload,
  ShareLinkPayload,
} from '../../server/apiSchemas/recorder';

/** The owner and whom they share with; everyone signed in at the company; anyone who holds the public link. */
export type RecordingVisibility = 'private' | 'company' | 'anyone';

export type Recording = RecordingPayload;
export type RecordingComment = RecordingCommentPayload;
export type RecordingReply = NonNullable<RecordingComment['replies']>[number];
export type RecordingShare = RecordingSharePayload;
export type SharePermission = 'viewer' | 'editor';
export type ShareLink = ShareLinkPayload;
export type RecordingViewer = RecordingViewerPayload;
export type RecordingViewers = RecordingViewersPayload;
export type RecordingTranscript = RecordingTranscriptPayload;

/** The recorder's part of the configuration, as the server sends it. */
export interface RecorderConfig {
  enabled: boolean;
  settings: RecorderSettingsPayload | null;
  preferences: RecorderPreferencesPayload | null;
  capabilities: RecorderCapabilitiesPayload | null;
}
