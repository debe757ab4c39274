/*
 * Shows the transcript as a list of segments and marks the one being spoken. The checks run in
 * order: loading, failure, no segments, then the list.
 */
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { LoadFailure } from '../LoadFailure';
import { MomentList } from '../MomentList';
import type { RecordingTranscript } from '../service/recorderRecords';
import type { DialogData } from '../useDialogData';
import { type Playback, usePlayback } from './Playback';
import styles from './viewer.module.css';

const none: RecordingTranscript['segments'] = [];

interface TranscriptPaneProps {
  transcript: DialogData<RecordingTranscript>;
  playback: Playback;
  onSeek?: (seconds: number) => void;
}

export function TranscriptPane({ transcript, playback, onSeek }: TranscriptPaneProps) {
  const { result, isLoading, failure, start } = transcript;
  const segments = result?.segments ?? none;
  // The end is exclusive, so with segments 0–4 and 4–9, second 4 belongs to the second one. In a
  // gap nothing is marked.
  const current = usePlayback(playback, (seconds) =>
    segments.find(({ start, end }) => start <= seconds && seconds < end),
  );
  // Only without a result, so loading again doesn't replace a transcript with the spinner.
  if (isLoading && !result) return <Spinner label={translator.__('recorder_loading')} />;
  if (failure !== null) {
    return <LoadFailure text="recorder_transcript_failed" failure={failure} onRetry={() => void start()} />;
  }
  if (segments.length === 0) return <p className={styles.none}>{translator.__('recorder_no_transcript')}</p>;
  return <MomentList moments={segments} current={current} onChoose={onSeek} />;
}
