import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import type { z } from 'zod';
import { isAppPage } from '../bridgeServices/isAppPage';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { isSamePage, isStrictlyInside, localPathOf } from '../links/isSamePage';
import { devOrigins, hostFolder, mainPageUrl } from '../startup/hostPaths';
import { getMainWindow } from '../startup/hostState';

export type PageEvent = IpcMainEvent | IpcMainInvokeEvent;
export type SenderRule = (event: PageEvent) => boolean;

/** The address of the page itself; null for a frame inside it, which is somebody else's content. */
function pageAddress({ senderFrame }: PageEvent): string | null {
  return senderFrame && !senderFrame.parent ? senderFrame.url : null;
}

const showsMainPage: SenderRule = (event) => isSamePage(pageAddress(event) ?? '', mainPageUrl());

/** The rule that holds unless a channel names another. */
export const fromMainWindow: SenderRule = (event) =>
  event.sender === getMainWindow()?.webContents && showsMainPage(event);

/** The main window, and the windows that show a single note with the same page. */
export const fromMainPage: SenderRule = (event) => isAppPage(event) && showsMainPage(event);

/** Any window with a page of the application, side windows included. */
export const fromOwnPage: SenderRule = (event) => {
  const address = pageAddress(event) ?? '';
  const path = localPathOf(address);
  return path ? isStrictlyInside(path, hostFolder) : devOrigins().includes(URL.parse(address)?.origin ?? '');
};

interface Options {
  /** Who may send. */
  from?: SenderRule;
  /** Begins the log line of a failed handler; the channel's name where none is given. */
  tag?: string;
}

type ArgumentsSchema = z.ZodTuple;

/** Whether the sender may use the channel; a refusal is logged. */
export function mayUse(channel: string, from: SenderRule, event: PageEvent): boolean {
  if (from(event)) return true;
  hostLog.warn(`[ipc] ${channel} refused: not from a page that may send it`);
  return false;
}

/** Checks sender and values; answers the checked values, or null after logging the refusal. */
function accept<Schema extends ArgumentsSchema>(
  channel: string,
  schema: Schema,
  { from = fromMainWindow }: Options,
  event: PageEvent,
  values: unknown[],
): z.output<Schema> | null {
  if (!mayUse(channel, from, event)) return null;
  // As in any call, a value more is ignored and one left out is undefined.
  const checked = schema.safeParse(schema.def.items.map((_, index) => values[index]));
  if (checked.success) return checked.data;
  const problem = checked.error.issues[0];
  hostLog.warn(`[ipc] ${channel} refused: ${problem?.path.join('.')} ${problem?.message}`);
  return null;
}

function logFailure(channel: string, { tag = `[ipc] ${channel}` }: Options, error: unknown): void {
  hostLog.error(`${tag} ${stackOf(error)}`);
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
      logFailure(channel, options, error);
    }
  });
}

/** Answers a request of the page. What isn't allowed, doesn't fit or goes wrong is logged and fails the request. */
export function handlePageRequest<Schema extends ArgumentsSchema>(
  channel: string,
  schema: Schema,
  handler: (event: IpcMainInvokeEvent, ...values: z.output<Schema>) => unknown,
  options: Options = {},
): void {
  ipcMain.handle(channel, async (event, ...values) => {
    const accepted = accept(channel, schema, options, event, values);
    if (!accepted) throw new Error(`${channel}: refused`);
    try {
      return await handler(event, ...accepted);
    } catch (error) {
      logFailure(channel, options, error);
      throw error;
    }
  });
}
