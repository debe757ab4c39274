import { EventEmitter } from 'node:events';
import { Variant } from 'dbus-next';
import type { NotificationAction, NotificationConstructorOptions } from 'electron';
import { app } from '../app/app';
import { createEvent } from '../windows/createEvent';
import { notificationImage } from './notificationImage';
import { type NotificationServer, notificationServer } from './notificationServer';

/** Names of the actions that the notification service reports: a click on the notification, and a reply. */
const CLICK = 'default';
const REPLY = 'inline-reply';

const urgencies = { low: 0, normal: 1, critical: 2 };
const closeReasons: Record<number, 'timedOut' | 'userCanceled' | 'applicationHidden'> = {
  1: 'timedOut',
  2: 'userCanceled',
  3: 'applicationHidden',
};
/**
 * Values for the notification service: -1 is its usual timeout, and 0 means that the notification stays until the user
 * closes it.
 */
const timeouts = { default: -1, never: 0 };

const escapeMarkup = (text: string) => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

export class Notification extends EventEmitter {
  title = '';
  body = '';
  silent = false;
  icon?: NotificationConstructorOptions['icon'];
  hasReply = false;
  replyPlaceholder = '';
  timeoutType: 'default' | 'never' = 'default';
  urgency: 'normal' | 'critical' | 'low' = 'normal';
  actions: NotificationAction[] = [];
  /** ID from the notification service. 0 while the notification is not shown. */
  private shownId = 0;
  /**
   * Settles when the last call of `show` or `close` has finished. Calls run one after another. Otherwise, a `close`
   * right after `show` wouldn't find the notification.
   */
  private last: Promise<void> = Promise.resolve();

  static isSupported = (): boolean => notificationServer.mayBeThere();

  constructor(options: NotificationConstructorOptions = {}) {
    super();
    for (const [name, value] of Object.entries(options)) if (value != null) Object.assign(this, { [name]: value });
  }

  show(): void {
    this.last = this.last.then(() => this.showNow()).catch((error: Error) => this.fail(error.message));
  }

  close(): void {
    this.last = this.last.then(async () => {
      if (this.shownId) await (await notificationServer.find())?.close(this.shownId);
    });
  }

  private fail(reason: string): void {
    this.emit('failed', createEvent(), reason);
  }

  private async showNow(): Promise<void> {
    const server = await notificationServer.find();
    if (!server) return this.fail('There is no notification service.');
    const before = this.shownId;
    this.shownId = await server.show(
      {
        applicationName: app.getName(),
        replacedId: before,
        title: this.title,
        body: server.can('body-markup') ? escapeMarkup(this.body) : this.body,
        actions: this.buttons(server),
        hints: this.hints(),
        timeout: timeouts[this.timeoutType] ?? timeouts.default,
      },
      {
        onAction: (key) => this.onAction(key),
        onReply: (reply) => this.emit('reply', { ...createEvent(), reply }, reply),
        onClosed: (reason) => {
          this.shownId = 0;
          this.emit('close', { ...createEvent(), reason: closeReasons[reason] });
        },
      },
    );
    this.emit('show', createEvent());
  }

  /**
   * Returns the buttons as the notification service needs them: a flat list in which each key is followed by its label.
   */
  private buttons(server: NotificationServer): string[] {
    if (!server.can('actions')) return [];
    const reply = this.hasReply && server.can(REPLY) ? [REPLY, this.replyPlaceholder || 'Reply'] : [];
    return [CLICK, 'Open', ...reply, ...this.actions.flatMap(({ text }, index) => [String(index), text ?? ''])];
  }

  private hints(): Record<string, Variant> {
    return {
      urgency: new Variant('y', urgencies[this.urgency] ?? urgencies.normal),
      ...(this.silent ? { 'suppress-sound': new Variant('b', true) } : {}),
      ...(this.hasReply ? { 'x-kde-reply-placeholder-text': new Variant('s', this.replyPlaceholder) } : {}),
      ...notificationImage(this.icon),
    };
  }

  private onAction(key: string): void {
    if (key === CLICK) this.emit('click', createEvent());
    else if (/^\d+$/.test(key)) this.emit('action', { ...createEvent(), actionIndex: Number(key) }, Number(key), -1);
  }
}
