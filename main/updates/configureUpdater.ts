import { channelOf, choosePolicy, type UpdaterHost, updaterHost } from './updaterHost';
import { setUpdateState } from './updateState';

/** Called once at startup. Decides whether and how this installation is updated. */
export function configureUpdater(host: Partial<UpdaterHost>): void {
  Object.assign(updaterHost, host);
  setUpdateState({
    // Without an address there is no update feed, so updates are off.
    policy: updaterHost.baseAddress ? choosePolicy(updaterHost, updaterHost.platform) : 'off',
    currentVersion: updaterHost.currentVersion,
    channel: channelOf(updaterHost.buildEnv),
  });
}
