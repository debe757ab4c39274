/*
 * Turns the state of a recording into the texts and flags that its page displays. The current time
 * is passed in rather than read, so a caller has to call `recordingNoteValues` again to make the
 * clock and the countdown move. The phase decides most of the result: problems, silence warnings,
 * the time left and the second call appear only while the recording is live, and a failed one gets
 * its stored length and an error about saving. Problems pass through a fixed table, which sets
 * their order and the button offered for each.
 */
import { formatElapsed } from '../../../../common/formatElapsed';
import type { CaptureProblem } from '../../../../common/zozuri/zozuriRecords';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { translator } from '../../../foundation/text/translator';
import type { NoteStatusKind } from '../../controls/NoteStatusChip';
import { recordingElapsedMs } from '../../recording/recordingFacts';
import { callEndedReasonText, recordingTimeLeftLabel, secondCallText } from '../../recording/recordingTexts';
import type { RecordingState, TranscriptionModel } from '../../state/captureState';
import { modelFailureText, modelProgressText } from '../readiness/readinessTexts';

export type RecordingFix = 'download' | 'transcribe' | 'microphone' | 'screen';

/** A problem that may leave gaps in the recording or in its transcript. */
export interface RecordingIssue {
  /**
   * 'model-downloading' never comes from the recording's list of problems. It is derived from the
   * state of the model.
   */
  key: CaptureProblem | 'model-downloading';
  tone: 'info' | 'warning';
  text: string;
  /** Percent. */
  progress: number | null;
  /**
   * Null if there is nothing to click, as for a missing transcriber or a running download.
   */
  action: { fix: RecordingFix; label: string } | null;
}

interface RecordingNoteFacts {
  recording: RecordingState;
  model: TranscriptionModel;
  /** The title in the list of notes. */
  noteTitle: string | null | undefined;
  now: number;
}

const say = (key: string) => translator.__(key);

/**
 * Both permission problems lead to the settings and share a label. The `Record` type makes a new
 * fix without a label a type error.
 */
const fixKeys: Record<RecordingFix, string> = {
  download: 'ai_notepad_ready_download',
  transcribe: 'ai_notepad_retry',
  microphone: 'ai_notepad_ready_open_settings',
  screen: 'ai_notepad_ready_open_settings',
};

/**
 * The order here is the order on the page, whatever the order in `recording.problems`. A problem
 * that is listed twice there still appears once, because this table is filtered, not the
 * recording's list. Null means that no button is offered.
 */
const problems: ReadonlyArray<[CaptureProblem, RecordingFix | null]> = [
  ['model-missing', 'download'],
  ['engine-missing', null],
  ['engine-failed', 'transcribe'],
  ['mic-blocked', 'microphone'],
  ['screen-blocked', 'screen'],
  ['screen-refused', 'screen'],
];

/**
 * Returns null when there is no progress text for the model. A percentage is passed on only while
 * downloading; in other states with a text, the progress stays null.
 */
function modelOnItsWay(model: TranscriptionModel): RecordingIssue | null {
  const text = modelProgressText(model);
  if (!text) return null;
  const progress = model.state === 'downloading' ? model.percent : null;
  return { key: 'model-downloading', tone: 'info', text, progress, action: null };
}

function issuesOf({ recording, model }: RecordingNoteFacts): RecordingIssue[] {
  const download = modelOnItsWay(model);
  const has = (problem: CaptureProblem) => recording.problems.includes(problem);
  const shown = problems.filter(([problem]) => {
    // The progress replaces the warning. With a missing model that is 40 percent downloaded, the
    // page shows the progress and no download button.
    if (problem === 'model-missing' && download) return false;
    // A refused screen recording follows from the blocked permission, so only the cause is shown
    // if both are listed.
    return has(problem) && !(problem === 'screen-refused' && has('screen-blocked'));
  });
  const issues = shown.map(([problem, fix]): RecordingIssue => {
    // Builds the text key from the problem: 'mic-blocked' becomes
    // 'ai_notepad_recording_mic_blocked'. `replace` with a string changes only the first hyphen,
    // so a problem name with two hyphens would give a wrong key.
    const what = say(`ai_notepad_recording_${problem.replace('-', '_')}`);
    // Adds why the model's download has failed. Otherwise, a click on the download button would seem to do nothing.
    const why = problem === 'model-missing' && model.state === 'error' && model.error;
    const text = why ? `${what} ${modelFailureText(why)}` : what;
    const action = fix && { fix, label: say(fixKeys[fix]) };
    return { key: problem, tone: 'warning', text, progress: null, action };
  });
  return download ? [download, ...issues] : issues;
}

/**
 * Returns warnings that the microphone or the call is silent. Leaves out a source that is already reported as blocked.
 */
function silentWarnings({ silent, problems: listed }: RecordingState): string[] {
  // Either screen problem already explains why the other people can't be heard, so both suppress
  // that warning.
  const isSystemBlocked = listed.includes('screen-blocked') || listed.includes('screen-refused');
  return [
    ...(silent.mic && !listed.includes('mic-blocked') ? [say('ai_notepad_mic_silent')] : []),
    ...(silent.system && !isSystemBlocked ? [say('ai_notepad_others_silent')] : []),
  ];
}

/**
 * Phases that are not listed, including 'paused', fall back to 'recording' in
 * `recordingNoteValues`.
 */
const statuses: Partial<Record<RecordingState['phase'], NoteStatusKind>> = { failed: 'attention', stopping: 'saving' };

/**
 * A paused recording counts as live, so its problems and the time left stay visible.
 */
export const isRecordingLive = ({ phase }: Pick<RecordingState, 'phase'>): boolean =>
  phase === 'recording' || phase === 'paused';

/**
 * Returns the length of the recording in milliseconds. After a failed save, returns the stored length, because the time
 * since the beginning keeps growing.
 */
function elapsedMs(recording: RecordingState, now: number): number {
  // If a failed recording has no stored length, the time since the start is used after all. A
  // stored 700 becomes 700,000 ms and is shown as 11:40.
  const seconds = recording.phase === 'failed' ? recording.pending?.durationSec : null;
  return typeof seconds === 'number' ? seconds * 1000 : recordingElapsedMs(recording, now);
}

/** Returns everything that the page of a recording shows, except the note's text and the transcript. */
export function recordingNoteValues(facts: RecordingNoteFacts) {
  const { recording, noteTitle, now } = facts;
  // The note's own title wins over the recording's. A title of spaces is trimmed to nothing and
  // falls through to the next choice. Unlike the second call, the question is passed on in every
  // phase.
  const { phase, title, question, secondCall, endsAt } = recording;
  const live = isRecordingLive(recording);
  const elapsed = formatElapsed(elapsedMs(recording, now));
  return {
    title: noteTitle?.trim() || title || say('ai_notepad_recording_untitled'),
    status: statuses[phase] ?? 'recording',
    live,
    paused: phase === 'paused',
    elapsed,
    elapsedLabel: translateFormat('ai_notepad_recording_elapsed_aria', { time: elapsed }),
    timeLeft: live ? recordingTimeLeftLabel(endsAt, now) : null,
    question: question && {
      detail: callEndedReasonText(question),
      countdown: translateFormat('ai_notepad_call_ended_countdown', { time: formatElapsed(question.deadline - now) }),
    },
    secondCall: live ? secondCallText(secondCall) : null,
    issues: live ? issuesOf(facts) : [],
    silentWarnings: live ? silentWarnings(recording) : [],
    saveFailed: phase === 'failed' ? say('ai_notepad_recording_save_failed') : null,
  };
}

export type RecordingNoteValues = ReturnType<typeof recordingNoteValues>;
