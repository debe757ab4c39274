import { messageOf } from '../../../../../common/messageOf';
import { monotonicTime } from '../../../../../common/monotonicTime';
import type { SoundSource, TranscriptEvent } from '../../../../../common/zozuri/zozuriRecords';
import { guardedCallback, type LibraryLog } from '../../libraryLog';
import { createAudioBacklog } from './audioBacklog';
import { type AudioChunk, createGapCollector } from './gapCollector';
import { type OpenSocket, openWebSocket, RelayConnection, type RelayEvent } from './relayConnection';
import { createSpeakerLabels } from './speakerLabels';

const DEFAULT_CONNECT_TIMEOUT_MS = 5000;
const FAILED_SENDS_BEFORE_FALLBACK = 3;
const STOP_GRACE_MS = 6000;
/**
 * Milliseconds without a message after which the connection counts as lost. `ACK_SILENCE_MS` applies to relay servers
 * that confirm audio, because they send messages more often.
 */
const ACK_SILENCE_MS = 10_000;
const KEEPALIVE_TIMEOUT_MS = 75_000;
const RECONNECT_WINDOW_MS = 60_000;
/**
 * Milliseconds to wait before each attempt to reconnect. If all these attempts are used up within
 * `RECONNECT_WINDOW_MS`, another transcription engine takes over.
 */
const RECONNECT_BACKOFF_MS = [250, 1000, 2500, 5000];
const RECONNECT_MAX_ATTEMPTS = RECONNECT_BACKOFF_MS.length;
/**
 * Milliseconds for which the old connection stays open to finish its lines, after the relay server has asked for a new
 * one.
 */
const DRAIN_MAX_MS = 5000;

interface RelayStart {
  relayUrl: string | null;
  ticket: string | null;
  language?: string;
  vocabulary?: readonly string[];
  sessionId?: string | null;
}

export interface CloudEngineOptions {
  onTranscript?: (event: TranscriptEvent) => void;
  /** Changes the text of each line, for example to correct the spelling of names. */
  transformText?: (text: string) => string;
  /** Called when the relay server can no longer be used. Another engine must continue the capture. */
  onFallback?: (reason: string) => void;
  /**
   * Returns a new ticket, which allows one connection to the relay server. Without this function, a lost connection
   * can't be replaced, and another engine must continue.
   */
  getTicket?: () => Promise<string | null>;
  onReconnecting?: (reason: string, attempt: number) => void;
  onReconnected?: () => void;
  log?: LibraryLog;
  openSocket?: OpenSocket;
  connectTimeoutMs?: number;
}

/** The relay server accepts audio only in the phase "ready". While connecting and reconnecting, audio waits. */
type Phase = 'connecting' | 'ready' | 'reconnecting' | 'stopping' | 'ended';

const isName = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** Transcribes through the company's relay server. Reconnects when the connection is lost. */
export function createCloudEngine(options: CloudEngineOptions = {}) {
  let run: ReturnType<typeof createRun> | null = null;
  return {
    /** Connects to the relay server. Resolves when the server is ready. */
    async start(to: RelayStart): Promise<void> {
      if (!to.relayUrl) throw new Error('cloud relay url missing');
      if (!to.ticket) throw new Error('cloud relay ticket missing');
      void run?.stop();
      run = createRun(options, { ...to, relayUrl: to.relayUrl });
      await run.start(to.ticket);
    },
    /**
     * Sends audio to the relay server. Without a connection, or if sending fails, the audio is kept for the next
     * connection. Returns false if sending fails or the transcription has ended.
     */
    feedAudio: (source: SoundSource, audio: Uint8Array, heardAt = monotonicTime()): boolean =>
      run?.feed({ source, audio, fedAt: heardAt }) ?? false,
    /** Tells the relay server to finish the current sentences. */
    flush: (): void => run?.flush(),
    /** Stops the transcription. Resolves when the relay server has sent its last lines. */
    stop: async (): Promise<void> => run?.stop(),
    isActive: (): boolean => run?.isActive() ?? false,
    isReady: (): boolean => run?.phase() === 'ready',
    isReconnecting: (): boolean => run?.phase() === 'reconnecting',
  };
}

export type CloudEngine = ReturnType<typeof createCloudEngine>;

/** Everything that belongs to one transcription, from its start to its stop. */
function createRun(
  {
    onTranscript,
    transformText = (text) => text,
    onFallback,
    getTicket,
    onReconnecting,
    onReconnected,
    log = console,
    openSocket = openWebSocket,
    connectTimeoutMs = DEFAULT_CONNECT_TIMEOUT_MS,
  }: CloudEngineOptions,
  { relayUrl, language = 'en', vocabulary = [], sessionId = null }: RelayStart & { relayUrl: string },
) {
  const note = (text: string) => log.info(`[zozuri] [cloud] ${text}`);
  const complain = (text: string) => log.error(`[zozuri] [cloud] ${text}`);
  const report = guardedCallback(onTranscript, '[zozuri] [cloud] onTranscript', log);
  const tellFallback = guardedCallback(onFallback, '[zozuri] [cloud] onFallback', log);
  const tellReconnecting = guardedCallback(onReconnecting, '[zozuri] [cloud] onReconnecting', log);
  const tellReconnected = guardedCallback(onReconnected, '[zozuri] [cloud] onReconnected', log);

  const gap = createGapCollector();
  const backlog = createAudioBacklog(gap.add);
  const speakerLabel = createSpeakerLabels();
  let phase: Phase = 'connecting';
  let connections = 0;
  let current: RelayConnection | null = null;
  /** The old connection, which still finishes its lines after the relay server has asked for a new one. */
  let draining: { connection: RelayConnection; timer: NodeJS.Timeout } | null = null;
  let failedSends = 0;
  let lossTimes: number[] = [];
  let silenceTimer: NodeJS.Timeout | undefined;
  let reconnectTimer: NodeJS.Timeout | undefined;
  let stopping: Promise<void> | null = null;
  let tellClosed: () => void = () => {};

  const isActive = () => phase === 'connecting' || phase === 'ready' || phase === 'reconnecting';

  function reportGap(): void {
    const lost = gap.take();
    if (!lost) return;
    note(`${Math.round(((lost.endAt ?? 0) - lost.startAt) / 1000)}s of audio could not be transcribed`);
    report(lost);
  }

  /** Reports unfinished lines with their text so far, because the rest will never arrive. */
  function recoverLines(connection: RelayConnection | null, source?: SoundSource): void {
    for (const line of connection?.lines.take(source) ?? []) report(line);
  }

  function connect(ticket: string, lostFor: string | null): Promise<void> {
    return new Promise((resolve, reject) => {
      let connection: RelayConnection | null = null;
      let wasReady = false;
      const fail = (error: Error) => {
        if (wasReady) return;
        clearTimeout(tooLate);
        // After a stop, `finish` waits until the connection in `current` closes, so `current` must not be set to null.
        if (connection === current && isActive()) current = null;
        connection?.close();
        reject(error);
      };
      const tooLate = setTimeout(
        () => fail(new Error(`relay did not become ready in ${connectTimeoutMs} ms`)),
        connectTimeoutMs,
      );
      try {
        connections += 1;
        connection = new RelayConnection({
          url: relayUrl,
          ticket,
          number: connections,
          openSocket,
          onOpen: (opened) =>
            opened.sendCommand({
              cmd: 'start',
              sessionId,
              language,
              keywords: vocabulary,
              sources: ['mic', 'system'],
              ...(lostFor !== null && { reconnect: true }),
            }),
          onEvent: (sender, event) => {
            if (sender === current && event.event === 'ready' && isActive() && phase !== 'ready') {
              clearTimeout(tooLate);
              wasReady = true;
              resolve();
              becomeReady(sender, event, lostFor);
            } else {
              handleEvent(sender, event);
            }
          },
          onError: (error) => {
            complain(`socket error: ${messageOf(error) || 'socket error'}`);
            fail(error);
          },
          onClose: (closed, code) => {
            fail(new Error(`relay closed before ready (${code})`));
            handleClose(closed, code);
          },
        });
        current = connection;
      } catch (error) {
        fail(error as Error);
      }
    });
  }

  function becomeReady(connection: RelayConnection, event: RelayEvent, lostFor: string | null): void {
    phase = 'ready';
    failedSends = 0;
    const provider = isName(event.provider) ? event.provider : null;
    connection.acknowledges = typeof event.ackMs === 'number' && event.ackMs > 0;
    const acks = connection.acknowledges ? ' acks' : '';
    note(
      `relay ready — provider=${provider} protocol=${event.protocol}${acks}${lostFor === null ? '' : ' (reconnected)'}`,
    );
    watchSilence(connection);
    const again = backlog.takeUnacknowledged();
    if (again.length > 0) {
      const bytes = again.reduce((sum, { audio }) => sum + audio.length, 0);
      note(`re-sending ${Math.round(bytes / 32_000)}s the relay never acknowledged`);
    }
    for (const piece of [...again, ...backlog.takeWaiting()]) feed(piece);
    reportGap();
    if (lostFor === null || phase !== 'ready') return;
    note(`reconnected after ${lostFor}`);
    tellReconnected();
  }

  function feed(piece: AudioChunk): boolean {
    if (!isActive()) return false;
    if (phase !== 'ready' || !current) {
      backlog.wait(piece);
      return true;
    }
    // This connection is already closing, so the audio must be sent through the next one.
    if (!current.isOpen) {
      backlog.sendAgain(piece);
      return false;
    }
    try {
      current.sendAudio(piece.source, piece.audio);
    } catch (error) {
      backlog.sendAgain(piece);
      failedSends += 1;
      complain(`send failed (${failedSends}): ${messageOf(error)}`);
      if (failedSends >= FAILED_SENDS_BEFORE_FALLBACK) loseConnection('send_failed');
      return false;
    }
    failedSends = 0;
    if (current.acknowledges) backlog.sent(piece);
    return true;
  }

  function watchSilence({ acknowledges }: RelayConnection): void {
    clearTimeout(silenceTimer);
    const longest = acknowledges ? ACK_SILENCE_MS : KEEPALIVE_TIMEOUT_MS;
    silenceTimer = setTimeout(() => {
      note(`nothing from the relay for ${longest} ms — reconnecting`);
      loseConnection('stale');
    }, longest);
  }

  function handleEvent(connection: RelayConnection, event: RelayEvent): void {
    const isCurrent = connection === current;
    if (!isCurrent && connection !== draining?.connection) return;
    if (isCurrent && phase === 'ready') watchSilence(connection);
    if (event.event === 'segment') {
      reportSegment(connection, event);
    } else if (event.event === 'interrupted') {
      recoverLines(connection, event.source === 'system' ? 'system' : 'mic');
    } else if (isCurrent) {
      handleRelayState(event);
    }
  }

  function handleRelayState(event: RelayEvent): void {
    const reason = isName(event.reason) ? event.reason : 'unspecified';
    switch (event.event) {
      case 'ack': {
        const received = (event.received ?? {}) as Partial<Record<SoundSource, unknown>>;
        for (const source of ['mic', 'system'] as const) {
          const bytes = received[source];
          if (typeof bytes === 'number' && Number.isFinite(bytes)) backlog.acknowledge(source, bytes);
        }
        break;
      }
      case 'fallback':
        fallBack(`relay:${reason}`);
        break;
      case 'reconnect':
        changeConnection(reason);
        break;
      case 'exiting':
        if (phase === 'ready') loseConnection('relay:exiting');
        break;
      case 'error':
        complain(`relay error: ${event.message}`);
    }
  }

  function reportSegment(connection: RelayConnection, event: RelayEvent): void {
    const heard = typeof event.text === 'string' ? event.text : '';
    const text = heard && transformText(heard);
    const isFinal = event.isFinal === true;
    if (!text && !isFinal) return;
    const spoken = isName(event.language) ? event.language : language;
    const line = {
      text,
      isFinal,
      source: event.source === 'system' ? ('system' as const) : ('mic' as const),
      languages: [spoken],
      detectedLanguage: spoken,
      ...(event.speaker ? { speaker: speakerLabel(connection.number, event.speaker, event.speakerSet) } : {}),
      ...(typeof event.startMs === 'number' && { startMs: event.startMs }),
      ...(typeof event.endMs === 'number' && { endMs: event.endMs }),
      engine: 'cloud' as const,
    };
    connection.lines.follow(line);
    report(line);
  }

  function handleClose(connection: RelayConnection, code: number): void {
    if (connection === draining?.connection) endDraining();
    if (connection !== current) return;
    if (phase === 'stopping') tellClosed();
    else if (phase === 'ready') loseConnection(`socket_closed:${code}`);
  }

  function endDraining(): void {
    if (!draining) return;
    const { connection, timer } = draining;
    draining = null;
    clearTimeout(timer);
    recoverLines(connection);
    connection.close();
  }

  /**
   * Opens a new connection, because the relay server has asked for it. Meanwhile, the old connection finishes its
   * lines.
   */
  function changeConnection(reason: string): void {
    if (phase !== 'ready' || !current) return;
    endDraining();
    draining = { connection: current, timer: setTimeout(endDraining, DRAIN_MAX_MS) };
    current = null;
    loseConnection(`relay:${reason}`);
  }

  function loseConnection(reason: string): void {
    if (!isActive()) return;
    phase = 'reconnecting';
    clearTimeout(silenceTimer);
    const lost = current;
    current = null;
    lost?.close();
    recoverLines(lost);
    backlog.endConnection();
    const now = Date.now();
    lossTimes = [...lossTimes.filter((time) => now - time <= RECONNECT_WINDOW_MS), now];
    const attempt = lossTimes.length;
    const delay = RECONNECT_BACKOFF_MS[attempt - 1];
    if (!getTicket) {
      fallBack(reason);
    } else if (delay === undefined) {
      fallBack(`reconnect_exhausted:${reason}`);
    } else {
      note(`connection lost (${reason}) — reconnecting, attempt ${attempt}/${RECONNECT_MAX_ATTEMPTS} in ${delay} ms`);
      reconnectTimer = setTimeout(() => void reconnect(getTicket, reason), delay);
      tellReconnecting(reason, attempt);
    }
  }

  async function reconnect(askTicket: () => Promise<string | null>, reason: string): Promise<void> {
    const ticket = await askTicket().catch((error: unknown) => {
      complain(`ticket for reconnect unavailable: ${messageOf(error)}`);
      return null;
    });
    if (!isActive()) return;
    if (!ticket) {
      loseConnection('no_ticket');
      return;
    }
    try {
      await connect(ticket, reason);
    } catch (error) {
      if (!isActive()) return;
      complain(`reconnect failed: ${messageOf(error)}`);
      loseConnection('reconnect_failed');
    }
  }

  function clearTimers(): void {
    clearTimeout(silenceTimer);
    clearTimeout(reconnectTimer);
  }

  function fallBack(reason: string): void {
    if (!isActive()) return;
    phase = 'ended';
    clearTimers();
    const lost = current;
    current = null;
    recoverLines(lost);
    endDraining();
    backlog.endConnection();
    backlog.dropWaiting();
    reportGap();
    note(`falling back to on-device transcription: ${reason}`);
    lost?.close();
    tellFallback(reason);
  }

  async function finish(): Promise<void> {
    phase = 'stopping';
    clearTimers();
    endDraining();
    backlog.dropWaiting();
    const connection = current;
    if (connection?.isOpen) {
      await new Promise<void>((resolve) => {
        const tooLate = setTimeout(resolve, STOP_GRACE_MS);
        tellClosed = () => {
          clearTimeout(tooLate);
          resolve();
        };
        connection.sendCommand({ cmd: 'stop' });
      });
    }
    current = null;
    phase = 'ended';
    connection?.close();
    recoverLines(connection);
    backlog.endConnection();
    backlog.dropWaiting();
    reportGap();
  }

  return {
    async start(ticket: string): Promise<void> {
      try {
        await connect(ticket, null);
      } catch (error) {
        fallBack(/timed out|did not become ready/.test(messageOf(error)) ? 'connect_timeout' : 'connect_error');
        throw error;
      }
    },
    feed,
    flush(): void {
      if (phase === 'ready') current?.sendCommand({ cmd: 'flush' });
    },
    stop(): Promise<void> {
      if (isActive()) stopping = finish();
      return stopping ?? Promise.resolve();
    },
    isActive,
    phase: (): Phase => phase,
  };
}
