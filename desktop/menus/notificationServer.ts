import type { ClientInterface, Variant } from 'dbus-next';
import { dbusInterface, getSessionBus } from '../app/dbus';
import { onServiceChange } from './onServiceChange';

const SERVICE = 'org.freedesktop.Notifications';

interface ShownNotification {
  applicationName: string;
  /** ID of the notification that this one replaces. 0 if it replaces none. */
  replacedId: number;
  title: string;
  body: string;
  actions: string[];
  hints: Record<string, Variant>;
  timeout: number;
}

interface NotificationListener {
  onAction(key: string): void;
  onReply(text: string): void;
  onClosed(reason: number): void;
}

/** The desktop's notification service and its capabilities. */
export class NotificationServer {
  private readonly listeners = new Map<number, NotificationListener>();

  private constructor(
    private readonly service: ClientInterface,
    private readonly capabilities: ReadonlySet<string>,
  ) {
    service.on('ActionInvoked', (id: number, key: string) => this.listeners.get(id)?.onAction(key));
    service.on('NotificationClosed', (id: number, reason: number) => {
      const listener = this.listeners.get(id);
      this.listeners.delete(id);
      listener?.onClosed(reason);
    });
    if (capabilities.has('inline-reply')) {
      service.on('NotificationReplied', (id: number, text: string) => this.listeners.get(id)?.onReply(text));
    }
  }

  static async connect(): Promise<NotificationServer | null> {
    const service = await dbusInterface(getSessionBus(), SERVICE, `/${SERVICE.replaceAll('.', '/')}`, SERVICE);
    const capabilities = await service?.GetCapabilities?.().catch(() => null);
    return service && capabilities ? new NotificationServer(service, new Set(capabilities)) : null;
  }

  can = (capability: string): boolean => this.capabilities.has(capability);

  async show(shown: ShownNotification, listener: NotificationListener): Promise<number> {
    const { applicationName, replacedId, title, body, actions, hints, timeout } = shown;
    const id = await this.service.Notify?.(applicationName, replacedId, '', title, body, actions, hints, timeout);
    this.listeners.set(id, listener);
    return id;
  }

  async close(id: number): Promise<void> {
    // Some services return an error if the notification has just closed. This error can be ignored.
    await this.service.CloseNotification?.(id).catch(() => {});
  }
}

let found: Promise<NotificationServer | null> | undefined;
let following: Promise<void> | undefined;
let isMissing = false;

function find(): Promise<NotificationServer | null> {
  following ??= onServiceChange(SERVICE, () => {
    found = undefined;
    void find();
  });
  if (!found) {
    found = following.then(NotificationServer.connect);
    void found.then((server) => {
      isMissing = server === null;
    });
  }
  return found;
}

export const notificationServer = {
  find,
  /**
   * Returns false if the desktop has no notification service. The first call may wrongly return true, because it
   * doesn't wait for a response from the service.
   */
  mayBeThere(): boolean {
    if (!getSessionBus()) return false;
    void find();
    return !isMissing;
  },
};
