import { connectX11 } from '../x11/connectX11';
import { WindowShape } from '../x11/WindowShape';

/**
 * Milliseconds to wait for Chromium's notice that a page is sharing the screen. The notice appears only when the stream
 * opens, which may take a while.
 */
const LONGEST_WAIT_MS = 10_000;
const TITLE = '_NET_WM_NAME';

/**
 * Hides Chromium's notice that a page is sharing the screen. The notice is always on top, so it would be in every
 * recording. `onShown` is called when the notice appears, and `onEnd` when the page stops sharing.
 */
export async function hideSharingNotice(address: string, onShown: () => void, onEnd: () => void): Promise<void> {
  const connection = await connectX11();
  if (!connection?.isOpen) return;
  const { protocol, host } = new URL(address);
  const origin = protocol === 'file:' ? 'file:///' : host;
  const titleAtom = connection.atom(TITLE);

  const check = async (window: number) => {
    const [title, program] = await Promise.all([
      connection.property(window, TITLE),
      connection.property(window, 'WM_CLASS'),
    ]);
    if (program || !title?.data.toString().includes(origin)) return;
    stop();
    const shape = new WindowShape(connection, window);
    shape.vanish();
    onShown();
    stops.push(connection.watch(window));
    const stopFollowing = connection.onEvent(({ name, wid }) => {
      if (name !== 'DestroyNotify' || wid !== window) return;
      shape.stop();
      stopFollowing();
      stop();
      onEnd();
    });
  };
  const stops = [
    connection.watchNewWindows(),
    connection.onEvent(({ name, wid, atom }) => {
      if (name === 'CreateNotify') stops.push(connection.watch(wid));
      if (name === 'CreateNotify' || atom === titleAtom) void check(wid);
    }),
  ];
  const timer = setTimeout(() => stop(), LONGEST_WAIT_MS);
  const stop = () => {
    clearTimeout(timer);
    for (const end of stops.splice(0)) end();
  };
}
