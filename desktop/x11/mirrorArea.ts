import type { Rectangle } from 'electron';
import type { ShapeExtension } from './WindowShape';
import type { XConnection } from './XConnection';

interface Composite {
  RedirectWindow(window: number, drawnBy: number): void;
  NameWindowPixmap(window: number, pixmap: number): void;
}

interface Damage {
  Create(damage: number, drawable: number, report: number): void;
  Subtract(damage: number, repaired: number, parts: number): void;
  Destroy(damage: number): void;
}

/**
 * Values for `RedirectWindow`. With `BY_COMPOSITOR`, only a compositor can draw the window on the screen. Without one,
 * the window is invisible.
 */
const [BY_SERVER, BY_COMPOSITOR] = [0, 1];
const ONCE_CHANGED = 3;
const WITH_WINDOWS = 1;
/** In the window property `WM_STATE`, this value means that the window is neither hidden nor minimised. */
const SHOWN = 1;
const KEEP_COMPOSITING = 2;
const PAUSE_MS = 16;

interface Mirror {
  window: number;
  end(): void;
}

/**
 * Creates a window with a live copy of a part of the screen, so that a page can capture a single display. The user can
 * neither see nor click this window. `area` is in pixels.
 */
export async function mirrorArea(connection: XConnection, area: Rectangle): Promise<Mirror> {
  const { x, y, width, height } = area;
  const { root } = connection;
  await connection.load('damage');
  const composite = connection.extension<Composite>('composite');
  const damage = connection.extension<Damage>('damage');
  const shape = connection.extension<ShapeExtension>('shape');
  if (!composite || !damage || !shape) throw new Error('The server can’t show one display alone.');
  const compositor = await connection.ask<number>((client, done) =>
    client.GetSelectionOwner(connection.atom('_NET_WM_CM_S0'), done),
  );

  const { client } = connection.display;
  const [window, pixmap, brush, changes] = [0, 0, 0, 0].map(() => client.AllocID()) as [number, number, number, number];
  connection.tell(() => {
    client.CreateWindow(window, root, x, y, width, height, 0, 0, 0, 0, { overrideRedirect: 1 });
    shape.Rectangles(shape.Op.Set, shape.Kind.Input, window, 0, 0, []);
    composite.RedirectWindow(window, compositor ? BY_SERVER : BY_COMPOSITOR);
  });
  connection.setProperty(window, 'WM_STATE', 'WM_STATE', 32, [SHOWN, 0]);
  connection.setProperty(window, '_NET_WM_WINDOW_OPACITY', 'CARDINAL', 32, [0]);
  // A window as large as a display may bypass the compositor, and would then be visible despite its opacity of 0. This
  // property prevents that.
  connection.setProperty(window, '_NET_WM_BYPASS_COMPOSITOR', 'CARDINAL', 32, [KEEP_COMPOSITING]);

  const copy = () => connection.tell(() => client.CopyArea(root, pixmap, brush, x, y, 0, 0, width, height));
  connection.tell(() => {
    client.MapWindow(window);
    composite.NameWindowPixmap(window, pixmap);
    client.CreateGC(brush, pixmap, { subwindowMode: WITH_WINDOWS, graphicsExposures: 0 });
    damage.Create(changes, root, ONCE_CHANGED);
  });
  copy();
  let timer: NodeJS.Timeout | undefined;
  const stopListening = connection.onEvent((event) => {
    if (event.name !== 'DamageNotify' || event.damage !== changes) return;
    timer = setTimeout(() => {
      // The X server reports the next change on the screen only after this request.
      connection.tell(() => damage.Subtract(changes, 0, 0));
      copy();
    }, PAUSE_MS);
  });
  let isThere = true;
  const end = () => {
    if (!isThere) return;
    isThere = false;
    stopListening();
    clearTimeout(timer);
    connection.tell(() => {
      damage.Destroy(changes);
      client.FreeGC(brush);
      client.FreePixmap(pixmap);
      client.DestroyWindow(window);
      for (const id of [window, pixmap, brush, changes]) client.ReleaseID(id);
    });
  };
  return { window, end };
}
