/*
 * Decides where captures are transcribed. A caller asks chosenRelay first: if it returns a relay,
 * the program and model on this computer needn't be looked for until that relay fails. Otherwise
 * resolveLocalAssets looks for the program, then for the model, and names the first one that is
 * missing.
 */
import { existsSync } from 'node:fs';
import { messageOf } from '../../../../common/messageOf';
import { getSidecarPaths } from '../getSidecarPaths';
import type { LibraryLog } from '../libraryLog';
import type { CaptureEngineOptions, Relay, Unavailable } from './captureOptions';

export interface LocalAssets {
  sidecarPath: string | null;
  modelPath: string | null;
  /**
   * Null exactly when both paths are set, so callers need to check only this field.
   */
  missing: Unavailable | null;
}

/** Finds the program and the speech model for transcribing on this computer. */
export async function resolveLocalAssets(
  { resolveWhisperModel }: Pick<CaptureEngineOptions, 'resolveWhisperModel'>,
  log: LibraryLog,
): Promise<LocalAssets> {
  const sidecarPath = getSidecarPaths().whisperSidecar;
  if (!sidecarPath) return { sidecarPath, modelPath: null, missing: 'sidecar-missing' };
  const override = process.env.ZOZURI_WHISPER_MODEL_PATH;
  // An override whose file doesn't exist is ignored, and the host's resolver is asked instead.
  if (override && existsSync(override)) {
    log.info(`[zozuri] [whisper] model override active (ZOZURI_WHISPER_MODEL_PATH): ${override}`);
    return { sidecarPath, modelPath: override, missing: null };
  }
  try {
    const modelPath = (await resolveWhisperModel?.()) || null;
    return { sidecarPath, modelPath, missing: modelPath ? null : 'model-missing' };
  } catch (error) {
    log.info(`[zozuri] [whisper] no model: ${messageOf(error)}`);
    return { sidecarPath, modelPath: null, missing: 'model-missing' };
  }
}

/** Returns the company's relay server if it is set to transcribe captures. Null if this computer transcribes them. */
export function chosenRelay({
  getTranscriptionEngine,
  getRelayTicket,
}: CaptureEngineOptions): { relay: Relay; provider: string | null } | null {
  try {
    // Without getRelayTicket, the setting isn't even read and the result is null.
    const setting = getRelayTicket && getTranscriptionEngine?.();
    const url = setting?.relay?.url;
    if (setting?.engine !== 'cloud' || typeof url !== 'string' || !url.startsWith('wss://')) return null;
    return { relay: { url, protocol: setting.relay?.protocol ?? 1 }, provider: setting.provider ?? null };
  } catch {
    // An error in the host's callback also selects this computer.
    return null;
  }
}
