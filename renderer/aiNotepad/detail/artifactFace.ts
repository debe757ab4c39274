import type { NotepadMeeting } from '../records/meetingRecords';
import type { MeetingArtifacts, RealtimeArtifactStatus } from '../state/contentState';

export interface ArtifactViewProps {
  artifacts: MeetingArtifacts | null;
  meetingStatus: NotepadMeeting['status'];
  /** What a push event told of this part. */
  artifactStatus?: RealtimeArtifactStatus;
  onRegenerateArtifact: () => void;
  isOnline?: boolean;
  /** The part is there while the rest of the note is still being written. */
  partReady?: boolean;
}

/** Whether a text that the AI writes can be shown. */
export function artifactFace({
  artifacts,
  meetingStatus,
  artifactStatus,
  partReady = false,
}: ArtifactViewProps): 'failed' | 'generating' | 'unavailable' | 'shown' {
  const isWriting = meetingStatus === 'processing' && !partReady;
  if (artifactStatus?.status === 'failed') return 'failed';
  if (!artifactStatus && isWriting) return 'generating';
  const isBeingRead = artifacts?.loading && artifacts.status !== 'ready' && !partReady;
  if (!artifacts || isBeingRead || (isWriting && artifacts.status === 'pending')) return 'generating';
  return artifacts.status === 'failed' ? 'unavailable' : 'shown';
}
