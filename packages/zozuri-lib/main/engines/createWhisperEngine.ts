import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { isPlainObject } from '../../../../common/isRecord';
import { messageOf } from '../../../../common/messageOf';
import { monotonicTime } from '../../../../common/monotonicTime';
import type { SoundSource, TranscriptEvent, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';
import { guardedCallback, type LibraryLog } from '../libraryLog';
import { encodeCommand, encodeFrame } from './encodeFrame';
import { SoundClock } from './SoundClock';
import { UnfinishedLines } from './UnfinishedLines';
import { thresholdArguments, vocabularyPrompt } from './whisperArguments';

const READY_TIMEOUT_MS = 90_000;
/**
 * After a stop, the speech program still transcribes the rest of the audio. If it returns nothing for this many
 * milliseconds, it is killed.
 */
const STOP_GRACE_MS = 15_000;
const KILL_GRACE_MS = 3000;
const MOST_RESTARTS = 2;
const KEPT_ERROR_LINES = 20;
const MOST_ERROR_CHARACTERS = 300;

interface WhisperStart {
  sidecarPath: string | null;
  modelPath: string | null;
  language?: string;
  /** Names and terms that are likely to be said, so that the speech program recognises them more often. */
  vocabulary?: string | readonly string[];
  extraArgs?: readonly string[];
}

export interface WhisperEngineOptions {
  onTranscript?: (event: TranscriptEvent) => void;
  /** Changes the text of each line, for example to correct the spelling of names. */
  transformText?: (text: string) => string;
  /**
   * Called when the transcription has stopped for good, because the speech program has crashed too often or can't be
   * restarted.
   */
  onGiveUp?: () => void;
  log?: LibraryLog;
  spawn?: (path: string, args: string[]) => ChildProcessWithoutNullStreams;
}

/** The audio that one process of the speech program has received, and what it has transcribed so far. */
interface Hearing {
  clock: SoundClock;
  lines: UnfinishedLines;
  writtenUntil: number;
}

const spawnHidden = (path: string, args: string[]) => spawn(path, args, { stdio: 'pipe', windowsHide: true });

/**
 * Transcribes on this computer. A separate speech program receives the audio of the user and of the other participants,
 * and returns lines.
 */
export function createWhisperEngine({
  onTranscript,
  transformText = (text) => text,
  onGiveUp,
  log = console,
  spawn: startProgram = spawnHidden,
}: WhisperEngineOptions = {}) {
  const report = guardedCallback(onTranscript, '[zozuri] [whisper] onTranscript', log);
  const note = (text: string) => log.info(`[zozuri] [whisper] ${text}`);
  const complain = (text: string) => log.error(`[zozuri] [whisper] ${text}`);

  /**
   * The process that receives the audio. Null after a stop, even while the stopped process still returns its last
   * lines.
   */
  let current: ChildProcessWithoutNullStreams | null = null;
  let isReady = false;
  /**
   * Converts positions in the audio to times. Replaced when the speech program restarts, because the positions then
   * begin at 0 again.
   */
  let clock = new SoundClock();
  /** Number of restarts after crashes since the last call of `start`. */
  let restarts = 0;
  /**
   * Counts the stops. If this number changes while a crashed speech program restarts, the restart is no longer needed,
   * so its failure isn't reported.
   */
  let request = 0;

  function argumentsFor({ modelPath, language = 'en', vocabulary = [], extraArgs = [] }: WhisperStart): string[] {
    const prompt = vocabularyPrompt(vocabulary, log);
    return [
      ...['--model', modelPath ?? '', '--language', language],
      ...thresholdArguments(process.env, log),
      ...(prompt ? ['--vocabulary-prompt', prompt] : []),
      ...(process.env.ZOZURI_LOG_SCORES === '1' ? ['--log-scores'] : []),
      ...extraArgs,
    ];
  }

  function reportSegment(segment: Record<string, unknown>, wanted: string, heardBy: Hearing): void {
    const heard = typeof segment.text === 'string' ? segment.text : '';
    const text = heard && transformText(heard);
    const isFinal = segment.isFinal === true;
    if (!text && !isFinal) return;
    const language = typeof segment.language === 'string' && segment.language ? segment.language : wanted;
    const source = segment.source === 'system' ? 'system' : 'mic';
    const endedAt = Number.isFinite(segment.endMs) && heardBy.clock.timeOf(source, segment.endMs as number);
    const line: TranscriptLine = {
      text,
      isFinal,
      source,
      languages: [language],
      detectedLanguage: language,
      ...(Number.isFinite(segment.startMs) && { startMs: segment.startMs as number }),
      ...(Number.isFinite(segment.endMs) && { endMs: segment.endMs as number }),
      ...(endedAt && { endedAt }),
    };
    heardBy.writtenUntil = Math.max(endedAt || 0, heardBy.writtenUntil);
    heardBy.lines.follow(line);
    report(line);
  }

  /** Starts the speech program. Resolves when it has loaded its model. */
  function run(options: WhisperStart): Promise<void> {
    return new Promise((resolve, reject) => {
      note(`spawning sidecar: ${options.sidecarPath}`);
      const program = startProgram(options.sidecarPath ?? '', argumentsFor(options));
      const startedAt = Date.now();
      const errorLines: string[] = [];
      clock = new SoundClock();
      const hearing: Hearing = { clock, lines: new UnfinishedLines(), writtenUntil: monotonicTime() };
      let wasReady = false;
      current = program;
      isReady = false;

      const tooLate = setTimeout(() => {
        complain('sidecar did not become ready in time');
        program.kill('SIGKILL');
        reject(new Error('whisper sidecar ready timeout'));
      }, READY_TIMEOUT_MS);

      function handleLine(line: string): void {
        if (!line.trim()) return;
        let event: unknown;
        try {
          event = JSON.parse(line);
        } catch {
          note('non-JSON stdout line ignored');
          return;
        }
        if (!isPlainObject(event)) return;
        if (event.event === 'segment') reportSegment(event, options.language ?? 'en', hearing);
        else if (event.event === 'error') complain(`sidecar error: ${event.message}`);
        else if (event.event === 'hello')
          note(`sidecar hello — agentVersion=${event.agentVersion} protocol=${event.protocol}`);
        else if (event.event === 'ready') {
          note(`sidecar ready — model=${event.model} threads=${event.threads}`);
          clearTimeout(tooLate);
          wasReady = true;
          if (program !== current) return;
          isReady = true;
          resolve();
        }
      }

      createInterface({ input: program.stdout }).on('line', handleLine);
      createInterface({ input: program.stderr }).on('line', (line) => {
        errorLines.push(line.trim().slice(0, MOST_ERROR_CHARACTERS));
        if (errorLines.length > KEPT_ERROR_LINES) errorLines.shift();
      });
      // Writing to a crashed program causes an error. It is only logged, because the handlers below react to the crash
      // itself.
      program.stdin.on('error', (error) => note(`feed error: ${messageOf(error)}`));
      program.on('error', (error) => {
        complain(`spawn error: ${messageOf(error)}`);
        clearTimeout(tooLate);
        reject(error);
        if (program === current) loseProgram();
      });
      // The event `exit` would come too early, because some of the program's output may not have been read by then.
      program.on('close', (code, signal) => {
        clearTimeout(tooLate);
        const isCurrent = program === current;
        const uptime = Math.round((Date.now() - startedAt) / 1000);
        note(
          `sidecar exited code=${code} active=${isCurrent} signal=${signal} uptimeSec=${uptime} restartsSoFar=${restarts}`,
        );
        if ((isCurrent || !wasReady) && errorLines.length > 0) {
          note(`[diag] sidecar stderr (last ${errorLines.length} lines): ${errorLines.join(' | ')}`);
        }
        for (const line of hearing.lines.take()) report(line);
        // If the speech program was killed after a stop, the audio that it hadn't transcribed yet becomes a gap in the
        // transcript.
        const { writtenUntil } = hearing;
        const { heardUntil } = hearing.clock;
        if (wasReady && !isCurrent && signal && heardUntil > writtenUntil) {
          report({ gap: true, startAt: writtenUntil, endAt: heardUntil, reason: 'engine' });
        }
        reject(new Error(`whisper sidecar exited during startup (code ${code})`));
        if (!isCurrent) return;
        loseProgram();
        if (wasReady) void restart(options);
      });
    });
  }

  function loseProgram(): void {
    current = null;
    isReady = false;
  }

  async function restart(options: WhisperStart): Promise<void> {
    if (restarts === MOST_RESTARTS) {
      giveUp();
      return;
    }
    restarts += 1;
    note(`restarting sidecar (attempt ${restarts}/${MOST_RESTARTS})`);
    const mine = request;
    try {
      await run(options);
    } catch (error) {
      if (mine !== request) return;
      complain(`restart failed: ${messageOf(error)}`);
      giveUp();
    }
  }

  function giveUp(): void {
    loseProgram();
    complain(
      `[diag] giving up after ${restarts} restart(s) — transcription has stopped; audio fed from here on is dropped until a new capture starts`,
    );
    report({
      text: '⚠ Local transcription stopped unexpectedly. Tap Start to resume.',
      isFinal: true,
      source: 'system',
      isError: true,
      languages: [],
      detectedLanguage: null,
    });
    report({ gap: true, startAt: monotonicTime(), endAt: null, reason: 'engine' });
    guardedCallback(onGiveUp, '[zozuri] [whisper] onGiveUp', log)();
  }

  /** Stops the speech program. Settles when it has ended. Lines that it returns until then are still reported. */
  async function stop(): Promise<void> {
    request += 1;
    const program = current;
    loseProgram();
    if (!program) return;
    await new Promise<void>((resolve) => {
      const tooLate = setTimeout(() => {
        program.kill('SIGKILL');
        // Later meetings wait for this promise, so it must settle even if the speech program can't be killed.
        setTimeout(resolve, KILL_GRACE_MS);
      }, STOP_GRACE_MS);
      program.stdout.on('data', () => tooLate.refresh());
      program.once('close', () => {
        clearTimeout(tooLate);
        resolve();
      });
      program.stdin.end(encodeCommand({ cmd: 'stop' }));
    });
  }

  return {
    async start(options: WhisperStart): Promise<void> {
      if (!options.sidecarPath) throw new Error('whisper sidecar path missing');
      if (!options.modelPath) throw new Error('whisper model path missing');
      void stop();
      restarts = 0;
      await run(options);
    },

    /**
     * Passes audio to the speech program. Returns false when the program isn't running, or when it can't keep up and
     * the audio has to wait.
     */
    feedAudio(source: SoundSource, audio: Uint8Array, heardAt = monotonicTime()): boolean {
      if (!current?.stdin.writable) return false;
      clock.hear(source, audio.length, heardAt);
      return current.stdin.write(encodeFrame('audio', source, audio));
    },

    /** Tells the speech program to finish the current sentence. */
    flush(): void {
      if (current?.stdin.writable) current.stdin.write(encodeCommand({ cmd: 'flush' }));
    },

    stop,
    isActive: (): boolean => current !== null,
    isReady: (): boolean => isReady,
  };
}

export type WhisperEngine = ReturnType<typeof createWhisperEngine>;
