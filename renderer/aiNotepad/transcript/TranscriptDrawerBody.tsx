/*
 * Connects the transcript drawer to its data. The exported component picks one of three sources:
 * the recording in progress, a saved recording that the server doesn't have yet, or the meeting's
 * transcript in the store. Each source is brought into the same shape and passed to one shared
 * component, which adds searching, counting, copying and closing. The search text lives in the
 * Redux store, so it outlasts the drawer and has to be cleared explicitly.
 */
import { Cloud, Laptop } from 'lucide-react';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import {
  setSeekTarget,
  transcriptDrawerQueryChanged,
  transcriptDrawerToggled,
  transcriptFocusCleared,
} from '../aiNotepadSlice';
import { UnloadedPart } from '../detail/UnloadedPart';
import { findSavedRecording, loadTranscriptLines } from '../recording/savedRecordings';
import { selectRecording } from '../selectors/captureSelectors';
import {
  selectActiveTranscriptSegmentId,
  selectTranscript,
  selectTranscriptDrawer,
} from '../selectors/contentSelectors';
import { selectCanEditMeeting } from '../selectors/permissionSelectors';
import { liveSegments } from './liveSegments';
import { TranscriptDrawer } from './TranscriptDrawer';
import { type ShownTranscript, TranscriptSection, type TranscriptSectionProps } from './TranscriptSection';
import { transcriptCopyText } from './transcriptCopyText';
import { countMatches } from './transcriptSearch';
import { renameTranscriptSpeaker } from './transcriptThunks';

interface TranscriptDrawerBodyProps {
  /** "live" while the meeting is still being recorded. */
  mode: 'meeting' | 'live';
  meetingId: Id;
}

interface FilledDrawerProps {
  meetingId: Id;
  transcript: ShownTranscript | null;
  /**
   * FilledDrawer supplies the omitted props itself, so the list can't be given a different
   * transcript from the one that is counted and copied.
   */
  section: Omit<TranscriptSectionProps, 'transcript' | 'currentUserName' | 'query'>;
  footer?: string;
  footerIcon?: typeof Cloud;
  keepsEnd?: boolean;
}

/**
 * Gets the segments of the whole transcript, whatever the search shows. Resolves to false instead
 * of rejecting, because the copy button awaits the result without catching errors.
 */
async function copy(segments: ShownTranscript['segments']): Promise<boolean> {
  try {
    // Stays inside the try block because browsers leave navigator.clipboard undefined outside a
    // secure context, and the call below then throws.
    const clipboard = isDesktopBuild ? platform.clipboard : navigator.clipboard;
    await clipboard.writeText(transcriptCopyText(segments));
    return true;
  } catch (failure) {
    log.warn('[TranscriptDrawer/copy]', failure);
    return false;
  }
}

function FilledDrawer({ meetingId, transcript, section, ...frame }: FilledDrawerProps) {
  const dispatch: AppDispatch = useDispatch();
  const { query } = useSelector(selectTranscriptDrawer);
  const ownName = useSelector(({ auth }: RootState) => auth.currentUserName);
  // A transcript that isn't loaded counts as an empty list, which also disables the copy button.
  const segments = transcript?.segments ?? [];
  const setQuery = (text: string) => dispatch(transcriptDrawerQueryChanged(text));
  // biome-ignore lint/correctness/useExhaustiveDependencies: clears the search when another transcript is shown
  useEffect(() => {
    // Runs on mount too, so a search left in the store by an earlier drawer doesn't filter this
    // transcript.
    dispatch(transcriptDrawerQueryChanged(''));
  }, [dispatch, meetingId]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `segments` is a new array only when there is no transcript
  const matchCount = useMemo(() => countMatches(segments, query), [transcript?.segments, query]);
  return (
    <TranscriptDrawer
      query={query}
      onQueryChange={setQuery}
      matchCount={matchCount}
      canCopy={segments.length > 0}
      onCopy={() => copy(segments)}
      onClose={() => dispatch(transcriptDrawerToggled(false))}
      {...frame}
    >
      {/* When another view asks to show a line of the transcript, the search is ignored, because it could hide this line. */}
      <TranscriptSection
        {...section}
        transcript={transcript}
        currentUserName={ownName}
        query={section.focus ? '' : query}
      />
    </TranscriptDrawer>
  );
}

function MeetingTranscriptDrawer({ meetingId }: { meetingId: Id }) {
  const dispatch: AppDispatch = useDispatch();
  const transcript = useSelector((state: RootState) => selectTranscript(state, meetingId));
  const canEdit = useSelector((state: RootState) => selectCanEditMeeting(state, meetingId));
  const activeSegmentId = useSelector(selectActiveTranscriptSegmentId);
  // Ignores a request that is meant for another meeting. The IDs are compared as strings, so 7 and
  // "7" are the same meeting.
  const focus = useSelector(({ aiNotepad: { transcriptFocus } }: RootState) =>
    transcriptFocus && String(transcriptFocus.meetingId) === String(meetingId) ? transcriptFocus : null,
  );
  // The callbacks passed to the rows keep their identity between renders. The rows are memoized,
  // and new functions would make each of them render again whenever the active line changes.
  const onSegmentClick = useCallback((_: string, seconds: number) => dispatch(setSeekTarget(seconds)), [dispatch]);
  const onRenameSpeaker = useCallback(
    (speakerId: string, name: string) => void dispatch(renameTranscriptSpeaker(meetingId, speakerId, name)),
    [dispatch, meetingId],
  );
  // While a focus is set, FilledDrawer passes an empty query to the list but leaves the stored one
  // alone. Clearing only the focus would bring the old search back, and it could hide the line
  // that was just shown.
  const onFocusDone = useCallback(() => {
    dispatch(transcriptDrawerQueryChanged(''));
    dispatch(transcriptFocusCleared());
  }, [dispatch]);
  return (
    <FilledDrawer
      meetingId={meetingId}
      transcript={transcript}
      section={{
        activeSegmentId,
        unread: (
          <UnloadedPart
            meetingId={meetingId}
            loadingText={translator.__('ai_notepad_loading_transcript')}
            offlineText={translator.__('ai_notepad_transcript_offline')}
          />
        ),
        focus,
        onFocusDone,
        onSegmentClick,
        followActive: true,
        ...(canEdit && { onRenameSpeaker }),
      }}
    />
  );
}

function LiveTranscriptDrawer({ meetingId }: { meetingId: Id }) {
  const { segments, interim, engine } = useSelector(selectRecording);
  // Keeps the same transcript object until segments or interim changes. Other changes to the
  // recording state then don't make the list group its lines again.
  const transcript = useMemo(
    () => ({ segments: liveSegments({ segments, interim }), isLoading: false }),
    [segments, interim],
  );
  // Any engine other than "cloud" gets the on-device text and the laptop icon.
  const isCloud = engine === 'cloud';
  return (
    <FilledDrawer
      meetingId={meetingId}
      transcript={transcript}
      section={{ activeSegmentId: null, emptyText: translator.__('ai_notepad_transcript_live_empty') }}
      footer={translator.__(isCloud ? 'ai_notepad_transcript_cloud' : 'ai_notepad_transcript_on_device')}
      footerIcon={isCloud ? Cloud : Laptop}
      keepsEnd
    />
  );
}

/** Transcript of a meeting that the server hasn't saved yet. */
function UnsavedTranscriptDrawer({ meetingId }: { meetingId: Id }) {
  // Stays null until the lines have been read. No unread content is passed for this source, so the
  // list area is empty until then.
  const [transcript, setTranscript] = useState<ShownTranscript | null>(null);
  useEffect(() => {
    // Uses the same conversion as the live drawer. Nobody is speaking any more, so the interim
    // text of both channels is null.
    void loadTranscriptLines(meetingId).then((segments) =>
      setTranscript({ segments: liveSegments({ segments, interim: { mic: null, system: null } }), isLoading: false }),
    );
  }, [meetingId]);
  return <FilledDrawer meetingId={meetingId} transcript={transcript} section={{ activeSegmentId: null }} />;
}

export function TranscriptDrawerBody({ mode, meetingId }: TranscriptDrawerBodyProps) {
  // The order of the checks matters: live mode wins even if a saved recording exists for this ID,
  // and a saved recording wins over the transcript in the store.
  if (mode === 'live') return <LiveTranscriptDrawer meetingId={meetingId} />;
  if (findSavedRecording(meetingId)) return <UnsavedTranscriptDrawer meetingId={meetingId} />;
  return <MeetingTranscriptDrawer meetingId={meetingId} />;
}
