import { EventEmitter } from 'node:events';
import type { MessageBus } from 'dbus-next';
import { systemIdleSeconds } from '../x11/systemIdleSeconds';
import { dbusInterface, getSessionBus, getSystemBus } from './dbus';

const LOGIN = 'org.freedesktop.login1';
const screensavers = ['org.freedesktop.ScreenSaver', 'org.gnome.ScreenSaver', 'org.mate.ScreenSaver'];

class PowerMonitor extends EventEmitter {
  readonly onBatteryPower = false;
  private isLocked = false;

  /** Listens where the system tells of it; elsewhere nothing ever happens. */
  async start(): Promise<void> {
    await Promise.all([this.followSleep(getSystemBus()), this.followLock(getSessionBus())]);
  }

  private async followSleep(bus: MessageBus | null): Promise<void> {
    const login = await dbusInterface(bus, LOGIN, '/org/freedesktop/login1', `${LOGIN}.Manager`);
    login?.on('PrepareForSleep', (begins: boolean) => this.emit(begins ? 'suspend' : 'resume'));
    login?.on('PrepareForShutdown', (begins: boolean) => begins && this.emit('shutdown', {}));
  }

  private async followLock(bus: MessageBus | null): Promise<void> {
    for (const service of screensavers) {
      const path = `/${service.replaceAll('.', '/')}`;
      const screensaver = await dbusInterface(bus, service, path, service);
      if (!screensaver) continue;
      screensaver.on('ActiveChanged', (isActive: boolean) => {
        if (isActive === this.isLocked) return;
        this.isLocked = isActive;
        this.emit(isActive ? 'lock-screen' : 'unlock-screen');
      });
      return;
    }
  }

  getSystemIdleTime = (): number => systemIdleSeconds();
  getSystemIdleState = (threshold: number): 'active' | 'idle' | 'locked' => {
    if (this.isLocked) return 'locked';
    return systemIdleSeconds() >= threshold ? 'idle' : 'active';
  };
  isOnBatteryPower = (): boolean => false;
}

export const powerMonitor = new PowerMonitor();
