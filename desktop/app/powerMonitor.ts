import { EventEmitter } from 'node:events';
import { createEvent } from '../windows/createEvent';
import { systemIdleSeconds } from '../x11/systemIdleSeconds';
import { followSignal, getSessionBus, getSystemBus } from './dbus';

const LOGIN = { service: 'org.freedesktop.login1', interface: 'org.freedesktop.login1.Manager' };
/** Every desktop tells of its lock under a name of its own. */
const screensavers = ['freedesktop', 'gnome', 'cinnamon', 'mate', 'xfce'].map((owner) => `org.${owner}.ScreenSaver`);

/** Listens to the system from the first listener on; where the system tells nothing, nothing ever happens. */
class PowerMonitor extends EventEmitter {
  private isLocked = false;

  constructor() {
    super();
    this.once('newListener', () => this.followSystem());
  }

  private followSystem(): void {
    const system = getSystemBus();
    followSignal(system, { ...LOGIN, member: 'PrepareForSleep' }, (begins) => this.emit(begins ? 'suspend' : 'resume'));
    followSignal(system, { ...LOGIN, member: 'PrepareForShutdown' }, (begins) => {
      if (begins) this.emit('shutdown', createEvent());
    });
    for (const name of screensavers) {
      const signal = { service: name, interface: name, member: 'ActiveChanged' };
      followSignal(getSessionBus(), signal, (isActive) => this.setLocked(isActive === true));
    }
  }

  /** Some desktops report a lock under two names. */
  private setLocked(isLocked: boolean): void {
    if (isLocked === this.isLocked) return;
    this.isLocked = isLocked;
    this.emit(isLocked ? 'lock-screen' : 'unlock-screen');
  }

  getSystemIdleTime = (): number => systemIdleSeconds();
}

export const powerMonitor = new PowerMonitor();
