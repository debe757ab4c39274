import { connectX11 } from '../x11/connectX11';
import { WindowShape } from '../x11/WindowShape';

/** The notice comes with the stream, for which a page may have to wait. */
const LONGEST_WAIT_MS = 10_000;
const TITLE = '_NET_WM_NAME';

/**
 * While a page has a picture of the screen, Chromium says so in a small window over all others, and in every picture. The
 * application's own controls say it already. That window is new, names the page's origin and belongs to no program.
 * It goes with the stream, of which `onEnd` is told.
 */
export async function hideSharingNotice(address: string, onEnd: () => void): Promise<void> {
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
