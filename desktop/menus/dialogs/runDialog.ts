import type { BaseWindow, BrowserWindow, Rectangle, Size } from 'electron';
import type { NativeWindow } from '../../x11/NativeWindow';
import { screen } from '../../x11/screen';
import { type HostFunctions, type PageSource, ShellPage } from '../pages/ShellPage';
import { nativeId } from './nativeId';

interface DialogParts {
  /** The user can't use this window while the dialog is open. */
  parent: BaseWindow | null;
  source: PageSource;
  /** Data for the page's `draw` function, which draws the dialog and returns its size. */
  view: unknown;
  hostFunctions?: HostFunctions;
  isResizable?: boolean;
  signal?: AbortSignal;
}

const smallest = { minWidth: 560, minHeight: 380 };

function centred({ width, height }: Size, parent: BaseWindow | null): Rectangle {
  const { workArea } = parent
    ? screen.getDisplayMatching(parent.getBounds())
    : screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const around = parent?.isVisible() ? parent.getBounds() : workArea;
  const within = (start: number, room: number, length: number, from: number, to: number) =>
    Math.round(Math.max(Math.min(start + (room - length) / 2, to - length), from));
  const { x, y } = workArea;
  return {
    x: within(around.x, around.width, width, x, x + workArea.width),
    y: within(around.y, around.height, height, y, y + workArea.height),
    width,
    height,
  };
}

/**
 * Disables the parent window while the dialog is open. A click on the parent brings the dialog to the front. Returns a
 * function that enables the parent again.
 */
function holdParent(parent: BaseWindow | null, dialog: ShellPage): () => void {
  if (!parent) return () => {};
  const bringForward = () => dialog.native.focus();
  const close = () => dialog.close();
  parent.setEnabled?.(false);
  parent.on('focus', bringForward);
  parent.once('closed', close);
  return () => {
    parent.off('focus', bringForward);
    parent.off('closed', close);
    if (parent.isDestroyed()) return;
    parent.setEnabled?.(true);
    parent.focus();
    // While the dialog closes, Chromium sometimes ignores that the parent window has the focus. The page would then get
    // no keys until the next click.
    dialog.onClosed(() => !parent.isDestroyed() && (parent as BrowserWindow).webContents?.focus());
  };
}

/** Shows a dialog until its page calls `finish`, and returns the result. Null when the dialog was closed or aborted. */
export async function runDialog<Result>(parts: DialogParts): Promise<Result | null> {
  const { parent, source, view, hostFunctions, isResizable = false, signal } = parts;
  if (signal?.aborted) return null;
  let finish: (result: Result | null) => void = () => {};
  const finished = new Promise<Result | null>((resolve) => {
    finish = resolve;
  });
  const page = await ShellPage.open(source, { ...hostFunctions, finish: (result: Result | null) => finish(result) });
  page.onClosed(() => finish(null));
  const abort = () => finish(null);
  signal?.addEventListener('abort', abort);
  if (signal?.aborted) abort();
  const { native } = page;
  const size = await page.call<Size>('draw', view, screen.getPrimaryDisplay().workAreaSize);
  native.setKind('dialog');
  native.setTitle(source.title);
  if (parent) native.setParent({ id: nativeId(parent) } as NativeWindow);
  native.setBounds(centred(size, parent));
  const { width, height } = size;
  native.setSizeLimits(
    isResizable ? smallest : { minWidth: width, minHeight: height, maxWidth: width, maxHeight: height },
  );
  const letGo = holdParent(parent, page);
  native.show(true);
  try {
    return await finished;
  } finally {
    signal?.removeEventListener('abort', abort);
    // Hides the dialog before the parent window gets the focus. Closing a visible dialog would take the focus away
    // again.
    native.hide();
    page.close();
    letGo();
  }
}
