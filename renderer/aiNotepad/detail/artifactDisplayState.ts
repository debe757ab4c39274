import type { NotepadMeeting } from '../records/meetingRecords';
import type { MeetingArtifacts, RealtimeArtifactStatus } from '../state/contentState';

export interface ArtifactViewProps {
  artifacts: MeetingArtifacts | null;
  meetingStatus: NotepadMeeting['status'];
  /** Status of this part of the note from the last push event, or from the user's last retry. */
  artifactStatus?: RealtimeArtifactStatus;
  onRegenerateArtifact: () => void;
  isOnline?: boolean;
  /** True when this part of the note is finished while the AI still writes the rest. */
  partReady?: boolean;
}

/** Returns how to display an AI-written part of a note. */
export function artifactDisplayState({
  artifacts,
  meetingStatus,
  artifactStatus,
  partReady = false,
}: ArtifactViewProps): 'failed' | 'generating' | 'unavailable' | 'shown' {
  const isWriting = meetingStatus === 'processing' && !partReady;
  if (artifactStatus?.status === 'failed') return 'failed';
  if (!artifactStatus && isWriting) return 'generating';
  const isBeingLoaded = artifacts?.loading && artifacts.status !== 'ready' && !partReady;
  if (!artifacts || isBeingLoaded || (isWriting && artifacts.status === 'pending')) return 'generating';
  // `status` applies to all parts. It is also failed after a failed request, although this part is already loaded.
  return artifacts.status === 'failed' && !partReady ? 'unavailable' : 'shown';
}
