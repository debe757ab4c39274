/*
 * Tests the desktop integration against a private D-Bus daemon. One connection, `desktop`, plays
 * the services of the desktop: it owns their names, answers method calls from a table, records
 * them and sends signals. The app's modules connect to the same daemon, and the tests compare what
 * they emit or call. The tests share this one bus, and the last one stops it, so it has to stay
 * last.
 */
import { once } from 'node:events';
import { Message, type MessageBus, Variant } from 'dbus-next';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startTestBus, type TestBus } from '../menus/testing/startTestBus';

let testBus: TestBus;
let desktop: MessageBus;
let layer: typeof import('../index');
let dbus: typeof import('./dbus');
const calls: unknown[][] = [];

/** Responses of a fake D-Bus service, keyed by method. */
const responses: Record<string, [signature: string, values: unknown[]]> = {
  Read: ['v', [new Variant('v', new Variant('u', 1))]],
  Inhibit: ['u', [77]],
  ShowItems: ['', []],
};

beforeAll(async () => {
  testBus = await startTestBus();
  // The system bus leads to the same daemon, so `desktop` can also play the login service.
  vi.stubEnv('DBUS_SYSTEM_BUS_ADDRESS', process.env.DBUS_SESSION_BUS_ADDRESS);
  desktop = testBus.connect();
  desktop.addMethodHandler((message: Message) => {
    const response = responses[message.member];
    // False leaves the message to the library's own handling, so only methods in the table are
    // recorded.
    if (!response) return false;
    calls.push([message.member, ...message.body]);
    desktop.send(Message.newMethodReturn(message, ...response));
    return true;
  });
  const names = ['portal.Desktop', 'login1', 'ScreenSaver', 'FileManager1'];
  for (const name of names) await desktop.requestName(`org.freedesktop.${name}`, 0);
  // Imported only now, so that no code of the app runs before the bus addresses are set and the
  // names are taken.
  layer = await import('../index');
  dbus = await import('./dbus');
});
let stopped: Promise<void> | null = null;
const stopBus = () => {
  // The last test and `afterAll` both call this. The second call gets the first promise, so the
  // bus is stopped once.
  stopped ??= testBus.stop();
  return stopped;
};
afterAll(stopBus);

const signal = (...parts: Parameters<typeof Message.newSignal>) => desktop.send(Message.newSignal(...parts));

it('`nativeTheme` follows the colour scheme of the desktop', async () => {
  const { nativeTheme } = layer;
  await nativeTheme.followSystem();
  // The fake portal answers `Read` with 1, which counts as dark. The signal below changes the
  // value to 2, which counts as light.
  expect(nativeTheme.shouldUseDarkColors).toBe(true);
  const updated = vi.fn();
  nativeTheme.on('updated', updated);
  const light = ['org.freedesktop.appearance', 'color-scheme', new Variant('u', 2)];
  signal('/x', 'org.freedesktop.portal.Settings', 'SettingChanged', 'ssv', light);
  await vi.waitFor(() => expect(updated).toHaveBeenCalledOnce());
  expect(nativeTheme.shouldUseDarkColors).toBe(false);
  nativeTheme.themeSource = 'dark';
  // The second `updated` event comes from setting `themeSource`; the first came from the signal.
  expect([nativeTheme.shouldUseDarkColors, updated.mock.calls.length]).toEqual([true, 2]);
});

it('emits one event for each sleep and screen lock, even if the desktop reports the lock twice', async () => {
  const heard: string[] = [];
  for (const event of ['suspend', 'resume', 'lock-screen', 'unlock-screen', 'shutdown']) {
    layer.powerMonitor.on(event, () => heard.push(event));
  }
  // D-Bus handles requests in order. So when it has responded to `GetId`, all listeners are registered.
  const daemon = { service: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus', method: 'GetId' };
  for (const bus of [dbus.getSessionBus(), dbus.getSystemBus()]) await dbus.callService(bus, daemon);
  for (const begins of [true, false]) {
    signal('/x', 'org.freedesktop.login1.Manager', 'PrepareForSleep', 'b', [begins]);
    signal('/x', 'org.freedesktop.ScreenSaver', 'ActiveChanged', 'b', [begins]);
    // Repeats the signal with an unchanged state, which must not produce another event.
    signal('/x', 'org.freedesktop.ScreenSaver', 'ActiveChanged', 'b', [begins]);
  }
  signal('/x', 'org.freedesktop.login1.Manager', 'PrepareForShutdown', 'b', [true]);
  // Two events for sleep, two for the lock and one for shutdown. If the repeated signals counted,
  // there would be seven.
  await vi.waitFor(() => expect(heard).toHaveLength(5));
  // The app receives these signals over two connections, so only the order within each connection is certain.
  const ofLock = heard.filter((event) => event.endsWith('screen'));
  expect(ofLock).toEqual(['lock-screen', 'unlock-screen']);
  expect(heard.filter((event) => !ofLock.includes(event))).toEqual(['suspend', 'resume', 'shutdown']);
});

it('shows a file in the file manager, and a number on the app’s icon', async () => {
  layer.shell.showItemInFolder('/tmp/a file.txt');
  // The method returns nothing to wait for, so the recorded calls are polled. The space in the
  // path arrives as `%20`.
  await vi.waitFor(() => expect(calls).toContainEqual(['ShowItems', ['file:///tmp/a%20file.txt'], '']));
  const launcher = "type='signal',interface='com.canonical.Unity.LauncherEntry'";
  const daemon = {
    destination: 'org.freedesktop.DBus',
    path: '/org/freedesktop/DBus',
    interface: 'org.freedesktop.DBus',
  };
  // The daemon passes broadcast signals only to connections that asked for them. Waiting for the
  // reply ensures that the rule is active before the badge changes.
  await desktop.call(new Message({ ...daemon, member: 'AddMatch', signature: 's', body: [launcher] }));
  // Listens before the badge is set, so that the signal can't be missed.
  const shown = once(desktop, 'message');
  expect(layer.app.setBadgeCount(5)).toBe(true);
  const [{ body }] = (await shown) as [Message];
  // The count is a 64-bit integer, which `dbus-next` delivers as a BigInt.
  expect([body[1].count.value, body[1]['count-visible'].value]).toEqual([5n, true]);
});

it('D-Bus calls return null after the bus has closed', async () => {
  const { callService, getSessionBus, sendSignal } = dbus;
  const call = {
    service: 'org.freedesktop.ScreenSaver',
    path: '/x',
    method: 'Inhibit',
    signature: 'ss',
    values: ['', ''],
  };
  expect(await callService(getSessionBus(), call)).toEqual([77]);
  // Not awaited yet, so that the bus stops while this call may still be open. It must resolve with
  // null and not hang or reject.
  const pending = callService(getSessionBus(), { ...call, service: 'org.nobody.Here' });
  await stopBus();
  expect(await pending).toBeNull();
  // The app's side notices the closed connection a little later, so this is polled.
  await vi.waitFor(() => expect(getSessionBus()).toBeNull());
  expect([await callService(getSessionBus(), call), sendSignal(null, '/x', 'a.b', 'C')]).toEqual([null, false]);
});
