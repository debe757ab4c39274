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

/**
 * Returns the address of the page that has sent a message. Null for a frame inside the page, because it may show
 * another website.
 */
function pageAddress({ senderFrame }: PageEvent): string | null {
  return senderFrame && !senderFrame.parent ? senderFrame.url : null;
}

const showsMainPage: SenderRule = (event) => isSamePage(pageAddress(event) ?? '', mainPageUrl());

/** Accepts messages only from the main window. This is the default. */
export const fromMainWindow: SenderRule = (event) =>
  event.sender === getMainWindow()?.webContents && showsMainPage(event);

/** Accepts messages from the main window and from note windows, which show the same page. */
export const fromMainPage: SenderRule = (event) => isAppPage(event) && showsMainPage(event);

/** Accepts messages from every window that shows one of the app's own pages. */
export const fromOwnPage: SenderRule = (event) => {
  const address = pageAddress(event) ?? '';
  const path = localPathOf(address);
  return path ? isStrictlyInside(path, hostFolder) : devOrigins().includes(URL.parse(address)?.origin ?? '');
};

interface Options {
  /** Decides which pages may use the channel. `fromMainWindow` by default. */
  from?: SenderRule;
  /** Prefix of the log line when a handler fails. The channel's name by default. */
  tag?: string;
}

type ArgumentsSchema = z.ZodTuple;

/** Returns true when the sender may use the channel. A refusal is logged. */
export function canUseChannel(channel: string, from: SenderRule, event: PageEvent): boolean {
  if (from(event)) return true;
  hostLog.warn(`[ipc] ${channel} refused: not from a page that may send it`);
  return false;
}

/**
 * Checks the sender and the values of a message. Returns the parsed values, or null after logging why the message was
 * rejected.
 */
function accept<Schema extends ArgumentsSchema>(
  channel: string,
  schema: Schema,
  { from = fromMainWindow }: Options,
  event: PageEvent,
  values: unknown[],
): z.output<Schema> | null {
  if (!canUseChannel(channel, from, event)) return null;
  // Ignores values that the schema doesn't list. Missing values become undefined.
  const checked = schema.safeParse(schema.def.items.map((_, index) => values[index]));
  if (checked.success) return checked.data;
  const problem = checked.error.issues[0];
  hostLog.warn(`[ipc] ${channel} refused: ${problem?.path.join('.')} ${problem?.message}`);
  return null;
}

function logFailure(channel: string, { tag = `[ipc] ${channel}` }: Options, error: unknown): void {
  hostLog.error(`${tag} ${stackOf(error)}`);
}

/**
 * Handles a message to which the page expects no response. If the sender isn't allowed or a value is invalid, the
 * reason is logged and the message is ignored.
 */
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

/**
 * Handles a request from the page. If the sender isn't allowed, a value is invalid or the handler throws, the reason is
 * logged and the request is rejected.
 */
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
