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

/**
 * "private": the owner and people with whom they share it. "company": everyone who is signed in at the company.
 * "anyone": everyone with the public link.
 */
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

export interface RecorderConfig {
  enabled: boolean;
  settings: RecorderSettingsPayload | null;
  preferences: RecorderPreferencesPayload | null;
  capabilities: RecorderCapabilitiesPayload | null;
}
