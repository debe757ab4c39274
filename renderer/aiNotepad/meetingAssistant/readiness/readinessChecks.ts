import type { CaptureReadiness } from '../../../../common/zozuri/zozuriRecords';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { TranscriptionModel } from '../../state/captureState';
import { isPermissionBlocked } from './readinessTexts';

export type ReadinessActionKind = 'download' | 'retry' | 'allow-microphone' | 'microphone-settings' | 'screen-settings';

/** One requirement for taking notes, and its state on this computer. */
export interface ReadinessRow {
  key: 'model' | 'microphone' | 'screen';
  tone: 'ready' | 'working' | 'needs';
  label: string;
  detail: string;
  /** Percent. */
  progress: number | null;
  action: { kind: ReadinessActionKind; label: string } | null;
}

const labelKeys = {
  model: 'ai_notepad_ready_model',
  microphone: 'ai_notepad_ready_microphone',
  screen: 'ai_notepad_ready_call_audio',
};
const actionKeys: Record<ReadinessActionKind, string> = {
  download: 'ai_notepad_ready_download',
  retry: 'ai_notepad_model_retry',
  'allow-microphone': 'ai_notepad_ready_allow',
  'microphone-settings': 'ai_notepad_ready_open_settings',
  'screen-settings': 'ai_notepad_ready_open_settings',
};

const row = (
  key: ReadinessRow['key'],
  tone: ReadinessRow['tone'],
  detail: string,
  kind: ReadinessActionKind | null = null,
): ReadinessRow => ({
  key,
  tone,
  label: translator.__(labelKeys[key]),
  detail: translator.__(detail),
  progress: null,
  action: kind && { kind, label: translator.__(actionKeys[kind]) },
});

type Model = Pick<TranscriptionModel, 'state' | 'percent' | 'retryable'>;

function modelReadinessRow({ state, percent, retryable }: Model): ReadinessRow {
  switch (state) {
    case 'ready':
      return row('model', 'ready', 'ai_notepad_ready_model_ready');
    case 'downloading': {
      const detail = fillTemplate('ai_notepad_ready_model_downloading', { percent });
      return { ...row('model', 'working', ''), detail, progress: percent };
    }
    case 'verifying':
      return row('model', 'working', 'ai_notepad_model_verifying');
    case 'error':
      return row('model', 'needs', 'ai_notepad_ready_model_failed', retryable ? 'retry' : null);
    default:
      return row('model', 'needs', 'ai_notepad_ready_model_missing', 'download');
  }
}

/** `readiness` is null until the host has responded. */
function microphoneReadinessRow(readiness: CaptureReadiness | null): ReadinessRow {
  if (!readiness) return row('microphone', 'working', 'ai_notepad_ready_checking');
  const { microphone, platform } = readiness;
  if (microphone === 'granted') return row('microphone', 'ready', 'ai_notepad_ready_allowed');
  if (microphone === 'unknown') return row('microphone', 'ready', 'ai_notepad_ready_asked_when_recording');
  // Only on macOS can the app ask for the permission before a recording.
  const canAsk = microphone === 'not-determined' && platform === 'darwin';
  return row(
    'microphone',
    'needs',
    isPermissionBlocked(microphone) ? 'ai_notepad_ready_microphone_off' : 'ai_notepad_ready_not_allowed_yet',
    canAsk ? 'allow-microphone' : 'microphone-settings',
  );
}

/**
 * Null until the host has responded, and on Windows and Linux, where recording the sound of a call needs no permission.
 */
function callAudioReadinessRow(readiness: CaptureReadiness | null): ReadinessRow | null {
  const screen = readiness?.screen;
  if (!screen) return null;
  if (screen === 'granted') return row('screen', 'ready', 'ai_notepad_ready_allowed');
  if (screen === 'unknown') return row('screen', 'ready', 'ai_notepad_ready_asked_when_recording');
  const detail = isPermissionBlocked(screen) ? 'ai_notepad_ready_call_audio_off' : 'ai_notepad_ready_call_audio_ask';
  return row('screen', 'needs', detail, 'screen-settings');
}

export function readinessChecks(reported: Model, readiness: CaptureReadiness | null): ReadinessRow[] {
  // While the meeting assistant is off, the host may not have reported the state of the model since the start.
  const isInstalled = reported.state === 'unknown' && readiness?.hasModel;
  const model = isInstalled ? { ...reported, state: 'ready' as const } : reported;
  const callAudio = callAudioReadinessRow(readiness);
  // Without the transcription program, the transcription model is useless, so its state isn't shown.
  const transcription =
    readiness?.canTranscribe === false ? row('model', 'needs', 'capture_bar_engine_missing') : modelReadinessRow(model);
  return [transcription, microphoneReadinessRow(readiness), ...(callAudio ? [callAudio] : [])];
}
