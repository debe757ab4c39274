import { connectX11 } from './connectX11';

interface ScreenSaver {
  QueryInfo(window: number, done: unknown): void;
}

let idleMs = 0;

async function read(): Promise<void> {
  const connection = await connectX11();
  const saver = await connection?.ask<ScreenSaver>((client, done) => client.require('screen-saver', done));
  if (!connection || !saver) return;
  const info = await connection.ask<{ idle: number }>((_client, done) => saver.QueryInfo(connection.root, done));
  idleMs = info?.idle ?? 0;
}

/** Seconds since the person last touched keyboard or mouse, as of the call before; 0 where the server doesn't tell. */
export function systemIdleSeconds(): number {
  void read();
  return Math.floor(idleMs / 1000);
}
