/*
 * Takes each transcript event from the host into the store first and then into the saved copy of
 * the recording. An event is either a gap in the recording or a line of speech, and both get their
 * number from one shared counter. The note is looked up after the store has been updated, and
 * without a note nothing is saved.
 */
import type { TranscriptEvent, TranscriptGap, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';
import type { AppThunk } from '../../../foundation/store/store';
import { recordingGapReceived, zozuriTranscriptReceived } from '../../aiNotepadSlice';
import { saveTranscriptLine, saveUnfinishedLine } from '../../recording/savedRecordings';
import { selectRecording } from '../../selectors/captureSelectors';
import type { RecordingGap } from '../../state/captureState';

/** Makes line IDs unique, because several lines may arrive within a millisecond. */
let count = 0;

const numberOrNull = (value: unknown) => (typeof value === 'number' ? value : null);

const takeGap =
  ({ startAt, endAt, reason, atMs }: TranscriptGap, number: number): AppThunk =>
  (dispatch, getState) => {
    // A gap without both times has no known length, so `seconds` is null. From 1000 to 4500 gives
    // 3.5 seconds, and an end before the start gives 0.
    const isOver = typeof startAt === 'number' && typeof endAt === 'number';
    const line: RecordingGap = {
      id: `gap-${Date.now()}-${number}`,
      gap: {
        seconds: isOver ? Math.max(0, (endAt - startAt) / 1000) : null,
        reason: typeof reason === 'string' ? reason : null,
      },
      atMs: numberOrNull(atMs),
    };
    dispatch(recordingGapReceived(line));
    const { noteId } = selectRecording(getState());
    if (noteId !== null) saveTranscriptLine(noteId, line);
  };

const takeLine =
  ({ source, text, isFinal, isError, atMs, speaker }: TranscriptLine, number: number): AppThunk =>
  (dispatch, getState) => {
    const id = `${source}-${Date.now()}-${number}`;
    dispatch(
      zozuriTranscriptReceived({
        id,
        source,
        text,
        isFinal,
        ...(isError && { isError }),
        ...(typeof atMs === 'number' && { atMs }),
        ...(speaker && { speaker }),
      }),
    );
    // Must be read after the dispatch, because the reducer decides whether the line becomes a
    // finished segment or unfinished text. Error lines reach the store but are never saved.
    const { noteId, segments, interim } = selectRecording(getState());
    if (noteId === null || isError) return;
    const last = segments.at(-1);
    // Matching IDs prove that this event added the last segment. Without the check, an unfinished
    // line would save the previous segment again.
    if (last?.id === id) saveTranscriptLine(noteId, last);
    const unfinished = interim[source];
    // Null means that this source has no unfinished text now, for example once its sentence is
    // complete.
    saveUnfinishedLine(noteId, source, unfinished ? { id, source, text: unfinished, atMs: atMs ?? null } : null);
  };

/** Adds a line or a gap to the transcript of the running recording. */
export const addTranscriptEvent =
  (event: TranscriptEvent): AppThunk =>
  (dispatch) => {
    count += 1;
    dispatch(event.gap ? takeGap(event, count) : takeLine(event, count));
  };
