import { channelOf, choosePolicy, type UpdaterHost, updaterHost } from './updaterHost';
import { setUpdateState } from './updateState';

/** Decides once, before anything else runs, whether and how this installation is updated. */
export function configureUpdater(host: Partial<UpdaterHost>): void {
  Object.assign(updaterHost, host);
  setUpdateState({
    // Without an address there is nowhere to look.
    policy: updaterHost.baseAddress ? choosePolicy(updaterHost, updaterHost.platform) : 'off',
    currentVersion: updaterHost.currentVersion,
    channel: channelOf(updaterHost.buildEnv),
  });
}
