import { x11Connection } from './connectX11';

interface ScreenSaver {
  QueryInfo(window: number, done: (error: Error | null | undefined, answer: { idle: number }) => unknown): void;
}

/** Seconds since the person last touched keyboard or mouse; 0 where the server doesn't tell. */
export function systemIdleSeconds(): number {
  const connection = x11Connection();
  const saver = connection?.extension<ScreenSaver>('screen-saver');
  const info = saver && connection?.askNow<{ idle: number }>((_client, done) => saver.QueryInfo(connection.root, done));
  return Math.floor((info?.idle ?? 0) / 1000);
}
