import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { app } from 'electron';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import { createModelManager } from '../../packages/zozuri-lib/main';
import { hostLog } from '../hostLog';
import { hostNetwork } from '../network/hostNetwork';
import { transcriptionProblems } from './captureRules';
import { pushToMainWindow, zozuriState } from './zozuriState';

/**
 * Ed25519 key that verifies downloaded speech models. The default key accepts no models, so each build needs its own
 * key.
 */
const PUBLISHER_KEY: string =
  import.meta.env.VITE_MODEL_PUBLISHER_KEY || 'MCowBQYDK2VwAyEArZZXkwCs9DN+xbvRpnt1KJR//lQp+UALRlPXf+OZR+A=';
const WHISPER_MODEL_PUBLIC_KEY_PEM = `-----BEGIN PUBLIC KEY-----\n${PUBLISHER_KEY}\n-----END PUBLIC KEY-----`;

/** Milliseconds to wait for the speech model. This is enough to find it on the disk, but not to download it. */
const LONGEST_LOOK_MS = 3000;

let manager: ReturnType<typeof createModelManager> | null = null;

/**
 * Returns the model manager, which all captures share, so that a download continues after the capture that needed it
 * has ended.
 */
function sharedModelManager(): NonNullable<typeof manager> {
  manager ??= createModelManager({
    modelsDir: join(app.getPath('userData'), 'models', 'whisper'),
    appVersion: app.getVersion(),
    model: process.platform === 'darwin' && process.arch === 'arm64' ? 'small.en' : 'base.en',
    publicKeyPem: WHISPER_MODEL_PUBLIC_KEY_PEM,
    fetch: hostNetwork.fetch,
    log: (text) => hostLog.info(text),
    onStatus(status) {
      const { state, version, error } = status;
      const details = [version && ` v${version}`, error && ` error=${error}`].filter(Boolean).join('');
      hostLog.info(`[zozuri] [model] status=${state}${details}`);
      pushToMainWindow(channels.modelStatus, status);
      if (state === 'ready') void resumeTranscriptionAfterModel();
    },
    onProgress: (progress) => pushToMainWindow(channels.modelProgress, progress),
  });
  return manager;
}

/** Returns the path of the speech model, and downloads the model if necessary. Rejects when the download fails. */
export const resolveWhisperModelPath = async (): Promise<string> => (await sharedModelManager().ensureModel()).path;

/** True when the speech model is on this computer. Never starts a download. */
export const hasWhisperModel = async (): Promise<boolean> => (await sharedModelManager().getActiveModelPath()) !== null;

/**
 * Returns the path of the speech model. Null when the model must be downloaded first. The transcription then starts
 * after the download.
 */
export const modelPathForCapture = (): Promise<string | null> =>
  Promise.race([resolveWhisperModelPath(), wait(LONGEST_LOOK_MS, null, { ref: false })]);

let resuming: Promise<boolean> | null = null;

/**
 * Starts the transcription if the running capture has none, for example because the speech model was missing. Returns
 * false when that fails.
 */
export function resumeTranscriptionAfterModel(): Promise<boolean> {
  // Starting the transcription loads the speech model, which calls this function again. Both calls share one promise.
  resuming ??= resume().finally(() => {
    resuming = null;
  });
  return resuming;
}

async function resume(): Promise<boolean> {
  const { capture, running } = zozuriState;
  const { recording, problems = [] } = capture?.getState() ?? {};
  const missing = problems.filter((problem) => transcriptionProblems.includes(problem));
  if (!recording || missing.length === 0) return true;
  hostLog.info('[zozuri] the model is here — transcription starts for the recording');
  const isStarted = await running?.manager.startTranscription().catch((error: unknown) => {
    hostLog.error('[zozuri] starting transcription for the recording threw', error);
  });
  if (!isStarted) return false;
  for (const problem of missing) capture?.clearProblem(problem);
  return true;
}
