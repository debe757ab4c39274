/*
 * Builds the one object that the bar's page draws, and cleans the text that the page sends back.
 * captureBarView() takes everything from the facts it is given, including the time and the
 * translator, and keeps nothing between calls. A running clock or countdown therefore moves only
 * when the caller builds a new view. The helpers each work out one part: the elapsed time, the
 * warnings, the sound levels and the reason for asking whether the call is over.
 */
import { formatAcceleratorLabel } from '../../common/accelerators';
import { clamp } from '../../common/clamp';
import { collapseSpaces } from '../../common/collapseSpaces';
import { cutText } from '../../common/cutText';
import { fillPlaceholders } from '../../common/fillPlaceholders';
import { formatElapsed } from '../../common/formatElapsed';
import { isRecord } from '../../common/isRecord';
import { captureAccelerators } from '../../common/zozuri/captureKeys';
import { meetingAppDisplayName } from '../../common/zozuri/meetingAppDisplayName';
import type { CaptureBarView, CaptureLevels, CaptureState } from '../../common/zozuri/zozuriRecords';

const LONGEST_LINE = 1000;

export type Translate = (key: string) => string;
type Warning = CaptureBarView['warnings'][number];

interface CaptureBarFacts {
  state: CaptureState;
  levels: CaptureLevels | null;
  now: number;
  translate: Translate;
  language: string;
  platform: NodeJS.Platform;
  notice: string | null;
  /** True while the app downloads the speech model or restarts the transcription at the user's request. */
  modelBusy: boolean;
}

const stringKeys = {
  title: 'capture_bar_title',
  addLinePlaceholder: 'capture_bar_add_line',
  pause: 'ai_notepad_recording_pause',
  resume: 'ai_notepad_recording_resume',
  stop: 'ai_notepad_stop_and_write_notes',
  more: 'capture_bar_more',
  openNote: 'capture_bar_open_note',
  micLevel: 'capture_bar_level_you',
  othersLevel: 'capture_bar_level_others',
  keepRecording: 'ai_notepad_keep_recording',
  stopAndWrite: 'ai_notepad_stop_and_write_notes',
  paused: 'ai_notepad_recording_paused',
};

/**
 * Returns the line that the user has typed, without line breaks and extra spaces. Empty when the payload is invalid.
 */
export function cleanCaptureBarLine(payload: unknown): string {
  const text = isRecord(payload) && typeof payload.text === 'string' ? payload.text : '';
  // Spaces are collapsed before the cut, so that they don't use up the 1000 allowed. The trim
  // comes last because a cut can leave a space at the end.
  return cutText(collapseSpaces(text), LONGEST_LINE).trim();
}

/**
 * Silence and sleep have texts of their own. Any other reason names the meeting app, or falls back
 * to a general text when the app has no display name.
 */
function callEndedDetail({ reason, app }: NonNullable<CaptureState['question']>, translate: Translate): string {
  if (reason === 'silence' || reason === 'sleep') return translate(`ai_notepad_call_ended_reason_${reason}`);
  const name = meetingAppDisplayName(app);
  if (!name) return translate('ai_notepad_call_ended_reason_call');
  return fillPlaceholders(translate('ai_notepad_call_ended_reason_app'), { app: name });
}

/**
 * Returns the problems that prevent sound from being recorded or transcribed. `fix` is the label of a button that can
 * solve the problem.
 */
function captureBarWarnings(
  { state: { problems, silent }, modelBusy, translate }: CaptureBarFacts,
  platform: CaptureBarView['platform'],
): Warning[] {
  // On Linux, the app can't open the system's settings, so it shows no button for them.
  const settings = platform === 'linux' ? null : 'capture_bar_fix';
  const has = (problem: CaptureState['problems'][number]) => problems.includes(problem);
  const warnings: Warning[] = [];
  // A null `fix` stays null instead of being translated, and the warning then has no button label.
  const warn = (kind: Warning['kind'], text: string, fix: string | null, busy = false) =>
    warnings.push({ kind, text: translate(text), fix: fix && translate(fix), busy });
  if (has('model-missing')) {
    const text = modelBusy ? 'capture_bar_model_downloading' : 'capture_bar_model_missing';
    warn('transcription', text, 'ai_notepad_ready_download', modelBusy);
  }
  if (has('engine-missing')) warn('engine', 'capture_bar_engine_missing', null);
  if (has('engine-failed')) warn('engine', 'ai_notepad_recording_engine_failed', 'ai_notepad_retry', modelBusy);
  // A blocked microphone hides the warning about a silent one, so there is at most one warning
  // about the microphone. The system sound below follows the same rule, with three cases in order.
  if (has('mic-blocked')) warn('mic', 'capture_bar_mic_blocked', settings);
  else if (silent.mic) warn('mic', 'ai_notepad_mic_silent', settings);
  if (has('screen-blocked')) warn('system', 'capture_bar_screen_blocked', settings);
  else if (has('screen-refused')) warn('system', 'capture_bar_screen_refused', settings);
  else if (silent.system) warn('system', 'capture_bar_others_silent', settings);
  return warnings;
}

function elapsedOf({ startedAt, pausedAt, pausedMs }: CaptureState, now: number): string {
  // While paused, the time stops at `pausedAt`, so `pausedMs` has to cover only the earlier
  // pauses. With a start at 10,000, 5,000 ms of pauses and now at 70,000, the result is 55,000 ms.
  // If a new pause began at 40,000, it stays at 25,000 ms.
  return formatElapsed(startedAt === null ? 0 : (pausedAt ?? now) - startedAt - pausedMs);
}

/**
 * Levels arrive without a check of their contents. A missing or non-numeric level becomes 0, and
 * 1.7 becomes 1.
 */
const share = (level: unknown): number => clamp(Number(level) || 0, 0, 1);

const pagePlatform = (platform: NodeJS.Platform): CaptureBarView['platform'] =>
  platform === 'darwin' || platform === 'win32' ? platform : 'linux';

/** Returns everything that the bar's page shows, because this page has no texts and no clock of its own. */
export function captureBarView(facts: CaptureBarFacts): CaptureBarView {
  const { state, levels, now, translate, language, notice } = facts;
  const { recording, finishing, paused, question } = state;
  const platform = pagePlatform(facts.platform);
  const elapsed = elapsedOf(state, now);
  const say = (key: string, time: string) => fillPlaceholders(translate(key), { time });
  const strings = Object.entries(stringKeys).map(([name, key]) => [name, translate(key)]);
  // The shortcut labels are added after the translated texts because they depend on the platform.
  // During a pause both levels are 0, even if older levels are still in the facts.
  return {
    lang: language,
    platform,
    strings: {
      ...Object.fromEntries(strings),
      pauseShortcut: formatAcceleratorLabel(captureAccelerators.pause, platform, language),
      stopShortcut: formatAcceleratorLabel(captureAccelerators.stop, platform, language),
    },
    isOver: finishing || !recording,
    paused,
    elapsed,
    elapsedLabel: say('ai_notepad_recording_elapsed_aria', elapsed),
    levels: paused ? { mic: 0, system: 0 } : { mic: share(levels?.mic?.level), system: share(levels?.system?.level) },
    warnings: captureBarWarnings(facts, platform),
    question: question && {
      title: translate('ai_notepad_call_ended_question'),
      detail: callEndedDetail(question, translate),
      countdown: say('ai_notepad_call_ended_countdown', formatElapsed(question.deadline - now)),
    },
    notice,
  };
}
