import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { app } from 'electron';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import { createModelManager } from '../../packages/zozuri-lib/main';
import { hostLog } from '../hostLog';
import { hostNetwork } from '../network/hostNetwork';
import { transcriptionProblems } from './captureRules';
import { pushToMainWindow, zozuriState } from './zozuriState';

/** Who publishes the speech models: the 44 bytes of an Ed25519 key. Without a publisher's own, no model is taken. */
const PUBLISHER_KEY: string =
  import.meta.env.VITE_MODEL_PUBLISHER_KEY || 'MCowBQYDK2VwAyEArZZXkwCs9DN+xbvRpnt1KJR//lQp+UALRlPXf+OZR+A=';
const WHISPER_MODEL_PUBLIC_KEY_PEM = `-----BEGIN PUBLIC KEY-----\n${PUBLISHER_KEY}\n-----END PUBLIC KEY-----`;

/** A model that lies on the disk is found within this time. One that has to be loaded first takes minutes. */
const LONGEST_LOOK_MS = 3000;

let manager: ReturnType<typeof createModelManager> | null = null;

/** One for the life of the process: a download goes on whatever happens to the capture that wanted it. */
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

/** Rejects when there is no model and none can be had. */
export const resolveWhisperModelPath = async (): Promise<string> => (await sharedModelManager().ensureModel()).path;

/** For a capture that begins now: it says that it waits for the model, and goes on by itself once that has come. */
export const modelPathForCapture = (): Promise<string | null> =>
  Promise.race([resolveWhisperModelPath(), wait(LONGEST_LOOK_MS, null, { ref: false })]);

let resuming: Promise<boolean> | null = null;

/** Whether what is said in the running capture is written down. */
export function resumeTranscriptionAfterModel(): Promise<boolean> {
  // The start looks for the model too, whose answer comes here again.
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
