/*
 * Lets a client stream sound over a WebSocket and sends back what a local speech recognition
 * program makes of it. A client first needs a ticket, which `connect` uses up before it upgrades
 * the connection and hands it to `serve`. From then on, frames go to the program's standard input,
 * and its output lines return as JSON events, along with regular counts of the received sound.
 */
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';

const PATH = '/api/v1/ai_notepad/transcription/stream';
const PROTOCOL = 'vuzirodez.transcription.v1';
const TICKET_LIFE_MS = 60_000;
const ACK_MS = 500;
/**
 * Every frame starts with this header, whether it carries sound or a command. A sound frame of
 * 3208 bytes thus counts as 3200.
 */
const HEADER_BYTES = 8;

/**
 * The client's own speech recognition program, which the mock server uses as well. Each connection starts a new
 * process.
 */
const PROGRAM = join(process.cwd(), 'native-agent/linux/whisper-sidecar');
const MODEL = '/usr/share/pocketsphinx/model/en-us';

const tickets = new Map<string, number>();

/** Returns a ticket, which allows one connection to the online speech recognition within the next minute. */
export function createRelayTicket(): string {
  const ticket = randomUUID();
  tickets.set(ticket, Date.now() + TICKET_LIFE_MS);
  return ticket;
}

function takeTicket(protocols: string): boolean {
  const ticket = /bearer\.([\w-]+)/.exec(protocols)?.[1] ?? '';
  const isValid = (tickets.get(ticket) ?? 0) > Date.now();
  // The ticket is removed whether or not it is still valid, so a second connection with it is
  // refused.
  tickets.delete(ticket);
  return isValid;
}

/**
 * Simulates the online speech recognition, which transcribes the microphone and the system's sound over a WebSocket.
 */
export class TranscriptionRelay {
  /**
   * Without `handleProtocols`, `ws` would choose the first protocol the client offers, which could
   * be the entry that carries the ticket.
   */
  private readonly sockets = new WebSocketServer({ noServer: true, handleProtocols: () => PROTOCOL });

  handles(request: IncomingMessage): boolean {
    return request.url?.split('?')[0] === PATH;
  }

  connect(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    if (!takeTicket(String(request.headers['sec-websocket-protocol']))) {
      socket.end('HTTP/1.1 401 Unauthorized\r\nconnection: close\r\n\r\n');
      return;
    }
    this.sockets.handleUpgrade(request, socket, head, serve);
  }

  /** Closes every connection without a close message, like a network failure. */
  dropAll(): void {
    for (const client of this.sockets.clients) client.terminate();
  }
}

function serve(client: WebSocket): void {
  const received = { mic: 0, system: 0 };
  let program: ChildProcessWithoutNullStreams | null = null;
  const say = (event: Record<string, unknown>) => client.send(JSON.stringify(event));
  const acknowledging = setInterval(() => say({ event: 'ack', received }), ACK_MS);

  function start(language: unknown): void {
    program = spawn(PROGRAM, ['--model', MODEL, '--language', String(language)], { stdio: 'pipe' });
    createInterface({ input: program.stdout }).on('line', (line) => {
      const event = JSON.parse(line);
      // The program's `hello` is held back and its `ready` is replaced by the relay's own. Other
      // events pass unchanged.
      if (event.event === 'ready') say({ event: 'ready', provider: 'stand-in', protocol: 1, ackMs: ACK_MS });
      else if (event.event !== 'hello') say(event);
    });
    // Writing to a program that has already ended raises an error on this stream, and without a
    // listener it would end the whole mock server.
    program.stdin.on('error', () => {});
    program.on('error', (error) => say({ event: 'error', message: error.message }));
    // `close` comes after the program's output streams have closed, so the last counts are sent
    // before the connection ends.
    program.on('close', () => {
      say({ event: 'ack', received });
      client.close();
    });
  }

  client.on('message', (frame: Buffer) => {
    const isSound = frame[0] === 0;
    // Byte 0 is zero for sound, and byte 1 then tells the source: zero for the system, otherwise
    // the microphone.
    if (isSound) received[frame[1] ? 'mic' : 'system'] += frame.length - HEADER_BYTES;
    const command = isSound ? null : JSON.parse(frame.toString('utf8', HEADER_BYTES));
    // Only `start` is handled here. Other commands reach the program as whole frames, header
    // included.
    if (command?.cmd === 'start') start(command.language);
    else program?.stdin.write(frame);
  });
  client.on('error', () => client.terminate());
  client.on('close', () => {
    clearInterval(acknowledging);
    // Ending the input tells the program that no more frames follow, without killing it.
    program?.stdin.end();
  });
}
