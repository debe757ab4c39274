import { WebSocket } from 'ws';
import { isPlainObject } from '../../../../../common/isRecord';
import type { SoundSource } from '../../../../../common/zozuri/zozuriRecords';
import { encodeCommand, encodeFrame } from '../encodeFrame';
import { UnfinishedLines } from '../UnfinishedLines';

export const PROTOCOL_NAME = 'vuzirodez.transcription.v1';

export type RelayEvent = Record<string, unknown> & { event: string };
export type OpenSocket = (url: string, protocols: string[]) => WebSocket;

export const openWebSocket: OpenSocket = (url, protocols) => new WebSocket(url, protocols);

interface Options {
  url: string;
  ticket: string;
  /** Each new connection of a capture gets the next number, starting with 1. */
  number: number;
  openSocket: OpenSocket;
  onOpen: (connection: RelayConnection) => void;
  onEvent: (connection: RelayConnection, event: RelayEvent) => void;
  onError: (error: Error) => void;
  onClose: (connection: RelayConnection, code: number) => void;
}

function readEvent(data: unknown): RelayEvent | null {
  try {
    const event: unknown = JSON.parse(String(data));
    return isPlainObject(event) && typeof event.event === 'string' ? (event as RelayEvent) : null;
  } catch {
    return null;
  }
}

/** A WebSocket connection to the company's relay server. */
export class RelayConnection {
  readonly number: number;
  /** True when the relay server confirms the audio that it receives. */
  acknowledges = false;
  readonly #socket: WebSocket;
  /** Transcript lines whose end this connection hasn't received yet. */
  readonly lines = new UnfinishedLines();

  constructor({ url, ticket, number, openSocket, onOpen, onEvent, onError, onClose }: Options) {
    this.number = number;
    this.#socket = openSocket(url, [PROTOCOL_NAME, `bearer.${ticket}`]);
    this.#socket.on('open', () => onOpen(this));
    this.#socket.on('message', (data) => {
      const event = readEvent(data);
      if (event) onEvent(this, event);
    });
    this.#socket.on('error', onError);
    this.#socket.on('close', (code) => onClose(this, code));
  }

  get isOpen(): boolean {
    return this.#socket.readyState === WebSocket.OPEN;
  }

  /** Sends audio to the relay server. A closed socket drops the audio without an error, so check `isOpen` first. */
  sendAudio(source: SoundSource, audio: Uint8Array): void {
    this.#socket.send(encodeFrame('audio', source, audio));
  }

  sendCommand(command: Parameters<typeof encodeCommand>[0]): void {
    if (this.isOpen) this.#socket.send(encodeCommand(command));
  }

  close(): void {
    this.#socket.close();
  }
}
