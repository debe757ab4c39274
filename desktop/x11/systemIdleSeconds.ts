import { x11Connection } from './connectX11';

interface ScreenSaver {
  QueryInfo(window: number, done: (error: Error | null | undefined, response: { idle: number }) => unknown): void;
}

/** Returns the seconds since the last keyboard or mouse input. 0 if the X server doesn't report it. */
export function systemIdleSeconds(): number {
  const connection = x11Connection();
  const saver = connection?.extension<ScreenSaver>('screen-saver');
  const info = saver && connection?.askNow<{ idle: number }>((_client, done) => saver.QueryInfo(connection.root, done));
  return Math.floor((info?.idle ?? 0) / 1000);
}
