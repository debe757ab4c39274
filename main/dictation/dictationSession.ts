import type { BrowserWindow } from 'electron';
import { z } from 'zod';
import {
  dictationChannels as channels,
  type DictationStart,
  type DictationState,
} from '../../common/dictationChannels';
import { isRecord } from '../../common/isRecord';
import { messageOf } from '../../common/messageOf';
import type { TranscriptEvent } from '../../common/zozuri/zozuriRecords';
import { createWhisperEngine } from '../../packages/zozuri-lib/main';
import { getSidecarPaths } from '../../packages/zozuri-lib/main/getSidecarPaths';
import { hostLog } from '../hostLog';
import { handlePageRequest, onPageMessage } from '../ipc/pageMessages';
import { isZozuriCaptureActive, resolveWhisperModelPath, setDictating } from '../zozuri/zozuriService';

const LONGEST_SILENCE_MS = 600_000;
/**
 * With these arguments, a sentence ends after a shorter silence than in a meeting, so that dictated text appears
 * sooner.
 */
const ENGINE_ARGUMENTS = ['--silence-ms', '500', '--min-utterance-ms', '200'];

interface Session {
  engine: ReturnType<typeof createWhisperEngine> | null;
  silence: NodeJS.Timeout;
}

let getMainWindow: () => BrowserWindow | null = () => null;
/** The running dictation. There can be only one at a time. */
let session: Session | null = null;
/**
 * The dictation whose text is sent to the page. It stays set while the dictation ends, so that the last words still
 * arrive.
 */
let heard: Session | null = null;

export const isDictationActive = (): boolean => session !== null;

const note = (text: string) => hostLog.info(`[dictation] ${text}`);

function push(channel: string, payload: { text: string } | DictationState): void {
  const win = getMainWindow();
  if (win && !win.isDestroyed()) win.webContents.send(channel, payload);
}

function readLanguage(request: unknown): string {
  const given = isRecord(request) && typeof request.language === 'string' ? request.language : '';
  const [language = ''] = given.toLowerCase().split('-');
  return /^[a-z]{2,3}$/.test(language) ? language : 'en';
}

/** Ends the dictation. Resolves when the page has received the last words. */
async function end(): Promise<void> {
  const ended = session;
  if (!ended) return;
  session = null;
  setDictating(false);
  clearTimeout(ended.silence);
  try {
    await ended.engine?.stop();
  } catch (error) {
    hostLog.warn(`[dictation] engine stop threw: ${messageOf(error)}`);
  }
}

function fail(reason: 'engine-failed' | 'idle-timeout'): void {
  void end();
  push(channels.state, { phase: 'error', reason });
}

/** Ends the dictation after a long time without audio, because its page has probably closed without ending it. */
const watchSilence = (): NodeJS.Timeout =>
  setTimeout(() => {
    note(`no audio for ${LONGEST_SILENCE_MS}ms — tearing down leaked session`);
    fail('idle-timeout');
  }, LONGEST_SILENCE_MS).unref();

function passOn(from: Session, event: TranscriptEvent): void {
  if (event.gap || heard !== from) return;
  if (event.isError) {
    hostLog.warn(`[dictation] engine error transcript: ${event.text}`);
    if (session === from) fail('engine-failed');
    return;
  }
  const text = event.text.trim();
  if (event.isFinal && event.source === 'mic' && text) push(channels.transcript, { text });
}

async function findModel(): Promise<string | null> {
  try {
    return await resolveWhisperModelPath();
  } catch (error) {
    hostLog.warn(`[dictation] model resolution failed: ${messageOf(error)}`);
    return null;
  }
}

async function start(request: unknown): Promise<DictationStart> {
  if (isZozuriCaptureActive()) {
    note('start refused — meeting capture active');
    return { ok: false, reason: 'meeting-capture-active' };
  }
  if (session) {
    session.silence.refresh();
    return { ok: true, alreadyActive: true };
  }
  const mine: Session = { engine: null, silence: watchSilence() };
  session = mine;
  heard = mine;
  setDictating(true);
  const { whisperSidecar: sidecarPath } = getSidecarPaths();
  const modelPath = sidecarPath && (await findModel());
  // If the page has ended this dictation during the search for the speech model, the dictation must not start any more.
  if (session !== mine) return { ok: false, reason: 'ended' };
  if (!modelPath) {
    if (!sidecarPath) hostLog.warn('[dictation] the transcriber is not on this machine — dictation is unavailable');
    void end();
    return { ok: false, reason: sidecarPath ? 'model-missing' : 'sidecar-missing' };
  }
  const engine = createWhisperEngine({ log: hostLog, onTranscript: (event) => passOn(mine, event) });
  mine.engine = engine;
  // Not awaited, because the speech engine can already receive audio while it is starting.
  engine.start({ sidecarPath, modelPath, language: readLanguage(request), extraArgs: ENGINE_ARGUMENTS }).then(
    () => {
      if (session !== mine) return;
      note('whisper engine ready');
      push(channels.state, { phase: 'ready' });
    },
    (error) => {
      if (session !== mine) return;
      hostLog.error(`[dictation] engine failed to start: ${messageOf(error)}`);
      fail('engine-failed');
    },
  );
  note('session started (mic-only, on-device whisper)');
  return { ok: true };
}

function hear(chunk: unknown): void {
  const isBytes = chunk instanceof ArrayBuffer || ArrayBuffer.isView(chunk);
  if (!session?.engine || !isBytes || chunk.byteLength === 0) return;
  session.silence.refresh();
  const sound = ArrayBuffer.isView(chunk) ? new Uint8Array(chunk.buffer, chunk.byteOffset, chunk.byteLength) : null;
  session.engine.feedAudio('mic', sound ?? new Uint8Array(chunk as ArrayBuffer));
}

export function installDictationHandlers(mainWindow: () => BrowserWindow | null): void {
  getMainWindow = mainWindow;
  const anything = z.tuple([z.unknown()]);
  handlePageRequest(channels.start, anything, (_event, request) => start(request));
  handlePageRequest(channels.flush, z.tuple([]), () => {
    session?.engine?.flush();
    return { ok: Boolean(session?.engine) };
  });
  handlePageRequest(channels.end, z.tuple([]), async () => {
    await end();
    return { ok: true };
  });
  onPageMessage(channels.audioChunk, anything, (_event, chunk) => hear(chunk));
  note('IPC handlers installed');
}
