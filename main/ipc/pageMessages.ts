import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import type { z } from 'zod';
import { isAppPage } from '../bridgeServices/isAppPage';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { mainPageUrl } from '../startup/hostPaths';
import { getMainWindow } from '../startup/hostState';

export type PageEvent = IpcMainEvent | IpcMainInvokeEvent;
export type SenderRule = (event: PageEvent) => boolean;

const withoutQuery = (address: string) => address.replace(/[?#].*$/s, '');

/** The page itself, not a frame inside it, and still one of ours after any navigation. */
function isOwnPage(event: PageEvent): boolean {
  const frame = event.senderFrame;
  if (!frame || frame.parent) return false;
  return withoutQuery(frame.url) === withoutQuery(mainPageUrl());
}

/** The rule that holds unless a channel names another. */
export const fromMainWindow: SenderRule = (event) => event.sender === getMainWindow()?.webContents && isOwnPage(event);

/** The main window, and the windows that show a single note with the same page. */
export const fromMainPage: SenderRule = (event) => isAppPage(event) && isOwnPage(event);

interface Options {
  /** Who may send. */
  from?: SenderRule;
  /** Begins the log line of a failed handler; the channel's name where none is given. */
  tag?: string;
}

type ArgumentsSchema = z.ZodTuple;

/** Checks sender and values; answers the checked values, or null after logging the refusal. */
function accept<Schema extends ArgumentsSchema>(
  channel: string,
  schema: Schema,
  { from = fromMainWindow }: Options,
  event: PageEvent,
  values: unknown[],
): z.output<Schema> | null {
  if (!from(event)) {
    hostLog.warn(`[ipc] ${channel} refused: not from a page that may send it`);
    return null;
  }
  // A bridge passes on what a page called it with; more values than asked for do no harm and are dropped.
  const checked = schema.safeParse(values.slice(0, schema.def.items.length));
  if (checked.success) return checked.data;
  const problem = checked.error.issues[0];
  hostLog.warn(`[ipc] ${channel} refused: ${problem?.path.join('.')} ${problem?.message}`);
  return null;
}

/** Listens to a one-way message of the page. What isn't allowed or doesn't fit is logged and dropped. */
export function onPageMessage<Schema extends ArgumentsSchema>(
  channel: string,
  schema: Schema,
  handler: (event: IpcMainEvent, ...values: z.output<Schema>) => unknown,
  options: Options = {},
): void {
  ipcMain.on(channel, async (event, ...values) => {
    const accepted = accept(channel, schema, options, event, values);
    if (!accepted) return;
    try {
      await handler(event, ...accepted);
    } catch (error) {
      hostLog.error(`${options.tag ?? `[ipc] ${channel}`} ${stackOf(error)}`);
    }
  });
}

/** Answers a request of the page. What isn't allowed or doesn't fit fails the request. */
export function handlePageRequest<Schema extends ArgumentsSchema>(
  channel: string,
  schema: Schema,
  handler: (event: IpcMainInvokeEvent, ...values: z.output<Schema>) => unknown,
  options: Options = {},
): void {
  ipcMain.handle(channel, (event, ...values) => {
    const accepted = accept(channel, schema, options, event, values);
    if (!accepted) throw new Error(`${channel}: refused`);
    return handler(event, ...accepted);
  });
}
