import { randomUUID } from 'node:crypto';
import { fileURLToPath } from 'node:url';
import { Message, type MessageBus, Variant } from 'dbus-next';
import { dbusInterface, getSessionBus } from '../../app/dbus';
import { nativeId } from '../dialogs/nativeId';
import { type FileChooser, type FileRequest, filePattern } from './FileRequest';

const PORTAL = 'org.freedesktop.portal.Desktop';
const PORTAL_PATH = '/org/freedesktop/portal/desktop';
const CHOOSER = 'org.freedesktop.portal.FileChooser';
const REQUEST = 'org.freedesktop.portal.Request';
const CHOSEN = 0;
/**
 * First version of the desktop portal whose file dialog can choose folders. In older versions, users can choose only
 * files.
 */
const FIRST_WITH_FOLDERS = 3;

/** Encodes a path for the desktop portal, which expects bytes with a zero at the end. */
const pathBytes = (path: string) => new Variant('ay', Buffer.from(`${path}\0`));

function optionsOf(request: FileRequest, token: string): Record<string, Variant> {
  const { isSave, folder, name, buttonLabel, wantsFolders, isMultiple, filters } = request;
  const patterns = filters.map((filter) => [filter.name, filter.extensions.map((each) => [0, filePattern(each)])]);
  return {
    handle_token: new Variant('s', token),
    modal: new Variant('b', true),
    current_folder: pathBytes(folder),
    ...(buttonLabel ? { accept_label: new Variant('s', buttonLabel) } : {}),
    ...(patterns.length > 0 ? { filters: new Variant('a(sa(us))', patterns) } : {}),
    ...(isSave
      ? { current_name: new Variant('s', name) }
      : { multiple: new Variant('b', isMultiple), directory: new Variant('b', wantsFolders) }),
  };
}

const BUS = 'org.freedesktop.DBus';
const signals = [
  `type='signal',interface='${REQUEST}',member='Response'`,
  `type='signal',interface='${BUS}',member='NameOwnerChanged',arg0='${PORTAL}'`,
];

/**
 * Starts to listen for the user's choice. Must be called before the dialog is requested, because some desktops send the
 * choice at once. If the desktop's dialog service ends, the dialog counts as cancelled.
 */
async function listenForAnswer(bus: MessageBus, token: string) {
  const tellBus = (member: 'AddMatch' | 'RemoveMatch') => {
    const head = { destination: BUS, path: '/org/freedesktop/DBus', interface: BUS, member, signature: 's' };
    return Promise.all(signals.map((rule) => bus.call(new Message({ ...head, body: [rule] }))));
  };
  await tellBus('AddMatch');
  let stop = () => {};
  const answer = new Promise<string[]>((resolve) => {
    const onMessage = ({ path, interface: name, member, body }: Message) => {
      if (member === 'NameOwnerChanged' && body[0] === PORTAL && body[2] === '') resolve([]);
      if (name !== REQUEST || !path?.endsWith(`/${token}`)) return;
      const [response, results] = body as [number, Record<string, Variant<string[]>>];
      resolve(response === CHOSEN ? (results.uris?.value ?? []).map((address) => fileURLToPath(address)) : []);
    };
    bus.on('message', onMessage);
    stop = () => {
      bus.off('message', onMessage);
      tellBus('RemoveMatch').catch(() => {});
    };
  });
  return { answer, stop };
}

export const findPortalChooser = () => dbusInterface(getSessionBus(), PORTAL, PORTAL_PATH, CHOOSER);

/** Shows the desktop's own file dialog. */
export const choosePortalFiles: FileChooser = async (request) => {
  const bus = getSessionBus();
  const chooser = await findPortalChooser();
  if (!bus || !chooser) return null;
  if (request.wantsFolders) {
    const properties = await dbusInterface(bus, PORTAL, PORTAL_PATH, 'org.freedesktop.DBus.Properties');
    const version = await properties?.Get?.(CHOOSER, 'version').catch(() => null);
    if (!version || version.value < FIRST_WITH_FOLDERS) return null;
  }
  const token = `dialog_${randomUUID().replaceAll('-', '')}`;
  const { answer, stop } = await listenForAnswer(bus, token);
  try {
    const parent = request.parent ? `x11:${nativeId(request.parent).toString(16)}` : '';
    const ask = request.isSave ? chooser.SaveFile : chooser.OpenFile;
    await ask?.(parent, request.title, optionsOf(request, token));
    return await answer;
  } catch {
    // The desktop portal exists, but can't show a dialog. Another dialog is used instead.
    return null;
  } finally {
    stop();
  }
};
