/*
 * Runs `Notification` against a fake notification service on a test bus. At first there is no
 * service, so `show` must fail. Then the fake takes the name of the service, and the app must
 * notice it. The rest follows one notification through showing, clicks, a reply, replacement and
 * closing. These steps build on each other, because the fake numbers its notifications and records
 * what it shows and closes.
 */
import { once } from 'node:events';
import { interface as service, type Variant } from 'dbus-next';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { nativeImage } from '../app/nativeImage';
import { Notification } from './Notification';
import { describeWithBus, startTestBus, type TestBus } from './testing/startTestBus';

const NAME = 'org.freedesktop.Notifications';

/** A fake notification service. */
class FakeServer extends service.Interface {
  readonly shown: unknown[][] = [];
  readonly closed: number[] = [];
  constructor() {
    super(NAME);
  }
  GetCapabilities(): string[] {
    return ['actions', 'body-markup', 'inline-reply'];
  }
  Notify(...values: unknown[]): number {
    this.shown.push(values);
    // A replaced notification keeps its ID. A new one comes with 0 and gets the next number, so
    // the first one is 1.
    return (values[1] as number) || this.shown.length;
  }
  CloseNotification(id: number): void {
    this.closed.push(id);
    // Reason 3 is the one that `Notification` reports as `applicationHidden`.
    this.NotificationClosed(id, 3);
  }
  ActionInvoked(id: number, key: string) {
    return [id, key];
  }
  NotificationClosed(id: number, reason: number) {
    return [id, reason];
  }
  NotificationReplied(id: number, text: string) {
    return [id, text];
  }
}

// dbus-next needs these signatures to convert the values. It also wraps the signal methods:
// calling one sends the signal with the returned values.
FakeServer.configureMembers({
  methods: {
    GetCapabilities: { outSignature: 'as' },
    Notify: { inSignature: 'susssasa{sv}i', outSignature: 'u' },
    CloseNotification: { inSignature: 'u' },
  },
  signals: {
    ActionInvoked: { signature: 'us' },
    NotificationClosed: { signature: 'uu' },
    NotificationReplied: { signature: 'us' },
  },
});

describeWithBus('notifications', () => {
  let bus: TestBus;
  beforeAll(async () => {
    bus = await startTestBus();
  });
  afterAll(() => bus.stop());

  it('showing a notification fails without a notification service, and works as soon as the service has started', async () => {
    const early = new Notification({ title: 'Early' });
    early.show();
    // `show` does its work asynchronously, so a listener added right after the call still gets the
    // event.
    const [, reason] = await once(early, 'failed');
    expect(reason).toMatch(/no notification service/);
    expect(Notification.isSupported()).toBe(false);

    const server = new FakeServer();
    const desktop = bus.connect();
    // The path is the name with slashes, `/org/freedesktop/Notifications`. The object is exported
    // before the name is requested, so it is there as soon as the app notices the name.
    desktop.export(`/${NAME.replaceAll('.', '/')}`, server);
    await desktop.requestName(NAME, 0);
    await expect.poll(Notification.isSupported).toBe(true);

    // A pixel has four bytes. The image is expected to arrive with 256 by 128 pixels, which is
    // 0.64 of its size, and a row then has 256 × 4 = 1024 bytes.
    const pixels = Buffer.alloc(400 * 200 * 4, 7);
    const notification = new Notification({
      title: 'Ana & Bo',
      body: 'Is 1 < 2 & 3?',
      silent: true,
      icon: nativeImage.createFromBuffer(pixels, { width: 400, height: 200 }) as never,
      hasReply: true,
      replyPlaceholder: 'Type message here…',
      timeoutType: 'never',
      actions: [{ type: 'button', text: 'Mark as Read' }],
    });
    notification.show();
    await once(notification, 'show');
    const [, replaced, , title, body, actions, hints, timeout] = server.shown[0] as [...unknown[]];
    expect({ replaced, title, body, actions, timeout }).toEqual({
      replaced: 0,
      title: 'Ana & Bo',
      body: 'Is 1 &lt; 2 &amp; 3?',
      actions: ['default', 'Open', 'inline-reply', 'Type message here…', '0', 'Mark as Read'],
      timeout: 0,
    });
    const { 'suppress-sound': quiet, 'image-data': image } = hints as Record<string, Variant>;
    expect(quiet?.value).toBe(true);
    expect(image?.value.slice(0, 3)).toEqual([256, 128, 1024]);

    const heard: unknown[] = [];
    notification.on('click', () => heard.push('click'));
    notification.on('action', (_event, index) => heard.push(['action', index]));
    notification.on('reply', (_event, text) => heard.push(['reply', text]));
    // No notification has the ID 99, so this click must not be heard.
    server.ActionInvoked(99, 'default');
    server.ActionInvoked(1, 'default');
    server.ActionInvoked(1, '0');
    server.NotificationReplied(1, ' ok ');
    await expect.poll(() => heard).toEqual(['click', ['action', 0], ['reply', ' ok ']]);

    // Showing a notification again must replace the old one. Closing it right after that must still work.
    notification.show();
    notification.close();
    const [closed] = await once(notification, 'close');
    expect(closed.reason).toBe('applicationHidden');
    // The second call passes 1 as the ID to replace, and the fake returns it again, so `close`
    // also gets 1.
    expect(server.shown[1]?.[1]).toBe(1);
    expect(server.closed).toEqual([1]);
  });
});
