import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { hostFolder } from '../startup/hostPaths';

/** Pages of side windows, by their names in the build output. */
type SidePage =
  'clips-editor' | 'capture-dialog' | 'recording-bar' | 'camera-bubble' | 'upload-toast' | 'quick-note' | 'capture-bar';

type Query = Record<string, string>;

/** Loads the page of a side window, from the development server if there is one. */
export async function loadSidePage(win: BrowserWindow, page: SidePage, query: Query = {}): Promise<void> {
  const server = process.env.RENDERER_DEV_URL;
  if (!server) return win.loadFile(pageFile(page), { query });
  const address = new URL(`${page}/index.html`, server);
  for (const [name, value] of Object.entries(query)) address.searchParams.set(name, value);
  return win.loadURL(address.href);
}

function pageFile(page: SidePage): string {
  const places = [join(hostFolder, page, 'index.html'), join(hostFolder, `${page}.html`)];
  return places.find((path) => existsSync(path)) ?? (places[0] as string);
}
