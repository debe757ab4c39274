import { EventEmitter } from 'node:events';
import { createEvent } from '../windows/createEvent';
import { systemIdleSeconds } from '../x11/systemIdleSeconds';
import { getSessionBus, getSystemBus, listenToSignal } from './dbus';

const LOGIN = { service: 'org.freedesktop.login1', interface: 'org.freedesktop.login1.Manager' };
/** Each desktop environment reports the screen lock under its own name. */
const screensavers = ['freedesktop', 'gnome', 'cinnamon', 'mate', 'xfce'].map((owner) => `org.${owner}.ScreenSaver`);

/**
 * Emits events for sleep, shutdown and the screen lock. Starts to listen to the system when the first listener is
 * added. On systems that don't report these events, emits nothing.
 */
class PowerMonitor extends EventEmitter {
  private isLocked = false;

  constructor() {
    super();
    this.once('newListener', () => this.followSystem());
  }

  private followSystem(): void {
    const system = getSystemBus();
    listenToSignal(system, { ...LOGIN, member: 'PrepareForSleep' }, (begins) =>
      this.emit(begins ? 'suspend' : 'resume'),
    );
    listenToSignal(system, { ...LOGIN, member: 'PrepareForShutdown' }, (begins) => {
      if (begins) this.emit('shutdown', createEvent());
    });
    for (const name of screensavers) {
      const signal = { service: name, interface: name, member: 'ActiveChanged' };
      listenToSignal(getSessionBus(), signal, (isActive) => this.setLocked(isActive === true));
    }
  }

  /**
   * Emits an event only if the state has changed, because some desktops report each screen lock twice, under two names.
   */
  private setLocked(isLocked: boolean): void {
    if (isLocked === this.isLocked) return;
    this.isLocked = isLocked;
    this.emit(isLocked ? 'lock-screen' : 'unlock-screen');
  }

  getSystemIdleTime = (): number => systemIdleSeconds();
}

export const powerMonitor = new PowerMonitor();
